import { isOnline } from '@/platform/network'
import { currentAttempt } from '@/progress/attempts'
import { type QuizTime, timeOf } from '@/progress/quizTime'
import {
  type AttemptQuestion,
  activityOf,
  attemptOf,
  isRight,
  isUnanswered,
  openAttempt,
  questionsIn,
  quizOf,
} from '@/progress/quizzes'
import {
  forgetOfflineRetests,
  OFFLINE_RETESTS,
  type RetestRefusal,
  retestRefusal,
  wouldHandIn,
} from '@/progress/retest'
import { type QuizKindName, quizKinds } from '@/stored/quizKinds'

export interface QuizEntry {
  readonly MoodleQuestionId: number
  readonly Order: number
  readonly Number: number
  /** A test does not tell right from wrong. */
  readonly State: 'page' | 'unanswered' | 'answered' | 'correct' | 'wrong'
}

export interface QuizOverview extends QuizTime {
  readonly Name: string
  /** The attempt has ended, or gave way to a later one: it can only be looked at. */
  readonly IsOver: boolean
  readonly IsStarted: boolean
  readonly entries: readonly QuizEntry[]
  /** How many are left offline; undefined while something else is against one. */
  readonly RetestsLeft?: number
  readonly retestRefusal?: RetestRefusal
  /** A retest hands in the attempt under way, which may be a later one than this. */
  readonly RetestHandsIn: boolean
}

function stateOf(question: AttemptQuestion, IsTest: boolean): QuizEntry['State'] {
  if (!question.HasChoices) return 'page'
  if (isUnanswered(question)) return 'unanswered'
  if (IsTest) return 'answered'
  return isRight(question) ? 'correct' : 'wrong'
}

/** A quiz's questions as they stand in an attempt. */
export function ReadQuiz(name: QuizKindName, MoodleQuizId: number, UserAttemptId: number): QuizOverview {
  const kind = quizKinds[name]
  const quiz = quizOf(kind, MoodleQuizId)
  attemptOf(quiz, UserAttemptId)
  if (isOnline()) forgetOfflineRetests(quiz)
  const current = currentAttempt(activityOf(quiz))
  const attempt = openAttempt(quiz, UserAttemptId)
  const refusal = retestRefusal(kind, quiz, current)
  const left = Math.max(0, OFFLINE_RETESTS - (current?.OfflineRetestNo ?? 0))
  return {
    Name: quiz.Name,
    IsOver: !attempt,
    IsStarted: attempt?.IsStarted ?? false,
    entries: questionsIn(kind, [MoodleQuizId], [UserAttemptId]).map((question, index) => ({
      MoodleQuestionId: question.Moodle_QuestionId,
      Order: question.Order,
      Number: index + 1,
      State: stateOf(question, kind.IsTest),
    })),
    ...timeOf(quiz, attempt),
    RetestsLeft: refusal && left ? undefined : left,
    retestRefusal: refusal,
    RetestHandsIn: wouldHandIn(quiz),
  }
}
