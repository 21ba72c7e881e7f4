import { store } from '@/platform/store'
import { boolean, integer, long, record } from '@/records/columns'
import { ActivityType } from '@/records/enumerations'
import { NumberCeiling } from '@/records/numbers'
import { sql } from '@/records/sql'
import { TARVO_TopScores, UserAttempt } from '@/records/tables'
import { isMine } from '@/stored/mine'
import { hasChoices, type QuizKind, quizKinds } from '@/stored/quizKinds'

/**
 * The trainee's best result in a quiz, wherever it was reached; undefined before the first one. The attempts leave the phone
 * with their course, and others were never on it.
 */
export const bestScore = (MoodleQuizId: number): number | undefined =>
  store.numbers(
    sql`select Score from ${UserAttempt}
          where ${isMine()} and ActivityTypeId = ${ActivityType.quiz} and ActivityId = ${MoodleQuizId} and IsDone
        union select Top1Score from ${TARVO_TopScores}
          where ${isMine()} and Moodle_QuizId = ${MoodleQuizId} and (Top1Score > 0 or AttemptsInWeb > 0)
        order by Score desc`,
  )[0]

/** The trainee's attempts that are on the phone and have a result. */
export const finishedAttempts = (MoodleQuizId: number) =>
  store.all(
    UserAttempt,
    sql`where ${isMine()} and ActivityTypeId = ${ActivityType.quiz} and ActivityId = ${MoodleQuizId} and IsDone`,
  )

/**
 * What a result is measured by. Pages without choices only tell something: they count nowhere. Choices come after their
 * questions, so a quiz without any may not have come whole yet, or be nothing but pages. Its mark tells.
 * The pass mark of a test is the same for all, so another trainee's copy will do until there is an own one.
 */
const Measure = record({ PassingScore: integer, Questions: long, IsWhole: boolean })

function measureIn(kind: QuizKind, MoodleQuizId: number) {
  const isOfQuiz = sql`Moodle_QuizId = ${MoodleQuizId}`
  const questions = sql`${kind.questions} question where ${isOfQuiz} and ${kind.isShown()}`
  return store.first(
    Measure,
    sql`select PassingScore, (select count(*) from ${questions} and ${hasChoices(kind)}),
          exists(select 1 from ${questions} and (IsDownloaded or ${hasChoices(kind)}))
        from ${kind.quizzes} where ${isOfQuiz} order by ${kind.isShown()} desc, Id`,
  )
}

/** Practices and tests are numbered together. */
export const measureOf = (MoodleQuizId: number) =>
  measureIn(quizKinds.practice, MoodleQuizId) ?? measureIn(quizKinds.test, MoodleQuizId)

/** Whether the questions of a quiz are on the phone. */
export const isQuizWhole = (MoodleQuizId: number) => measureOf(MoodleQuizId)?.IsWhole ?? false

/** How many right answers pass. `PassingScore` is in tenths of the questions. */
export const passMark = (PassingScore: number, Questions: number) => NumberCeiling((PassingScore * Questions) / 10)

/** Whether so many right answers pass. While its questions are missing, only a pass mark of 0 is reached. */
export function EvaluateQuiz(MoodleQuizId: number, Score: number): boolean {
  const measure = measureOf(MoodleQuizId)
  if (!measure) return false
  const { PassingScore, Questions, IsWhole } = measure
  return (IsWhole || PassingScore === 0) && Score >= passMark(PassingScore, Questions)
}

/** What an attempt keeps of its result, whatever the questions are later. */
export function resultOf(MoodleQuizId: number, Score: number) {
  const { PassingScore, Questions } = measureOf(MoodleQuizId) ?? Measure.initial
  return {
    Score,
    Questions,
    PassMark: passMark(PassingScore, Questions),
    IsPassed: EvaluateQuiz(MoodleQuizId, Score),
  }
}

/** Whether the trainee has passed a quiz, at any attempt. A pass stays; what was none can be one by the mark of today. */
export function isQuizPassed(MoodleQuizId: number): boolean {
  const best = bestScore(MoodleQuizId)
  if (best === undefined) return false
  return finishedAttempts(MoodleQuizId).some(({ IsPassed }) => IsPassed) || EvaluateQuiz(MoodleQuizId, best)
}
