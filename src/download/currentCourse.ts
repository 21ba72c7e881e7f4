import { tell } from '@/platform/events'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { TARVO_LocalUserCourse } from '@/records/tables'
import { isCourseDownloading } from '@/stored/downloadState'
import { changeSystemInfo, systemInfo } from '@/stored/systemInfo'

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
