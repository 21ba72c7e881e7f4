import { store } from '@/platform/store'
import { isTakenOver } from '@/progress/answers'
import { currentAttempt } from '@/progress/attempts'
import {
  activityOf,
  attemptOf,
  isUnanswered,
  openAttempt,
  type Quiz,
  QuizGone,
  questionsIn,
  quizOf,
  resultIn,
} from '@/progress/quizzes'
import { topScoresIn } from '@/progress/topScores'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { TARVO_TopScores, UserAttempt } from '@/records/tables'
import { isQuizWhole, measureOf } from '@/rules/quizzes'
import { isMine } from '@/stored/mine'
import { type QuizKindName, quizKinds } from '@/stored/quizKinds'

export interface QuizResult {
  readonly Correct: number
  readonly Questions: number
  readonly PassMark: number
  readonly IsPassed: boolean
  /** Only then may the result be seen. */
  readonly IsOver: boolean
  readonly IsSynced: boolean
  /** All answers were given on another device, so they are handed in only in touch with the server. */
  readonly IsTakenOver: boolean
  /** How many questions have no answer yet. */
  readonly Unanswered: number
  readonly Attempts: number
}

/** An attempt counts from its end on. */
function attemptsAt(quiz: Quiz): number {
  const attempt = currentAttempt(activityOf(quiz))
  return attempt ? attempt.AttemptCount - Number(!attempt.IsDone) : 0
}

const topScores = (MoodleQuizId: number) => topScoresIn(MoodleQuizId) ?? TARVO_TopScores.initial

export function ReadQuizResult(name: QuizKindName, MoodleQuizId: number, UserAttemptId: number): QuizResult {
  const kind = quizKinds[name]
  const quiz = quizOf(kind, MoodleQuizId)
  const attempt = attemptOf(quiz, UserAttemptId)
  if (!attempt.IsDone && !isQuizWhole(MoodleQuizId)) throw new QuizGone(`Quiz ${MoodleQuizId} has no result`)
  const questions = questionsIn(kind, [MoodleQuizId], [UserAttemptId]).filter(({ HasChoices }) => HasChoices)
  const { Score, Questions, PassMark, IsPassed } = resultIn(attempt, questions)
  return {
    Correct: Score,
    Questions,
    PassMark,
    IsPassed,
    IsOver: !openAttempt(quiz, UserAttemptId),
    IsSynced: attempt.IsSynced,
    IsTakenOver: isTakenOver(attempt),
    Unanswered: questions.filter(isUnanswered).length,
    Attempts: Math.max(attemptsAt(quiz), topScores(MoodleQuizId).AttemptsInWeb),
  }
}

export interface BestScores {
  /** The best first, which is 0 before any attempt. The other places stay undefined until there is a score for them. */
  readonly scores: readonly (number | undefined)[]
  readonly Questions: number
}

/** Whether an attempt at the quiz had the result 0, which a place without a score holds, too. */
const hadNothingRight = ({ Moodle_QuizId }: Quiz) =>
  store.exists(
    sql`select 1 from ${UserAttempt} where ${isMine()} and ActivityTypeId = ${ActivityType.quiz}
        and ActivityId = ${Moodle_QuizId} and IsDone and Score = 0`,
  )

export function ReadTopScores(name: QuizKindName, MoodleQuizId: number): BestScores {
  const quiz = quizOf(quizKinds[name], MoodleQuizId)
  const { Top1Score, Top2Score, Top3Score } = topScores(MoodleQuizId)
  const results = [Top1Score, Top2Score, Top3Score].filter((score) => score > 0)
  if (hadNothingRight(quiz)) results.push(0)
  return {
    scores: [results[0] ?? 0, results[1], results[2]],
    Questions: measureOf(MoodleQuizId)?.Questions ?? 0,
  }
}
