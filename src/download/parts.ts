import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { SyncUnit } from '@/records/enumerations'
import type { SyncUnitStruc } from '@/records/syncUnit'
import { CourseListIsAnothers } from '@/service/enrolments'
import { isSingleActivity } from '@/stored/activities'
import {
  chapters,
  coursesWithPartsAlone,
  downloadingCourses,
  FailInterruptedChapters,
  forms,
  markedWithout,
  type PartKind,
  practices,
  tests,
} from '@/stored/downloadState'
import { DownloadChapter, SyncLearnChapters } from './chapters'
import { missingForms, missingPractices, missingTests } from './presence'
import { TriggerOfflineDataSync, UploadProgress } from './syncUnits'

/** The parts of a course that a trainee can have alone, whichever course is being downloaded as a whole. */

export const DownloadButtonDownloadHandlerLearn = (MoodleCourseId: number) => SyncLearnChapters(MoodleCourseId, false)

export const DownloadButtonDownloadHandlerPractice = (MoodleCourseId: number) =>
  fetchAlone(practices, missingPractices(MoodleCourseId), {
    SyncUnitId: SyncUnit.questions_Practice_ALL,
    MoodleCourseId,
    Moodle_FeedbackId: store.numbers(forms.idsOf(MoodleCourseId))[0] ?? 0,
  })

export const DownloadButtonDownloadHandlerTest = (MoodleCourseId: number) =>
  fetchAlone(tests, missingTests(MoodleCourseId), { SyncUnitId: SyncUnit.questions_Test_ALL, MoodleCourseId })

export const DownloadButtonDownloadHandlerFeedback = (MoodleCourseId: number) =>
  fetchAlone(forms, missingForms(MoodleCourseId), {
    SyncUnitId: SyncUnit.questions_Feedback,
    MoodleCourseId,
    IsSingleActivity: isSingleActivity(MoodleCourseId),
  })

/** Queues the unit, and shows what is missing as on its way. */
function fetchAlone({ downloading }: PartKind, missing: readonly number[], unit: Partial<SyncUnitStruc>) {
  TriggerOfflineDataSync(unit)
  store.atomically(() => missing.forEach(downloading))
}

const DOWNLOADS = [
  { kind: practices, download: DownloadButtonDownloadHandlerPractice },
  { kind: tests, download: DownloadButtonDownloadHandlerTest },
  { kind: forms, download: DownloadButtonDownloadHandlerFeedback },
]

/** What is marked as coming alone. Nobody's marks, or those of the trainee before, are no wishes. */
function markedParts() {
  if (!session.userId() || CourseListIsAnothers()) return []
  // What also stands in a course that is downloading comes with that one, and not after its cancel.
  const others = downloadingCourses()
  return coursesWithPartsAlone().map((courseId) => ({
    courseId,
    chapterIds: markedWithout(others, chapters, courseId),
    downloads: DOWNLOADS.filter(({ kind }) => markedWithout(others, kind, courseId).length),
  }))
}

/** Goes on with the parts that the engine before was fetching alone: what waited there is lost, but for their marks. */
export function ContinueParts() {
  const parts = markedParts()
  FailInterruptedChapters()
  // The trainee's own work goes first.
  if (parts.length) UploadProgress()
  for (const { courseId, chapterIds, downloads } of parts) {
    for (const id of chapterIds) DownloadChapter(courseId, id)
    for (const { download } of downloads) download(courseId)
  }
}
