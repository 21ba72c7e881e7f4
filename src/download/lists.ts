import { isSingleActivity } from '@/coreservices/activities'
import {
  Sync_TARVO_Chapter_Feedback,
  Sync_TARVO_Chapter_Practice,
  Sync_TARVO_Chapter_test,
  Sync_TARVO_LocalChapter,
} from '@/coreservices/activityLists'
import { Sync_Availability } from '@/coreservices/availability'
import type { PartKind } from '@/coreservices/downloadState'
import { isMine } from '@/coreservices/mine'
import { CourseLists_createorUpdate } from '@/localdb/courses'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { CourseLists } from '@/records/tables'
import { CheckIfAllChaptersDownloaded } from './presence'

/** The course page and a download can ask for the same lists at the same time. After a login they are another's. */
const underWay = new Map<string, Promise<boolean>>()

/** Fetches the lists of a course's activities, and the rules that open them, unless they are on the phone. */
export async function sequential_1_download_ChapterTitles(MoodleCourseId: number, signal?: AbortSignal) {
  if (!MoodleCourseId || CheckIfAllChaptersDownloaded(MoodleCourseId)) return false
  const key = `${session.generation()} ${MoodleCourseId}`
  const fetching = underWay.get(key) ?? fetchLists(MoodleCourseId)
  underWay.set(key, fetching)
  const forget = () => {
    if (underWay.get(key) === fetching) underWay.delete(key)
  }
  signal?.addEventListener('abort', forget, { once: true })
  return fetching.finally(forget)
}

const noteOf = (courseId: number) => store.first(CourseLists, sql`where Moodle_Course_Id = ${courseId} and ${isMine()}`)

async function fetchLists(MoodleCourseId: number): Promise<boolean> {
  const note = { ...noteOf(MoodleCourseId), Userid: session.userId(), Moodle_Course_Id: MoodleCourseId }
  CourseLists_createorUpdate({ ...note, IsComplete: false })
  if (!isSingleActivity(MoodleCourseId)) {
    await Sync_TARVO_LocalChapter(MoodleCourseId)
    await Sync_TARVO_Chapter_Practice(MoodleCourseId)
  }
  await Sync_TARVO_Chapter_test(MoodleCourseId)
  await Sync_TARVO_Chapter_Feedback(MoodleCourseId)
  await Sync_Availability(MoodleCourseId)
  // A course that was removed meanwhile has lost its note, and some of these lists.
  const stored = noteOf(MoodleCourseId)
  if (stored) CourseLists_createorUpdate({ ...stored, IsComplete: true })
  return stored !== undefined
}

/** Fetches an empty list again. What it now has comes with its rules. */
export async function FetchLateList(
  { idsOf }: PartKind,
  fetchList: (id: number) => Promise<unknown>,
  courseId: number,
) {
  const isEmpty = () => !store.exists(idsOf(courseId))
  if (!isEmpty()) return
  await fetchList(courseId)
  if (!isEmpty()) await Sync_Availability(courseId)
}

/** Has the lists fetched again: what the server has taken away would be waited for in vain. */
export function DoubtCourseLists(MoodleCourseId: number) {
  const stored = noteOf(MoodleCourseId)
  if (stored) CourseLists_createorUpdate({ ...stored, IsComplete: false })
}
