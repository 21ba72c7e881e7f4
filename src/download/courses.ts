import { isStorageFull } from '@/platform/errors'
import { tell } from '@/platform/events'
import { isOnline } from '@/platform/network'
import { store } from '@/platform/store'
import { type Sql, sql } from '@/records/sql'
import { TARVO_LocalUserCourse } from '@/records/tables'
import { now } from '@/records/time'
import { CourseCancelDownloaded, CourseDownloading, isCourseDownloaded, noteLackOfRoom } from '@/stored/downloadState'
import { DeletePackagesOf } from '@/stored/packageFolder'
import { UpdateNextExpiry } from '@/stored/validity'
import { ResumeDownloads, startAfresh } from './allocator'
import { SetCourseAsCurrentDownloading, UpdateNextCourseDownloading } from './currentCourse'
import { CheckIfAllCourseIsDownloaded } from './presence'
import { untilRemoved } from './removeCourse'
import { EndSyncUnits } from './syncUnits'
import { CheckifComplete } from './verify'

/** Starts the download of a course, at once or when the one that is under way has ended. */
export async function StartCourseDownload(MoodleCourseId: number) {
  await untilRemoved()
  SetCourseAsCurrentDownloading(MoodleCourseId)
  CourseDownloading(MoodleCourseId)
  await startAfresh()
}

/** Ends the download of a course, also in the middle of a package. What has arrived stays on the phone. */
export async function CancelCourseDownload(MoodleCourseId: number) {
  EndSyncUnits(MoodleCourseId)
  await markCancelled(MoodleCourseId)
}

async function markCancelled(courseId: number) {
  const mark = () => {
    CourseCancelDownloaded(courseId)
    UpdateNextCourseDownloading()
  }
  try {
    mark()
  } catch (error) {
    if (!isStorageFull(error)) throw error
    // A full phone may take no row, either, before there is some room.
    await DeletePackagesOf(courseId)
    mark()
    await CheckifComplete(courseId)
  }
}

/** Ends a download for which the phone has no room: trying again would fetch the same for nothing. */
export async function StopForLackOfRoom(courseId: number) {
  noteLackOfRoom(courseId)
  try {
    await markCancelled(courseId)
  } finally {
    tell('downloadStopped', { courseId, isStorageFull: true })
  }
}

const coursesWhere = (condition: Sql) =>
  store.numbers(sql`select Moodle_Course_Id from ${TARVO_LocalUserCourse} where ${condition} order by CourseName`)

/**
 * Takes up again the courses that are marked as downloaded although something of them is missing. One that is still expired
 * online has no validity that could start anew, so it comes no further.
 */
export async function FixUnfinishedCourses() {
  // The phone may have slept for weeks since the list began to load.
  if (!isOnline()) return
  UpdateNextExpiry()
  for (const id of coursesWhere(sql`IsDownloading and NextExpiryDate <= ${now()}`)) await CancelCourseDownload(id)
  for (const id of coursesWhere(sql`IsDownloaded and NextExpiryDate > ${now()}`)) {
    if (!(await CheckIfAllCourseIsDownloaded(id)) && isCourseDownloaded(id)) CourseDownloading(id)
  }
  await ResumeDownloads()
}
