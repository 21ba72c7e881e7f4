import { session } from '@/platform/session'
import { unlessEnded, unlessLong } from '@/platform/waits'
import { ActivityType } from '@/records/enumerations'
import {
  RefreshTest,
  Sync_TARVO_Answer_Feedback,
  Sync_TARVO_Answer_Practice,
  Sync_TARVO_Question_Feedback,
  Sync_TARVO_Question_Practice,
} from '@/service/questions'
import { hasRule } from '@/stored/availability'
import { forms, type PartKind, practices, tests } from '@/stored/downloadState'
import { logActivity } from './activityLog'
import { SetFeedbackAsCurrentDownloading, SetQuizAsCurrentDownloading } from './currentCourse'
import { missingForms, missingPractices, missingTests } from './presence'
import { type Walked, walk } from './walk'

/**
 * Fetches a quiz or form that is missing, and keeps its state and the trainee's marker in step with that. `refresh` tells
 * whether the server gave out anything. What was kept back before, or came empty, counts as downloaded: asking for it again
 * does not change that.
 */
const fetching =
  (
    { downloading, downloaded, failed }: PartKind,
    setAsCurrent: (id: number) => void,
    missing: readonly number[],
    refresh: (id: number) => Promise<boolean>,
  ) =>
  async (id: number, signal: AbortSignal) => {
    // The next download does not wait long for what is only asked for once more.
    if (!missing.includes(id)) return (await unlessEnded(signal, unlessLong(refresh(id)))) ?? false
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

async function refreshPractice(id: number) {
  await Sync_TARVO_Question_Practice(id)
  logActivity('download-quiz-practice-question', id, 'scorm downloaded')
  await Sync_TARVO_Answer_Practice(id)
  logActivity('download-quiz-practice-answer', id, 'scorm downloaded')
  return true
}

/** Questions that are kept back until the trainee has learned enough do not hold up the course. */
const refreshTest = (courseId: number) => async (id: number) =>
  (await RefreshTest(id, courseId)) || hasRule(courseId, ActivityType.quiz, id)

async function refreshForm(id: number) {
  await Sync_TARVO_Question_Feedback(id)
  await Sync_TARVO_Answer_Feedback(id)
  return true
}

type WalkAll = (ids: readonly number[], signal: AbortSignal, courseId: number) => Promise<Walked>

export const Sync_All_PracticeQuestions: WalkAll = (ids, signal, courseId) =>
  walk(ids, fetching(practices, SetQuizAsCurrentDownloading, missingPractices(courseId), refreshPractice), signal)

export const Sync_All_TestQuestions: WalkAll = (ids, signal, courseId) =>
  walk(ids, fetching(tests, SetQuizAsCurrentDownloading, missingTests(courseId), refreshTest(courseId)), signal)

export const Sync_All_FeedbackQuestions: WalkAll = (ids, signal, courseId) =>
  walk(ids, fetching(forms, SetFeedbackAsCurrentDownloading, missingForms(courseId), refreshForm), signal)
