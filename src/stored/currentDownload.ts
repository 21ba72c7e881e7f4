import { tell } from '@/platform/events'
import { scheduler } from '@/platform/scheduler'
import { setting } from '@/platform/setting'
import { store } from '@/platform/store'
import { ActivityType, SyncUnit } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { readSyncUnit, type SyncUnitStruc } from '@/records/syncUnit'
import {
  Moodle_Chapter,
  Moodle_FeedBack_Chapter,
  Moodle_QuizChapter_Practice,
  Moodle_QuizChapter_Test,
  TARVO_LocalUserCourse,
} from '@/records/tables'
import { isCourseDownloading } from './downloadState'
import { isMine } from './mine'
import { changeSystemInfo, systemInfo } from './systemInfo'

/** Records the course that is being downloaded for the user; one that is recorded already goes first. */
export function SetCourseAsCurrentDownloading(MoodleCourseId: number) {
  if (!systemInfo().Down_Moodle_Course) changeSystemInfo({ Down_Moodle_Course: MoodleCourseId })
}

const setActivity = (Down_Moodle_ActivityType: number) => (Down_Moodle_Activity: number) => {
  changeSystemInfo({ Down_Moodle_Activity, Down_Moodle_ActivityType })
  tell('partStarted', {})
}

export const SetScormAsCurrentDownloading = setActivity(ActivityType.scorm)
export const SetQuizAsCurrentDownloading = setActivity(ActivityType.quiz)
export const SetFeedbackAsCurrentDownloading = setActivity(ActivityType.feedback)

/** Nobody calls it yet. */
export const SetCurrentActivityType = (ActivityTypeId: number) =>
  changeSystemInfo({ Down_Moodle_ActivityType: ActivityTypeId })

/** Courses on the phone, or on their way to it, that the last list did not name. With the next one they may be back. */
const UNLISTED = 'unlistedCourses'
export const unlistedCourses = (): number[] => JSON.parse(setting.get(UNLISTED) ?? '[]')
export const noteUnlisted = (ids: readonly number[]) => setting.set(UNLISTED, JSON.stringify(ids))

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

/** Drops the background work for a course, and ends what is under way. */
export function EndSyncUnits(MoodleCourseId: number) {
  scheduler.drop((unit) => courseOf(readSyncUnit(unit)) === MoodleCourseId)
  const unlisted = unlistedCourses()
  if (unlisted.includes(MoodleCourseId)) noteUnlisted(unlisted.filter((id) => id !== MoodleCourseId))
}

/**
 * The recorded course stays while it is downloading; then the next one that waits takes its place, or none. One that is
 * passed over stays only when no other waits.
 */
export function UpdateNextCourseDownloading(passedOver: readonly number[] = []) {
  const recorded = systemInfo().Down_Moodle_Course
  const downloading = store
    .numbers(sql`select Moodle_Course_Id from ${TARVO_LocalUserCourse} where IsDownloading order by Moodle_Course_Id`)
    .filter(isCourseDownloading)
  const waiting = downloading.filter((id) => !passedOver.includes(id))
  const candidates = waiting.length ? waiting : downloading
  const Down_Moodle_Course = candidates.includes(recorded) ? recorded : (candidates[0] ?? 0)
  if (Down_Moodle_Course === recorded) return
  changeSystemInfo({ Down_Moodle_Course, Down_Moodle_Activity: 0, Down_Moodle_ActivityType: 0 })
}
