import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { Moodle_QuizChapter_Practice, Moodle_QuizChapter_Test } from '@/records/tables'
import { isMine } from '@/stored/mine'
import { bestScore, measureOf } from './quizzes'

/** Whether the trainee's grade, in per cent, lies within the bounds. A bound of 0 is none. */
export function Grade(gradeItemId: number, min: number, max: number): boolean {
  if (!min && !max) return true
  const { right, questions } = resultOf(gradeItemId)
  if (!questions) return false
  // Divided last, a grade equals a bound exactly: 7 of 100 questions are 7 per cent, not a little more.
  const grade = (right * 100) / questions
  return (!min || grade >= min) && (!max || grade <= max)
}

/** The best result in the test that is graded there, or else in the practice quiz. */
function resultOf(gradeItemId: number) {
  const isGraded = sql`MoodleGradeItemID = ${gradeItemId}`
  const test = store.number(
    sql`select Moodle_QuizId from ${Moodle_QuizChapter_Test} where ${isGraded} and ${isMine()} order by Id`,
  )
  const practice = store.number(
    sql`select Moodle_QuizId from ${Moodle_QuizChapter_Practice} where ${isGraded} order by Id`,
  )
  const right = bestScore(test)
  const quiz = right === undefined ? practice : test
  return { right: right ?? bestScore(practice) ?? 0, questions: measureOf(quiz)?.Questions ?? 0 }
}
