import { isOnline } from '@/platform/network'
import { store } from '@/platform/store'
import { SyncUnit } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { activitiesOf, isSingleActivity, isWithout } from '@/stored/activities'
import { DoubtCourseLists, noteOf } from '@/stored/courseLists'
import { isCourseDownloaded, isCourseDownloading, tests } from '@/stored/downloadState'
import { startAfresh } from './allocator'
import { FixUnfinishedCourses } from './courses'
import { sequential_1_download_ChapterTitles } from './lists'
import { isResting } from './patience'
import {
  areAllScormMarked,
  CheckIfAllChaptersDownloaded,
  CheckIfAllPracticeIsLoaded,
  CheckIfAllTestLoaded,
  emptyForms,
  emptyPractices,
  keptBackTests,
} from './presence'
import { TriggerOfflineDataSync, UploadProgress } from './syncUnits'

/** Asks the server for the course's lists if they are missing, and for what may have changed since they came. */
export async function RefreshCourse(MoodleCourseId: number) {
  if (!isOnline()) return
  // Nobody who looks at a download has to wait until it has rested.
  if (isResting() && isCourseDownloading(MoodleCourseId)) await startAfresh()
  await refreshLists(MoodleCourseId)
  const IsSingleActivity = isSingleActivity(MoodleCourseId)
  // What the trainee has learned, here or elsewhere, can open tests.
  UploadProgress()
  if (!IsSingleActivity && areAllScormMarked(MoodleCourseId)) {
    TriggerOfflineDataSync({ SyncUnitId: SyncUnit.scormProgress, MoodleCourseId })
  }
  fetchLateContent(MoodleCourseId)
  if (CheckIfAllPracticeIsLoaded(MoodleCourseId) && CheckIfAllTestLoaded(MoodleCourseId)) {
    TriggerOfflineDataSync({ SyncUnitId: SyncUnit.topScores, IsSingleActivity })
  }
}

/** A course that is nothing but a test, or a form, lacks nothing once it has that. */
function isAnyEmpty(courseId: number) {
  const isEmpty = (Title: string) => isWithout(courseId, Title)
  return isSingleActivity(courseId)
    ? ['Test', 'Feedback'].every(isEmpty)
    : ['Learn', 'Practice', 'Test', 'Feedback'].some(isEmpty)
}

async function refreshLists(courseId: number) {
  // What was empty may have got its content since. Where something is on the phone, new lists would take away its marks.
  const isAnyThere = store.exists(sql`select 1 from ${activitiesOf(courseId)} where IsDownloaded or IsDownloading`)
  const isWorthAsking = !isAnyThere && isAnyEmpty(courseId) && CheckIfAllChaptersDownloaded(courseId)
  if (isWorthAsking || noteOf(courseId)?.EmptyOnce) DoubtCourseLists(courseId)
  const keptBack = keptBackTests(courseId)
  const isNew = await sequential_1_download_ChapterTitles(courseId)
  // Nothing but these marks, which new lists lack, tells that the trainee waits for them.
  keptBack.forEach(tests.downloaded)
  // What a complete course lacks by its new lists comes by itself.
  if (isNew && isCourseDownloaded(courseId)) await FixUnfinishedCourses()
}

/** What nobody wants on the phone does not come by a look at the course. */
function fetchLateContent(MoodleCourseId: number) {
  const isWanted = isCourseDownloading(MoodleCourseId) || isCourseDownloaded(MoodleCourseId)
  if (isWanted || keptBackTests(MoodleCourseId).length) {
    TriggerOfflineDataSync({ SyncUnitId: SyncUnit.questions_Test_ALL, MoodleCourseId })
  }
  const isGrown = !isSingleActivity(MoodleCourseId) && isCourseDownloaded(MoodleCourseId)
  const isLate = (Title: string) => isGrown && isWithout(MoodleCourseId, Title)
  if (isLate('Learn')) TriggerOfflineDataSync({ SyncUnitId: SyncUnit.downloadAllScorm, MoodleCourseId })
  if (isLate('Practice') || emptyPractices(MoodleCourseId).length) {
    TriggerOfflineDataSync({ SyncUnitId: SyncUnit.questions_Practice_ALL, MoodleCourseId })
  }
  if (isLate('Feedback') || emptyForms(MoodleCourseId).length) {
    TriggerOfflineDataSync({ SyncUnitId: SyncUnit.questions_Feedback, Moodle_FeedbackId: MoodleCourseId })
  }
}
