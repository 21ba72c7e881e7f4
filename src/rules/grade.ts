import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { Moodle_QuizChapter_Practice, Moodle_QuizChapter_Test } from '@/records/tables'
import { isMine } from '@/stored/mine'
import { bestScore, finishedAttempts, measureOf } from './quizzes'

/** Whether the trainee's grade, in per cent, lies within the bounds. A bound of 0 is none. */
export function Grade(gradeItemId: number, min: number, max: number): boolean {
  if (!min && !max) return true
  const grade = gradeIn(quizGradedAt(gradeItemId))
  return grade !== undefined && (!min || grade >= min) && (!max || grade <= max)
}

/** The test that is graded there, if the trainee has taken it, or else the practice quiz. */
function quizGradedAt(gradeItemId: number): number {
  const isGraded = sql`MoodleGradeItemID = ${gradeItemId}`
  const test = store.number(
    sql`select Moodle_QuizId from ${Moodle_QuizChapter_Test} where ${isGraded} and ${isMine()} order by Id`,
  )
  if (bestScore(test) !== undefined) return test
  return store.number(sql`select Moodle_QuizId from ${Moodle_QuizChapter_Practice} where ${isGraded} order by Id`)
}

/**
 * The trainee's best grade in a quiz; 0 before the first result, and undefined without questions. An attempt is measured by
 * the questions of its day, a result that was reached elsewhere by those of today.
 */
function gradeIn(MoodleQuizId: number): number | undefined {
  const today = measureOf(MoodleQuizId)?.Questions ?? 0
  const best = bestScore(MoodleQuizId) ?? 0
  const attempts = finishedAttempts(MoodleQuizId)
  const isFromHere = attempts.some(({ Score }) => Score === best)
  const results = isFromHere ? attempts : [...attempts, { Score: best, Questions: today }]
  // Divided last, a grade equals a bound exactly: 7 of 100 questions are 7 per cent, not a little more.
  const grades = results.map(({ Score, Questions }) => (Score * 100) / (Questions || today))
  return grades.filter(Number.isFinite).sort((a, b) => b - a)[0]
}
