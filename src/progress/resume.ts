import { server } from '@/coreservices/server'
import { store } from '@/platform/store'
import type { UserAnswer } from '@/records/tables'
import { NULL_DATE_TIME, thisMoment, toDate } from '@/records/time'
import { EvaluateQuiz } from '@/rules/quizzes'
import { answerTo, SetAttemptAnswer } from './answers'
import { type Activity, changeAttempt, currentAttempt, StartAttempt } from './attempts'
import { isBeingSubmitted } from './submitAnswers'
import { UpdateTopScore } from './topScores'
import { unsentAttempts } from './upload'

/** While the server lacks a finished attempt at a quiz, it may still hold answers of that one as if it went on. */
export const isServerBehind = (quiz: Activity) =>
  unsentAttempts().some(
    ({ ActivityTypeId, ActivityId }) => ActivityTypeId === quiz.ActivityTypeId && ActivityId === quiz.ActivityId,
  )

/**
 * Goes on with what the trainee has answered elsewhere. What is finished on the server adds nothing to what the phone
 * has, or it would end the next attempt, too.
 */
export async function GetQuizData(quiz: Activity, signal?: AbortSignal) {
  if (isServerBehind(quiz)) return
  const before = currentAttempt(quiz)
  const { HasAnswers, IsAttemptFinished, UserAnswerList, LastModified } = await server.GetQuizData(
    { moodle_QuizId: quiz.ActivityId, MoodleCourseId: before && !before.IsDone ? before.Moodle_CourseId : 0 },
    signal,
  )
  if (!HasAnswers) return
  const Score = UserAnswerList.filter(({ IsCorrectAnswer }) => IsCorrectAnswer).length
  store.atomically(() => {
    if (IsAttemptFinished) UpdateTopScore(Score, quiz.ActivityId)
    if (IsAttemptFinished && before) return
    const current = currentAttempt(quiz)
    if (current?.Id !== before?.Id || current?.IsDone !== before?.IsDone || (current && isBeingSubmitted(current)))
      return
    const UserAttemptId = current && !current.IsDone ? current.Id : StartAttempt(quiz)
    for (const answer of UserAnswerList) takeAnswer({ ...answer, UserAttemptId }, LastModified)
    const StartDate = LastModified === NULL_DATE_TIME ? thisMoment() : LastModified
    if (!current?.IsStarted) changeAttempt(UserAttemptId, { IsStarted: true, StartDate })
    if (IsAttemptFinished) {
      const IsPassed = EvaluateQuiz(quiz.ActivityId, Score)
      changeAttempt(UserAttemptId, { IsStarted: false, IsDone: true, IsSynced: true, Score, IsPassed })
    }
  })
}

/** The trainee's later answer counts. One that the phone has already stays as it is, sent or not. */
function takeAnswer(answer: UserAnswer, LastModified: string) {
  const stored = answerTo(answer)
  const answeredAt = answer.DatetimeAnswered === NULL_DATE_TIME ? LastModified : answer.DatetimeAnswered
  if (stored && (stored.Answer === answer.Answer || toDate(stored.DatetimeAnswered) > toDate(answeredAt))) return
  SetAttemptAnswer({ ...answer, DatetimeAnswered: answeredAt, IsSynced: false })
}
