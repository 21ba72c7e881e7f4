import { passOnPlatformFailure } from '@/platform/errors'
import { tell } from '@/platform/events'
import { log } from '@/platform/log'
import { scheduler } from '@/platform/scheduler'
import { store } from '@/platform/store'
import { hasUnsentWork } from '@/progress/upload'
import { SyncUnit } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { readSyncUnit, SyncUnitStruc } from '@/records/syncUnit'
import {
  Moodle_Chapter,
  Moodle_FeedBack_Chapter,
  Moodle_QuizChapter_Practice,
  Moodle_QuizChapter_Test,
} from '@/records/tables'
import { isMine } from '@/stored/mine'
import { systemInfo } from '@/stored/systemInfo'
import { noteUnlisted, unlistedCourses } from '@/stored/unlistedCourses'

/**
 * Queues background work and returns at once. Fields that are not given keep their defaults. Whoever discards what waits
 * gives up the trainee's other wishes with it.
 */
export function TriggerOfflineDataSync(unit: Partial<SyncUnitStruc> = {}, DiscardPendingSyncUnits = false) {
  try {
    scheduler.queue(JSON.stringify({ ...SyncUnitStruc.initial, ...unit }), DiscardPendingSyncUnits)
  } catch (error) {
    passOnPlatformFailure(error)
    log.error('TriggerOfflineDataSync', error)
    tell('message', { text: 'sync failed', style: 'info' })
  }
}

/** The course that a unit of work is for: it says so itself, or its quiz, chapter or form does. 0 is none. */
export function courseOf(unit: SyncUnitStruc): number {
  const { SyncUnitId, MoodleCourseId, MoodleQuizId, Moodle_ScormId, Moodle_FeedbackId } = unit
  if (MoodleCourseId) return MoodleCourseId
  // All forms of a course are asked for at once, by its own id.
  if (SyncUnitId === SyncUnit.questions_Feedback) return Moodle_FeedbackId
  return store.number(sql`
    select Moodle_Course_Id from ${Moodle_QuizChapter_Practice} where Moodle_QuizId = ${MoodleQuizId}
    union all select Moodle_Course_Id from ${Moodle_QuizChapter_Test} where Moodle_QuizId = ${MoodleQuizId} and ${isMine()}
    union all select Moodle_Course_Id from ${Moodle_Chapter} where Moodle_ScormId = ${Moodle_ScormId}
    union all select Moodle_Course_Id from ${Moodle_FeedBack_Chapter} where Moodle_FeedBack_Id = ${Moodle_FeedbackId}`)
}

/** Whether a unit is for the course that is being downloaded as a whole. The FAQ belongs to none, and always counts. */
export const DetermineCourse = (unit: SyncUnitStruc) =>
  unit.SyncUnitId === SyncUnit.fAQ || courseOf(unit) === systemInfo().Down_Moodle_Course

/** Whether a unit of the course waits or runs. */
export const isUnderWay = (courseId: number) =>
  scheduler.units().some((unit) => courseOf(readSyncUnit(unit)) === courseId)

/** Drops the background work for a course, and ends what is under way. */
export function EndSyncUnits(MoodleCourseId: number) {
  scheduler.drop((unit) => courseOf(readSyncUnit(unit)) === MoodleCourseId)
  const unlisted = unlistedCourses()
  if (unlisted.includes(MoodleCourseId)) noteUnlisted(unlisted.filter((id) => id !== MoodleCourseId))
}

/** Has the trainee's unsent work uploaded in the background; false when there is none. */
export function UploadProgress(): boolean {
  if (!hasUnsentWork()) return false
  const isQueued = scheduler.units().some((unit) => readSyncUnit(unit).SyncUnitId === SyncUnit.progress)
  if (!isQueued) TriggerOfflineDataSync({ SyncUnitId: SyncUnit.progress })
  return true
}
