import { TARVO_FeedbackQuestions_createorUpdate } from '@/localdb/feedback'
import { orLog } from '@/platform/log'
import { isOnline } from '@/platform/network'
import { sharing } from '@/platform/sharing'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { LocalFeedback } from '@/records/progress'
import { sql } from '@/records/sql'
import { Moodle_FeedBack_Chapter, Moodle_FeedBack_Question, UserAnswer } from '@/records/tables'
import { isFormDone } from '@/rules/completion'
import { server } from '@/service/server'
import { SetFeedbackModified } from '@/stored/localChanges'
import { isMine } from '@/stored/mine'
import { answerTo, SetAttemptAnswer } from './answers'
import { changeAttempt, currentAttempt, StartAttempt } from './attempts'

/** A trainee's work at a feedback form. The form itself is shared by all who use the phone. */

const activityOf = (ActivityId: number) => ({ ActivityTypeId: ActivityType.feedback, ActivityId })

/** The trainee's current attempt at a form. */
export const attemptAt = (formId: number) => currentAttempt(activityOf(formId))

/** Where the answer to an item stands. */
export const placeOf = (item: Moodle_FeedBack_Question, UserAttemptId: number) => ({
  ...activityOf(item.Moodle_FeedBack_Id),
  ActivityItemId: item.Moodle_FeedbackItemId,
  UserAttemptId,
})

/** Opens the trainee's next attempt, if the form is on the phone. */
function openAttempt(formId: number) {
  const form = store.first(Moodle_FeedBack_Chapter, sql`where Moodle_FeedBack_Id = ${formId}`)
  if (form) StartAttempt({ ...activityOf(formId), Moodle_CourseId: form.Moodle_Course_Id })
}

/** Opens the trainee's first attempt at a form, or goes on with the current one. */
export function StartFeedback(formId: number) {
  if (!attemptAt(formId)) openAttempt(formId)
}

/** Keeps the answer in the attempt under way. A blank one is none: then it is false, and the one before stays. */
export function AnswerFeedbackQuestion(MoodleFeedbackItemId: number, Answer: string): boolean {
  const item = store.first(
    Moodle_FeedBack_Question,
    sql`where Moodle_FeedbackItemId = ${MoodleFeedbackItemId} order by Name`,
  )
  const attempt = item && attemptAt(item.Moodle_FeedBack_Id)
  if (!attempt || attempt.IsDone || !Answer.replaceAll(' ', '')) return false
  const place = placeOf(item, attempt.Id)
  if (answerTo(place)?.Answer === Answer) return true
  store.atomically(() => {
    SetAttemptAnswer({ ...place, Moodle_CourseId: attempt.Moodle_CourseId, Answer })
    changeAttempt(attempt.Id, { IsHandedIn: false })
    TARVO_FeedbackQuestions_createorUpdate({ ...item, Answer, IsAnswered: true })
  })
  return true
}

/**
 * Ends the trainee's attempt. What the server has not accepted goes up with the next upload. Offline, the form is done all
 * the same, and kept until then; otherwise it is unsent, and the trainee can change the answers or try again.
 */
export async function FinishFeedback(formId: number): Promise<'sent' | 'kept' | 'unsent'> {
  const attempt = attemptAt(formId)
  if (!attempt || isFormDone(formId)) return attempt?.IsDone ? 'kept' : 'sent'
  if (isOnline()) {
    changeAttempt(attempt.Id, { IsHandedIn: true })
    if (await SubmitFeedback(formId, attempt.Id)) return 'sent'
    // The service may have deleted what its list no longer names, and never take it: nobody is to be stuck in it. Whoever
    // has changed an answer meanwhile goes on.
    const current = attemptAt(formId)
    if (current?.Id !== attempt.Id || !current.IsHandedIn || isListed(formId)) return 'unsent'
  }
  store.atomically(() => {
    changeAttempt(attempt.Id, { IsDone: true })
    SetFeedbackModified(formId, false)
  })
  return 'kept'
}

/** A form that has moved to another course can still stand in the old one, too. */
const isListed = (formId: number) =>
  store.exists(sql`select 1 from ${Moodle_FeedBack_Chapter} where Moodle_FeedBack_Id = ${formId} and not IsUnlisted`)

/** The items may leave the phone with their course; their kind is not known then. */
const answersIn = (attemptId: number) =>
  store.all(
    LocalFeedback,
    sql`select cast(ActivityItemId as text), Answer,
          (select Type from ${Moodle_FeedBack_Question} where Moodle_FeedbackItemId = ActivityItemId)
        from ${UserAnswer}
        where ${isMine()} and ActivityTypeId = ${ActivityType.feedback} and UserAttemptId = ${attemptId} order by Id`,
  )

const textOf = (answers: LocalFeedback[]) => JSON.stringify(answers, ['MoodleFeedbackItemId', 'Feedbackanswer'])

/** By attempt: OK can be tapped again, and an upload can come, while the answers are on their way. */
const submission = sharing<boolean>()

/**
 * Sends the trainee's answers in an attempt at a form. Once the server has accepted them, the attempt is done and the
 * form ready for another one; false leaves everything as it is, to be sent again.
 */
export const SubmitFeedback = (formId: number, attemptId: number) =>
  submission(attemptId, () => submit(formId, attemptId))

async function submit(formId: number, attemptId: number): Promise<boolean> {
  const answers = answersIn(attemptId)
  const call = server.SubmitFeedBackData({ feedbackId: formId, LocalFeedbackList: answers })
  const reply = await orLog('SubmitFeedback', call)
  if (!reply?.IsSuccessful) return false
  // What has been changed meanwhile has yet to be sent.
  if (textOf(answersIn(attemptId)) !== textOf(answers)) return false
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
  if (attemptAt(formId)?.IsDone === false) return
  store.atomically(() => {
    for (const item of store.all(Moodle_FeedBack_Question, sql`where Moodle_FeedBack_Id = ${formId}`)) {
      TARVO_FeedbackQuestions_createorUpdate({ ...item, Answer: '', IsAnswered: false })
    }
    openAttempt(formId)
  })
}
