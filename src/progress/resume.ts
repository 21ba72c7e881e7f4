import { server } from '@/coreservices/server'
import { store } from '@/platform/store'
import type { UserAnswer } from '@/records/tables'
import { NULL_DATE_TIME } from '@/records/time'
import { EvaluateQuiz } from '@/rules/quizzes'
import { answerTo, SetAttemptAnswer } from './answers'
import { type Activity, changeAttempt, currentAttempt, StartAttempt } from './attempts'
import { isBeingSubmitted } from './submitAnswers'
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
  const reply = await server.GetQuizData(
    { moodle_QuizId: quiz.ActivityId, MoodleCourseId: before && !before.IsDone ? before.Moodle_CourseId : 0 },
    signal,
  )
  if (!reply.HasAnswers || (reply.IsAttemptFinished && before)) return
  store.atomically(() => {
    const current = currentAttempt(quiz)
    if (current?.Id !== before?.Id || current?.IsDone !== before?.IsDone || (current && isBeingSubmitted(current)))
      return
    const UserAttemptId = current && !current.IsDone ? current.Id : StartAttempt(quiz)
    for (const answer of reply.UserAnswerList) takeAnswer({ ...answer, UserAttemptId }, reply.LastModified)
    if (!current?.IsStarted) changeAttempt(UserAttemptId, { IsStarted: true, StartDate: reply.LastModified })
    if (reply.IsAttemptFinished) {
      const Score = reply.UserAnswerList.filter(({ IsCorrectAnswer }) => IsCorrectAnswer).length
      const IsPassed = EvaluateQuiz(quiz.ActivityId, Score)
      changeAttempt(UserAttemptId, { IsStarted: false, IsDone: true, IsSynced: true, Score, IsPassed })
    }
  })
}

/** The trainee's later answer counts. One that the phone has already stays as it is, sent or not. */
function takeAnswer(answer: UserAnswer, LastModified: string) {
  const stored = answerTo(answer)
  const answeredAt = answer.DatetimeAnswered === NULL_DATE_TIME ? LastModified : answer.DatetimeAnswered
  if (stored && (stored.Answer === answer.Answer || stored.DatetimeAnswered > answeredAt)) return
  SetAttemptAnswer({ ...answer, DatetimeAnswered: answeredAt, IsSynced: false })
}
