import { hasRule } from '@/coreservices/availability'
import { SetFeedbackAsCurrentDownloading, SetQuizAsCurrentDownloading } from '@/coreservices/currentDownload'
import { forms, type PartKind, practices, tests } from '@/coreservices/downloadState'
import {
  RefreshTest,
  Sync_TARVO_Answer_Feedback,
  Sync_TARVO_Answer_Practice,
  Sync_TARVO_Question_Feedback,
  Sync_TARVO_Question_Practice,
} from '@/coreservices/questions'
import { session } from '@/platform/session'
import { unlessEnded } from '@/platform/waits'
import { ActivityType } from '@/records/enumerations'
import { logActivity } from './activityLog'
import { missingTests } from './presence'
import { walk } from './walk'

/**
 * Fetches one quiz or form, and keeps its state and the trainee's marker in step with that. `refresh` tells whether the
 * server gave out anything.
 */
const fetching =
  (
    { downloading, downloaded, failed }: PartKind,
    setAsCurrent: (id: number) => void,
    refresh: (id: number) => Promise<boolean>,
  ) =>
  async (id: number, signal: AbortSignal) => {
    const generation = session.generation()
    setAsCurrent(id)
    downloading(id)
    try {
      const isStored = await unlessEnded(signal, refresh(id))
      if (isStored) downloaded(id)
      else failed(id)
      return isStored
    } catch (error) {
      // After a login these are another trainee's marks.
      if (generation === session.generation()) failed(id)
      throw error
    }
  }

const fetchPractice = fetching(practices, SetQuizAsCurrentDownloading, async (id) => {
  await Sync_TARVO_Question_Practice(id)
  logActivity('download-quiz-practice-question', id, 'scorm downloaded')
  await Sync_TARVO_Answer_Practice(id)
  logActivity('download-quiz-practice-answer', id, 'scorm downloaded')
  return true
})

/** Questions that are kept back until the trainee has learned enough do not hold up the course. */
const fetchTest = (courseId: number) =>
  fetching(
    tests,
    SetQuizAsCurrentDownloading,
    async (id) => (await RefreshTest(id, courseId)) || hasRule(courseId, ActivityType.quiz, id),
  )

const fetchForm = fetching(forms, SetFeedbackAsCurrentDownloading, async (id) => {
  await Sync_TARVO_Question_Feedback(id)
  await Sync_TARVO_Answer_Feedback(id)
  return true
})

export const Sync_All_PracticeQuestions = (ids: readonly number[], signal: AbortSignal) =>
  walk(ids, fetchPractice, signal)
export const Sync_All_FeedbackQuestions = (ids: readonly number[], signal: AbortSignal) => walk(ids, fetchForm, signal)

/** A test that was kept back before counts as downloaded. Asking for it again does not change that. */
export function Sync_All_TestQuestions(ids: readonly number[], signal: AbortSignal, courseId: number) {
  const missing = missingTests(courseId)
  const fetchMissing = fetchTest(courseId)
  const askAgain = (id: number) => unlessEnded(signal, RefreshTest(id, courseId))
  return walk(ids, (id) => (missing.includes(id) ? fetchMissing(id, signal) : askAgain(id)), signal)
}
