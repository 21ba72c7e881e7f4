import { TARVO_LocalAnswer_Delete, TARVO_LocalAttempt_Delete } from '@/localdb/attempts'
import { tell } from '@/platform/events'
import { orLog } from '@/platform/log'
import { isOnline } from '@/platform/network'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { Moodle_Chapter, UserAnswer, UserScormProgress } from '@/records/tables'
import { isLearned } from '@/rules/completion'
import { server } from '@/service/server'
import { changeChapter } from '@/stored/changes'
import { SetlearnModified } from '@/stored/localChanges'
import { isMine } from '@/stored/mine'
import { SetAttemptAnswer } from './answers'
import { changeAttempt, StartAttempt } from './attempts'

/**
 * A learned chapter is the trainee's answer "done", in an attempt of its own that tells whether the server knows of it.
 * There is one for each trainee and chapter, however often it is reported, and by whom.
 */

const answerFor = (scormId: number) =>
  store.first(
    UserAnswer,
    sql`where ${isMine()} and ActivityTypeId = ${ActivityType.scorm} and ActivityItemId = ${scormId}
        order by IsCorrectAnswer desc, Id`,
  )

/** Returns the attempt that holds the answer. What is left to learn has an empty one; "done" is never taken back. */
export function noteLearned(ActivityItemId: number, Moodle_CourseId: number, IsDone = true): number {
  const stored = answerFor(ActivityItemId)
  if (stored && (stored.IsCorrectAnswer || !IsDone)) return stored.UserAttemptId
  const activity = { ActivityTypeId: ActivityType.scorm, ActivityId: 0, Moodle_CourseId }
  return store.atomically(() => {
    // All chapters share the activity 0, so none of their attempts is its current one.
    const UserAttemptId = stored?.UserAttemptId || StartAttempt(activity, { IsCurrentattempt: false, AttemptCount: 0 })
    const Answer = IsDone ? 'done' : ''
    SetAttemptAnswer({ ...activity, ActivityItemId, UserAttemptId, Answer, IsCorrectAnswer: IsDone })
    changeAttempt(UserAttemptId, { IsDone })
    return UserAttemptId
  })
}

function forgetLearned(scormId: number) {
  const answer = answerFor(scormId)
  if (!answer) return
  store.atomically(() => {
    TARVO_LocalAnswer_Delete(answer.Id)
    TARVO_LocalAttempt_Delete(answer.UserAttemptId)
  })
}

/** What is not confirmed by then goes up later: nobody waits longer at the end of a chapter. */
const PATIENCE_MS = 10_000

type Verdict = 'accepted' | 'refused' | 'unheard'

async function report(Moodle_Course_Id: number, Moodle_Activity_Id: number): Promise<Verdict> {
  if (!isOnline()) return 'unheard'
  const chapter = { Moodle_Course_Id, Moodle_Activity_Id, Status: 1, IsQuiz: false }
  const reply = await orLog('ReadChapter', server.SyncProgress(chapter, AbortSignal.timeout(PATIENCE_MS)))
  if (!reply) return 'unheard'
  return reply.IsSuccess ? 'accepted' : 'refused'
}

/**
 * The trainee has finished a chapter. It is on the phone before the server hears of it; only a refusal takes it back. The
 * row's `Id` would not do to name the chapter: it is another one after each refresh of the course's lists.
 */
export async function ReadChapter(Moodle_Course_Id: number, Moodle_ScormId: number, Read = true) {
  const chapter = sql`select 1 from ${Moodle_Chapter}
    where Moodle_Course_Id = ${Moodle_Course_Id} and Moodle_ScormId = ${Moodle_ScormId}`
  // The course may have lost the chapter since the trainee opened it.
  const place = sql`select 1 from ${UserScormProgress} where ${isMine()} and Moodle_ScormId = ${Moodle_ScormId}`
  if (!store.exists(sql`${chapter} union ${place}`)) return
  const wasLearned = isLearned(Moodle_ScormId)
  const attempt = noteLearned(Moodle_ScormId, Moodle_Course_Id)
  const verdict = await report(Moodle_Course_Id, Moodle_ScormId)
  if (verdict === 'refused') {
    if (!wasLearned) forgetLearned(Moodle_ScormId)
    tell('message', { text: 'unable to sync progress', style: 'info' })
    return
  }
  store.atomically(() => {
    if (verdict === 'accepted') changeAttempt(attempt, { IsSynced: true })
    SetlearnModified(verdict === 'unheard', Moodle_Course_Id)
    changeChapter(Moodle_ScormId, { IsRead: Read, IsViewed: true, IsModified: true })
  })
}
