import { SetFeedbackModified } from '@/coreservices/localChanges'
import { isMine } from '@/coreservices/mine'
import { server } from '@/coreservices/server'
import { TARVO_FeedbackQuestions_createorUpdate } from '@/localdb/feedback'
import { orLog } from '@/platform/log'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { LocalFeedback } from '@/records/progress'
import { sql } from '@/records/sql'
import { Moodle_FeedBack_Chapter, Moodle_FeedBack_Question, UserAnswer } from '@/records/tables'
import { changeAttempt, currentAttempt, StartAttempt } from './attempts'
import { LONGEST_MS } from './submitAnswers'

/** The items may have left the phone with their course; their kind is not known then. */
const answersIn = (attemptId: number) =>
  store.all(
    LocalFeedback,
    sql`select cast(ActivityItemId as text), Answer,
          (select Type from ${Moodle_FeedBack_Question} where Moodle_FeedbackItemId = ActivityItemId)
        from ${UserAnswer}
        where ${isMine()} and ActivityTypeId = ${ActivityType.feedback} and UserAttemptId = ${attemptId} order by Id`,
  )

/**
 * Sends the trainee's answers in an attempt at a form. Once the server has accepted them, the attempt is done and the
 * form ready for another one; false leaves everything as it is, to be sent again.
 */
export async function SubmitFeedback(formId: number, attemptId: number): Promise<boolean> {
  const answers = answersIn(attemptId)
  const inputs = { feedbackId: formId, LocalFeedbackList: answers }
  const call = server.SubmitFeedBackData(inputs, AbortSignal.timeout(LONGEST_MS))
  const reply = await orLog('SubmitFeedback', call)
  if (!reply?.IsSuccessful) return false
  // What has been changed meanwhile has yet to be sent.
  if (JSON.stringify(answersIn(attemptId)) !== JSON.stringify(answers)) return false
  store.atomically(() => {
    changeAttempt(attemptId, { IsDone: true, IsSynced: true })
    SetFeedbackModified(formId, false)
    RetestFeedBack(formId)
  })
  return true
}

/**
 * Readies a form to be filled in again: the trainee's current attempt is a new, empty one, which no upload sends. One that
 * is being filled in stays.
 */
export function RetestFeedBack(formId: number) {
  const form = store.first(Moodle_FeedBack_Chapter, sql`where Moodle_FeedBack_Id = ${formId}`)
  if (!form) return
  const activity = {
    ActivityTypeId: ActivityType.feedback,
    ActivityId: formId,
    Moodle_CourseId: form.Moodle_Course_Id,
  }
  if (currentAttempt(activity)?.IsDone === false) return
  store.atomically(() => {
    for (const item of store.all(Moodle_FeedBack_Question, sql`where Moodle_FeedBack_Id = ${formId}`)) {
      TARVO_FeedbackQuestions_createorUpdate({ ...item, Answer: '', IsAnswered: false })
    }
    StartAttempt(activity)
  })
}
