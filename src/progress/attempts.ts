import { TARVO_LocalAttempt_createorUpdate, TARVO_LocalAttempt_Delete, UserAnswer_change } from '@/localdb/attempts'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { Moodle_QuizChapter_Test, UserAttempt } from '@/records/tables'
import { isMine } from '@/stored/mine'

/** An attempt is one go of a trainee at an activity: a quiz, a form, a chapter. One of each activity is the current one. */

/** Ids count per kind, so an activity is told by both. */
export interface Activity {
  readonly ActivityTypeId: number
  readonly ActivityId: number
  readonly Moodle_CourseId: number
}

export const currentAttempt = ({ ActivityTypeId, ActivityId }: Omit<Activity, 'Moodle_CourseId'>) =>
  store.first(
    UserAttempt,
    sql`where ${isMine()} and ActivityTypeId = ${ActivityTypeId} and ActivityId = ${ActivityId} and IsCurrentattempt
        order by Id desc`,
  )

/** Opens the trainee's next attempt, which is the current one from now on, and returns its id. */
export const StartAttempt = (activity: Activity, state: Partial<UserAttempt> = {}): number =>
  store.atomically(() => {
    const before = currentAttempt(activity)
    if (before) changeAttempt(before.Id, { IsCurrentattempt: false })
    return TARVO_LocalAttempt_createorUpdate({
      ...activity,
      Userid: session.userId(),
      AttemptCount: (before?.AttemptCount ?? 0) + 1,
      IsCurrentattempt: true,
      IsTest: isTest(activity),
      ...state,
    })
  })

const isTest = ({ ActivityTypeId, ActivityId }: Activity) =>
  ActivityTypeId === ActivityType.quiz &&
  store.exists(sql`select 1 from ${Moodle_QuizChapter_Test} where Moodle_QuizId = ${ActivityId} and ${isMine()}`)

/** Writes nothing where the trainee has no such attempt. When it is marked as sent, its answers are, too. */
export function changeAttempt(id: number, change: Partial<UserAttempt>) {
  const attempt = store.first(UserAttempt, sql`where Id = ${id} and ${isMine()}`)
  if (!attempt) return
  store.atomically(() => {
    TARVO_LocalAttempt_createorUpdate({ ...attempt, ...change })
    if (change.IsSynced) UserAnswer_change({ IsSynced: true }, sql`UserAttemptId = ${id}`)
  })
}

/** Quiz attempts that were given up for a new one before they were done, whoever made them. */
export const RemoveInvalidAttempts = () =>
  store.atomically(() =>
    store
      .numbers(
        sql`select Id from ${UserAttempt} where ActivityTypeId = ${ActivityType.quiz}
            and not IsDone and not IsSynced and not IsCurrentattempt`,
      )
      .forEach(TARVO_LocalAttempt_Delete),
  )
