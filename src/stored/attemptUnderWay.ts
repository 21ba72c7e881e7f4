import { ActivityType } from '@/records/enumerations'
import { type Sql, sql } from '@/records/sql'
import { UserAnswer, UserAttempt } from '@/records/tables'
import { NULL_DATE_TIME } from '@/records/time'
import { isMine } from './mine'

/** Whether anybody on the phone is in the middle of a quiz or form: it has answers, or its time runs. */
export const isAnybodysWork = (id: number | Sql, kind: number, whose = sql`true`) => sql`
  exists(select 1 from ${UserAttempt} attempt where ActivityId = ${id} and ActivityTypeId = ${kind}
    and ${whose} and not IsDone and (IsStarted and StartDate <> ${NULL_DATE_TIME}
      or exists(select 1 from ${UserAnswer} where UserAttemptId = attempt.Id)))`

/** Whether the trainee is. A test then stays as it is. */
export const isBeingAnswered = (id: number | Sql, kind: number = ActivityType.quiz) =>
  isAnybodysWork(id, kind, isMine())

/** What the server's list no longer names is there for whoever is in the middle of it, and for nobody else. */
export const isOffered = (id: Sql, kind?: number) => sql`(not IsUnlisted or ${isBeingAnswered(id, kind)})`
