import { CourseLists_createorUpdate } from '@/localdb/courses'
import { session } from '@/platform/session'
import { sharing } from '@/platform/sharing'
import {
  Sync_TARVO_Chapter_Feedback,
  Sync_TARVO_Chapter_Practice,
  Sync_TARVO_Chapter_test,
  Sync_TARVO_LocalChapter,
} from '@/service/activityLists'
import { Sync_Availability } from '@/service/availability'
import { isSingleActivity, isWithout } from '@/stored/activities'
import { doubtsOf, noteOf } from '@/stored/courseLists'
import { CourseDownloading, isCourseDownloaded } from '@/stored/downloadState'
import { CheckIfAllChaptersDownloaded } from './presence'

/** The course page and a download can ask for the same lists at the same time. After a login they are another's. */
const fetching = sharing<boolean>()

/** Fetches the lists of a course's activities, and the rules that open them, unless they are on the phone. */
export async function sequential_1_download_ChapterTitles(MoodleCourseId: number, signal?: AbortSignal) {
  if (!MoodleCourseId || CheckIfAllChaptersDownloaded(MoodleCourseId)) return false
  return fetching(`${session.generation()} ${MoodleCourseId}`, () => fetchLists(MoodleCourseId), signal)
}

async function fetchLists(MoodleCourseId: number): Promise<boolean> {
  const note = { ...noteOf(MoodleCourseId), Userid: session.userId(), Moodle_Course_Id: MoodleCourseId }
  CourseLists_createorUpdate({ ...note, IsComplete: false })
  // First, so that a change in between is a new rule at the next opening, and has the lists asked for again.
  await Sync_Availability(MoodleCourseId)
  const doubts = doubtsOf(MoodleCourseId)
  if (!isSingleActivity(MoodleCourseId)) {
    await Sync_TARVO_LocalChapter(MoodleCourseId)
    await Sync_TARVO_Chapter_Practice(MoodleCourseId)
  }
  await Sync_TARVO_Chapter_test(MoodleCourseId)
  await Sync_TARVO_Chapter_Feedback(MoodleCourseId)
  // A course that was removed meanwhile has lost its note, and some of these lists.
  const stored = noteOf(MoodleCourseId)
  if (!stored) return false
  if (doubtsOf(MoodleCourseId) !== doubts) return fetchLists(MoodleCourseId)
  CourseLists_createorUpdate({ ...stored, IsComplete: true })
  return true
}

/** Fetches an empty list of a course on the phone again. What it now has comes with its rules, and with what they name. */
export async function FetchLateList(Title: string, fetchList: (id: number) => Promise<unknown>, courseId: number) {
  if (!isWithout(courseId, Title)) return
  await fetchList(courseId)
  if (isWithout(courseId, Title)) return
  await Sync_Availability(courseId)
  // The course may have been removed meanwhile.
  if (isCourseDownloaded(courseId) && !CheckIfAllChaptersDownloaded(courseId)) CourseDownloading(courseId)
}
