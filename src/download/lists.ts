import { Sync_Availability } from '@/coreservices/availability'
import {
  Sync_TARVO_Chapter_Feedback,
  Sync_TARVO_Chapter_Practice,
  Sync_TARVO_Chapter_test,
  Sync_TARVO_LocalChapter,
} from '@/coreservices/courseLists'
import { CourseLists_create } from '@/localdb/courses'
import { session } from '@/platform/session'
import type { SyncUnitStruc } from '@/records/syncUnit'
import { CheckIfAllChaptersDownloaded } from './presence'

/** Fetches the lists of a course's activities, and the rules that open them, unless they are on the phone. */
export async function sequential_1_download_ChapterTitles(
  { MoodleCourseId, IsSingleActivity }: Pick<SyncUnitStruc, 'MoodleCourseId' | 'IsSingleActivity'>,
  IsCurrent: boolean,
): Promise<boolean> {
  if (!IsCurrent || !MoodleCourseId || CheckIfAllChaptersDownloaded(MoodleCourseId)) return false
  if (!IsSingleActivity) {
    await Sync_TARVO_LocalChapter(MoodleCourseId)
    await Sync_TARVO_Chapter_Practice(MoodleCourseId)
  }
  await Sync_TARVO_Chapter_test(MoodleCourseId)
  await Sync_TARVO_Chapter_Feedback(MoodleCourseId)
  await Sync_Availability(MoodleCourseId)
  CourseLists_create({ Userid: session.userId(), Moodle_Course_Id: MoodleCourseId })
  return true
}
