import { isMine } from '@/coreservices/mine'
import { NumberCeiling } from '@/coreservices/numbers'
import { type QuizKind, quizKinds } from '@/coreservices/quizKinds'
import { store } from '@/platform/store'
import { integer, long, record } from '@/records/columns'
import { sql } from '@/records/sql'
import { TARVO_TopScores, UserAttempt } from '@/records/tables'

/** The trainee's finished attempt with the most right answers. */
export const bestAttempt = (kind: number, activityId: number) =>
  store.first(
    UserAttempt,
    sql`where ${isMine()} and ActivityTypeId = ${kind} and ActivityId = ${activityId} and IsDone order by Score desc`,
  )

/** What a result is measured by. Pages without choices only tell something: they count nowhere. */
const Measure = record({ PassingScore: integer, Questions: long })

function measureIn({ quizzes, questions, choices, isShown }: QuizKind, MoodleQuizId: number) {
  const isOfQuiz = sql`Moodle_QuizId = ${MoodleQuizId} and ${isShown()}`
  return store.first(
    Measure,
    sql`select PassingScore, (select count(*) from ${questions} where ${isOfQuiz}
          and Moodle_QuestionId in (select Moodle_QuestionId from ${choices} where ${isShown()}))
        from ${quizzes} where ${isOfQuiz}`,
  )
}

/** Practices and tests are numbered together. */
export const measureOf = (MoodleQuizId: number) =>
  measureIn(quizKinds.practice, MoodleQuizId) ?? measureIn(quizKinds.test, MoodleQuizId)

/** How many right answers pass. `PassingScore` is in tenths of the questions. */
export const passMark = (PassingScore: number, Questions: number) => NumberCeiling((PassingScore * Questions) / 10)

/** Whether so many right answers pass the quiz. Without questions only a pass mark of 0 is reached. */
export function EvaluateQuiz(MoodleQuizId: number, Score: number): boolean {
  const measure = measureOf(MoodleQuizId)
  if (!measure) return false
  const { PassingScore, Questions } = measure
  return (Questions > 0 || PassingScore === 0) && Score >= passMark(PassingScore, Questions)
}

/** Whether the trainee's best result passes, wherever it was reached. A quiz that was never taken is not passed. */
export function isQuizPassed(MoodleQuizId: number): boolean {
  const best = store.first(
    TARVO_TopScores,
    sql`where Moodle_QuizId = ${MoodleQuizId} and ${isMine('UserId')} order by Top1Score desc`,
  )
  return best !== undefined && EvaluateQuiz(MoodleQuizId, best.Top1Score)
}
