import { TARVO_LocalAnswer_createorUpdate } from '@/localdb/attempts'
import { serviceClock } from '@/platform/serviceClock'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { orNull, sql } from '@/records/sql'
import { UserAnswer, type UserAttempt } from '@/records/tables'
import { isMine } from '@/stored/mine'
import { changeAttempt } from './attempts'

type Answered = Pick<UserAnswer, 'ActivityTypeId' | 'ActivityId' | 'ActivityItemId' | 'UserAttemptId'>

/** What the trainee has answered to an item in an attempt. */
export const answerTo = ({ ActivityTypeId, ActivityId, ActivityItemId, UserAttemptId }: Answered) =>
  store.first(
    UserAnswer,
    sql`where ${isMine()} and ActivityTypeId = ${ActivityTypeId} and ActivityId = ${ActivityId}
        and ActivityItemId = ${ActivityItemId} and UserAttemptId is ${orNull(UserAttemptId)} order by Id`,
  )

export const hasAnswers = ({ Id }: UserAttempt) =>
  store.exists(sql`select 1 from ${UserAnswer} where UserAttemptId = ${Id}`)

/** Whether all answers of an attempt were given elsewhere. The server's attempt is the trainee's own then, this a copy. */
export const isTakenOver = (attempt: UserAttempt) =>
  hasAnswers(attempt) &&
  !store.exists(sql`select 1 from ${UserAnswer} where UserAttemptId = ${attempt.Id} and not IsTakenOver`)

/** Takes the place of the trainee's answer to the same item in the same attempt. The server has yet to hear of it. */
export function SetAttemptAnswer(answer: Answered & Partial<UserAnswer>) {
  store.atomically(() => {
    TARVO_LocalAnswer_createorUpdate({
      DatetimeAnswered: serviceClock.thisMoment(),
      ...answer,
      Id: answerTo(answer)?.Id ?? 0,
      Userid: session.userId(),
    })
    changeAttempt(answer.UserAttemptId, { IsSynced: false })
  })
}
