import { isMine } from '@/coreservices/mine'
import { store } from '@/platform/store'
import { integer, long, record } from '@/records/columns'
import { sql } from '@/records/sql'
import {
  Moodle_Question_Practice,
  Moodle_Question_Test,
  Moodle_QuizChapter_Practice,
  Moodle_QuizChapter_Test,
  UserAttempt,
} from '@/records/tables'

/** The trainee's finished attempt with the most right answers. */
export const bestAttempt = (kind: number, activityId: number) =>
  store.first(
    UserAttempt,
    sql`where ${isMine()} and ActivityTypeId = ${kind} and ActivityId = ${activityId} and IsDone order by Score desc`,
  )

const PassMark = record({ tenths: integer, questions: long })

/** Whether so many right answers pass the quiz. Without questions only a pass mark of 0 is reached. */
export function EvaluateQuiz(MoodleQuizId: number, Score: number): boolean {
  const isOfQuiz = sql`Moodle_QuizId = ${MoodleQuizId}`
  const mark = store.first(
    PassMark,
    sql`select PassingScore, (select count(*) from ${Moodle_Question_Practice} where ${isOfQuiz})
        from ${Moodle_QuizChapter_Practice} where ${isOfQuiz}
      union all select PassingScore, (select count(*) from ${Moodle_Question_Test} where ${isOfQuiz} and ${isMine()})
        from ${Moodle_QuizChapter_Test} where ${isOfQuiz} and ${isMine()}`,
  )
  if (!mark) return false
  return mark.tenths === 0 || (mark.questions > 0 && Score * 10 >= mark.tenths * mark.questions)
}
