import { isSingleActivity } from '@/coreservices/activities'
import { forms, type PartKind, practices, tests } from '@/coreservices/downloadState'
import { store } from '@/platform/store'
import { SyncUnit } from '@/records/enumerations'
import type { SyncUnitStruc } from '@/records/syncUnit'
import { SyncLearnChapters } from './chapters'
import { missingForms, missingPractices, missingTests } from './presence'
import { TriggerOfflineDataSync } from './syncUnits'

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
