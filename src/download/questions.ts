import { isRestricted } from '@/coreservices/availability'
import { SetFeedbackAsCurrentDownloading, SetQuizAsCurrentDownloading } from '@/coreservices/currentDownload'
import {
  FeedbackDownloaded,
  FeedbackDownloading,
  FeedbackDownloadingFail,
  PracticeDownloaded,
  PracticeDownloadFail,
  PracticeDownloading,
  TestDownloaded,
  TestDownloading,
  TestDownloadingFail,
} from '@/coreservices/downloadState'
import {
  RefreshTest,
  Sync_TARVO_Answer_Feedback,
  Sync_TARVO_Answer_Practice,
  Sync_TARVO_Question_Feedback,
  Sync_TARVO_Question_Practice,
} from '@/coreservices/questions'
import { ActivityType } from '@/records/enumerations'
import { logActivity } from './activityLog'
import { walk } from './walk'

interface Kind {
  readonly record: (id: number) => void
  readonly downloading: (id: number) => void
  readonly downloaded: (id: number) => void
  readonly failed: (id: number) => void
  /** False when the server gives out nothing. */
  readonly refresh: (id: number) => Promise<boolean>
}

/** Fetches one quiz or form, and keeps its state and the trainee's marker in step with that. */
const fetching =
  ({ record, downloading, downloaded, failed, refresh }: Kind) =>
  async (id: number) => {
    record(id)
    downloading(id)
    try {
      const isStored = await refresh(id)
      if (isStored) downloaded(id)
      else failed(id)
      return isStored
    } catch (error) {
      failed(id)
      throw error
    }
  }

const fetchPractice = fetching({
  record: SetQuizAsCurrentDownloading,
  downloading: PracticeDownloading,
  downloaded: PracticeDownloaded,
  failed: PracticeDownloadFail,
  async refresh(id) {
    await Sync_TARVO_Question_Practice(id)
    logActivity('download-quiz-practice-question', id, 'scorm downloaded')
    await Sync_TARVO_Answer_Practice(id)
    logActivity('download-quiz-practice-answer', id, 'scorm downloaded')
    return true
  },
})

const fetchTest = (courseId: number) =>
  fetching({
    record: SetQuizAsCurrentDownloading,
    downloading: TestDownloading,
    downloaded: TestDownloaded,
    failed: TestDownloadingFail,
    // Questions that are kept back until the trainee has learned enough do not hold up the course.
    refresh: async (id) => (await RefreshTest(id, courseId)) || isRestricted(courseId, ActivityType.quiz, id),
  })

const fetchForm = fetching({
  record: SetFeedbackAsCurrentDownloading,
  downloading: FeedbackDownloading,
  downloaded: FeedbackDownloaded,
  failed: FeedbackDownloadingFail,
  async refresh(id) {
    await Sync_TARVO_Question_Feedback(id)
    await Sync_TARVO_Answer_Feedback(id)
    return true
  },
})

type Wanted = () => boolean

export const Sync_All_PracticeQuestions = (ids: readonly number[], isWanted: Wanted) =>
  walk(ids, fetchPractice, isWanted)
export const Sync_All_TestQuestions = (ids: readonly number[], isWanted: Wanted, courseId: number) =>
  walk(ids, fetchTest(courseId), isWanted)
export const Sync_All_FeedbackQuestions = (ids: readonly number[], isWanted: Wanted) => walk(ids, fetchForm, isWanted)
