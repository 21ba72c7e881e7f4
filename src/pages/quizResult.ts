import { type QuizKindName, quizKinds } from '@/coreservices/quizKinds'
import { currentAttempt } from '@/progress/attempts'
import { activityOf, checkAttempt, isRight, openAttempt, QuizGone, questionsIn, quizOf } from '@/progress/quizzes'
import { topScoresIn } from '@/progress/topScores'
import { TARVO_TopScores } from '@/records/tables'
import { isEnough, measureOf, passMark } from '@/rules/quizzes'

export interface QuizResult {
  readonly Correct: number
  readonly Questions: number
  readonly PassMark: number
  readonly IsPassed: boolean
  /** Only then may the result be seen. */
  readonly IsOver: boolean
  readonly IsSynced: boolean
  readonly Attempts: number
}

const topScores = (MoodleQuizId: number) => topScoresIn(MoodleQuizId) ?? TARVO_TopScores.initial

export function ReadQuizResult(name: QuizKindName, MoodleQuizId: number, UserAttemptId: number): QuizResult {
  const kind = quizKinds[name]
  const quiz = quizOf(kind, MoodleQuizId)
  const attempt = checkAttempt(UserAttemptId)
  const questions = questionsIn(kind, [MoodleQuizId], [UserAttemptId]).filter(({ HasChoices }) => HasChoices)
  // Without its questions, a running attempt would end with nothing.
  if (!questions.length && !attempt?.IsDone) throw new QuizGone(`Quiz ${MoodleQuizId} has no questions`)
  // A refresh can change the questions, but not a result.
  const Correct = attempt?.IsDone ? attempt.Score : questions.filter(isRight).length
  return {
    Correct,
    Questions: questions.length,
    PassMark: passMark(quiz.PassingScore, questions.length),
    IsPassed: isEnough(Correct, { ...quiz, Questions: questions.length }),
    IsOver: !openAttempt(quiz, UserAttemptId),
    IsSynced: attempt?.IsSynced ?? false,
    Attempts: Math.max(currentAttempt(activityOf(quiz))?.AttemptCount ?? 0, topScores(MoodleQuizId).AttemptsInWeb),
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
  const attempts = currentAttempt(activityOf(quiz))?.AttemptCount ?? 0
  return {
    scores: [Top1Score, Top2Score, Top3Score].map((score, index) =>
      index === 0 || score > 0 || attempts > index ? score : undefined,
    ),
    Questions: measureOf(MoodleQuizId)?.Questions ?? 0,
  }
}
