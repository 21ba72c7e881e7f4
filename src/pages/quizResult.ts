/*
 * Reads the result of one attempt and the three best scores of a quiz. Score, question count and
 * pass mark come from resultIn, fed with the attempt and its questions that have choices. Both
 * readers share attemptsAt, which leaves out an attempt still under way, and topScores, which
 * falls back to the table's initial row.
 */
import { type QuizKindName, quizKinds } from '@/coreservices/quizKinds'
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
import { TARVO_TopScores } from '@/records/tables'
import { isQuizWhole, measureOf } from '@/rules/quizzes'

export interface QuizResult {
  readonly Correct: number
  readonly Questions: number
  readonly PassMark: number
  readonly IsPassed: boolean
  /** Only then may the result be seen. */
  readonly IsOver: boolean
  readonly IsSynced: boolean
  /** How many questions have no answer yet. */
  readonly Unanswered: number
  readonly Attempts: number
}

/** An attempt counts from its end on. */
function attemptsAt(quiz: Quiz): number {
  const attempt = currentAttempt(activityOf(quiz))
  // With AttemptCount 3 and the third attempt still running, this gives 2; once it is done, 3.
  return attempt ? attempt.AttemptCount - Number(!attempt.IsDone) : 0
}

const topScores = (MoodleQuizId: number) => topScoresIn(MoodleQuizId) ?? TARVO_TopScores.initial

export function ReadQuizResult(name: QuizKindName, MoodleQuizId: number, UserAttemptId: number): QuizResult {
  const kind = quizKinds[name]
  const quiz = quizOf(kind, MoodleQuizId)
  const attempt = attemptOf(quiz, UserAttemptId)
  // A finished attempt is shown even if the quiz is no longer whole; an unfinished one needs the
  // whole quiz.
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
    Unanswered: questions.filter(isUnanswered).length,
    Attempts: Math.max(attemptsAt(quiz), topScores(MoodleQuizId).AttemptsInWeb),
  }
}

export interface BestScores {
  /** The best first, which is 0 before any attempt. The other places stay undefined until there is a score for them. */
  readonly scores: readonly (number | undefined)[]
  readonly Questions: number
}

export function ReadTopScores(name: QuizKindName, MoodleQuizId: number): BestScores {
  const quiz = quizOf(quizKinds[name], MoodleQuizId)
  const { Top1Score, Top2Score, Top3Score } = topScores(MoodleQuizId)
  // Scores 8, 0, 0 with a second attempt still running give 1 here, so the second place stays
  // undefined. Once that attempt ends, its place shows 0.
  const attempts = attemptsAt(quiz)
  return {
    scores: [Top1Score, Top2Score, Top3Score].map((score, index) =>
      index === 0 || score > 0 || attempts > index ? score : undefined,
    ),
    Questions: measureOf(MoodleQuizId)?.Questions ?? 0,
  }
}
