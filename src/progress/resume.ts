import { TARVO_LocalAnswer_Delete } from '@/localdb/attempts'
import { serviceClock } from '@/platform/serviceClock'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import type { UserAnswer, UserAttempt } from '@/records/tables'
import { NULL_DATE_TIME, toDate } from '@/records/time'
import { resultOf } from '@/rules/quizzes'
import { server } from '@/service/server'
import { answerTo, isTakenOver, SetAttemptAnswer } from './answers'
import { type Activity, changeAttempt, currentAttempt, StartAttempt } from './attempts'
import { answersIn, isBeingSubmitted } from './submitAnswers'
import { UpdateTopScore } from './topScores'
import { unsentAttempts } from './upload'

/** While the server lacks a finished attempt at a quiz, it may still hold answers of that one as if it went on. */
export const isServerBehind = (quiz: Activity) =>
  unsentAttempts().some(
    ({ ActivityTypeId, ActivityId }) => ActivityTypeId === quiz.ActivityTypeId && ActivityId === quiz.ActivityId,
  )

/**
 * Goes on with what the trainee has answered elsewhere. What is finished on the server adds nothing to what the phone
 * has, or it would end the next attempt, too. The answers are stored after the questions, if those are still on their way.
 */
export async function GetQuizData(quiz: Activity, signal?: AbortSignal, questions?: Promise<unknown>) {
  if (isServerBehind(quiz)) return
  const checkUser = session.watch()
  const before = currentAttempt(quiz)
  const reply = await server.GetQuizData(
    { moodle_QuizId: quiz.ActivityId, MoodleCourseId: before && !before.IsDone ? before.Moodle_CourseId : 0 },
    signal,
  )
  await questions
  checkUser()
  store.atomically(() => {
    const current = currentAttempt(quiz)
    const isSame = current?.Id === before?.Id && current?.IsDone === before?.IsDone
    if (isSame && current && isOutdated(current, reply)) beginAfresh(current, isSameAttempt(current, reply))
    if (!reply.HasAnswers) return
    if (reply.IsAttemptFinished) UpdateTopScore(scoreOf(reply), quiz.ActivityId)
    if (isSame && !(reply.IsAttemptFinished && before)) take(quiz, reply)
  })
}

type Reply = Awaited<ReturnType<typeof server.GetQuizData>>

const scoreOf = ({ UserAnswerList }: Reply) => UserAnswerList.filter(({ IsCorrectAnswer }) => IsCorrectAnswer).length

/**
 * Whether an attempt was only taken over, and the server has other answers by now, or has ended these. A reply without any
 * tells nothing.
 */
function isOutdated(attempt: UserAttempt, { IsAttemptFinished, UserAnswerList }: Reply) {
  if (!UserAnswerList.length || attempt.IsDone || isBeingSubmitted(attempt) || !isTakenOver(attempt)) return false
  const held = new Map(UserAnswerList.map((answer) => [answer.ActivityItemId, answer]))
  const isHeld = ({ ActivityItemId, Answer, AttemptNo }: UserAnswer) => {
    const answer = held.get(ActivityItemId)
    return answer?.Answer === Answer && answer.AttemptNo === AttemptNo
  }
  return IsAttemptFinished || !answersIn(attempt.Id, false).every(isHeld)
}

/** The server's number of the attempt from which all answers were taken over; 0 where it does not number them. */
export const takenFrom = ({ Id }: UserAttempt) => answersIn(Id, false)[0]?.AttemptNo

/** Whether what was taken over still goes on there. A server that does not number attempts cannot tell. */
function isSameAttempt(attempt: UserAttempt, { IsAttemptFinished, UserAnswerList }: Reply) {
  const taken = takenFrom(attempt)
  return !IsAttemptFinished && UserAnswerList.some(({ AttemptNo }) => AttemptNo > 0 && AttemptNo === taken)
}

/** The time of an attempt that goes on elsewhere runs on here, too. */
export function beginAfresh({ Id, IsStarted }: UserAttempt, isSameAttempt: boolean) {
  for (const answer of answersIn(Id, false)) TARVO_LocalAnswer_Delete(answer.Id)
  changeAttempt(Id, { IsStarted: IsStarted && isSameAttempt })
}

function take(quiz: Activity, reply: Reply) {
  const { IsAttemptFinished, UserAnswerList, LastModified } = reply
  const current = currentAttempt(quiz)
  if (current && isBeingSubmitted(current)) return
  const UserAttemptId = current && !current.IsDone ? current.Id : StartAttempt(quiz)
  for (const answer of UserAnswerList) takeAnswer({ ...answer, UserAttemptId }, LastModified)
  const StartDate = LastModified === NULL_DATE_TIME ? serviceClock.thisMoment() : LastModified
  if (!current?.IsStarted) changeAttempt(UserAttemptId, { IsStarted: true, StartDate })
  if (!IsAttemptFinished) return
  const result = resultOf(quiz.ActivityId, scoreOf(reply))
  changeAttempt(UserAttemptId, { IsStarted: false, IsDone: true, IsSynced: true, ...result })
}

/** The trainee's later answer counts. One that the phone has already stays as it is, sent or not. */
function takeAnswer(answer: UserAnswer, LastModified: string) {
  const stored = answerTo(answer)
  const answeredAt = answer.DatetimeAnswered === NULL_DATE_TIME ? LastModified : answer.DatetimeAnswered
  if (stored && (stored.Answer === answer.Answer || toDate(stored.DatetimeAnswered) > toDate(answeredAt))) return
  SetAttemptAnswer({ ...answer, DatetimeAnswered: answeredAt, IsSynced: false, IsTakenOver: true })
}
