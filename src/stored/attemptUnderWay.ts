import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { UserAnswer, UserAttempt } from '@/records/tables'
import { NULL_DATE_TIME } from '@/records/time'
import { isMine } from './mine'

/** Whether the trainee is in the middle of a test, which then stays as it is: it has answers, or its time runs. */
export const isBeingAnswered = (quizId: number) => sql`
  exists(select 1 from ${UserAttempt} attempt where ActivityId = ${quizId} and ActivityTypeId = ${ActivityType.quiz}
    and ${isMine()} and not IsDone and (IsStarted and StartDate <> ${NULL_DATE_TIME}
      or exists(select 1 from ${UserAnswer} where UserAttemptId = attempt.Id)))`
