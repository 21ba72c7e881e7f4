import { SetFeedbackModified } from '@/coreservices/localChanges'
import { isMine } from '@/coreservices/mine'
import { TARVO_FeedbackQuestions_createorUpdate } from '@/localdb/feedback'
import { isOnline } from '@/platform/network'
import { store } from '@/platform/store'
import { answerTo, SetAttemptAnswer } from '@/progress/answers'
import { changeAttempt, currentAttempt, StartAttempt } from '@/progress/attempts'
import { SubmitFeedback } from '@/progress/feedback'
import { record, text } from '@/records/columns'
import { ActivityType, feedbackType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import type { RowOf } from '@/records/table'
import {
  Moodle_FeedBack_Answer,
  Moodle_FeedBack_Chapter,
  Moodle_FeedBack_Question,
  TARVO_LocalUser,
  TARVO_LocalUserCourse,
} from '@/records/tables'
import { CheckIfActivityIsRestricted } from '@/rules/availability'
import { isFormDone } from '@/rules/completion'

/** Forms are shared by the trainees of a phone. What is answered and done follows from each one's own attempts. */

export interface FeedbackItem extends Moodle_FeedBack_Question {
  readonly choices: readonly Moodle_FeedBack_Answer[]
  /** What the trainee has answered in the attempt under way: a text, or the `Order` of a choice. */
  readonly CurrentAnswer: string
  /** Nobody can be made to answer it. */
  readonly IsOptional: boolean
}

/** Who gives feedback on what. */
const Attendance = record({ Firstname: text(), Lastname: text(), Country: text(), Instructor: text() })

export interface FeedbackForm extends RowOf<typeof Attendance> {
  readonly MoodleFeedbackId: number
  readonly SubmitPage: Uint8Array
  readonly IsStarted: boolean
  readonly IsDone: boolean
  readonly items: readonly FeedbackItem[]
}

const activity = (ActivityId: number) => ({ ActivityTypeId: ActivityType.feedback, ActivityId })

/** The form to which a course's entry leads: the first open one that the trainee has not done. 0 is none. */
export function FeedbackOfCourse(courseId: number): number {
  const open = store
    .numbers(
      sql`select Moodle_FeedBack_Id from ${Moodle_FeedBack_Chapter} where Moodle_Course_Id = ${courseId} order by Id`,
    )
    .filter((id) => !CheckIfActivityIsRestricted(courseId, id, ActivityType.feedback))
  return open.find((id) => !isFormDone(id)) ?? open[0] ?? 0
}

/** A form by its own id or by that of one of its items; null when it is not on the phone. */
export function ReadFeedback(MoodleFeedbackId: number, Moodle_feedbackItemId: number): FeedbackForm | null {
  const form = store.first(
    Moodle_FeedBack_Chapter,
    sql`where Moodle_FeedBack_Id = ${MoodleFeedbackId || formOf(Moodle_feedbackItemId)}`,
  )
  if (!form) return null
  const attempt = currentAttempt(activity(form.Moodle_FeedBack_Id))
  return {
    ...attendance(form.Moodle_Course_Id),
    MoodleFeedbackId: form.Moodle_FeedBack_Id,
    SubmitPage: form.SubmitPage,
    IsStarted: attempt !== undefined,
    IsDone: isFormDone(form.Moodle_FeedBack_Id),
    items: itemsOf(form.Moodle_FeedBack_Id, attempt?.Id ?? 0),
  }
}

const attendance = (courseId: number) =>
  store.first(
    Attendance,
    sql`select Firstname, Lastname, Country, Instructor from (select 1)
        left join ${TARVO_LocalUser} on ${isMine('UserId')}
        left join ${TARVO_LocalUserCourse} on Moodle_Course_Id = ${courseId}`,
  ) ?? Attendance.initial

const formOf = (itemId: number) =>
  store.number(sql`select Moodle_FeedBack_Id from ${Moodle_FeedBack_Question} where Moodle_FeedbackItemId = ${itemId}`)

/** An item whose order is 0 is never shown. */
const itemsOf = (formId: number, attemptId: number): FeedbackItem[] =>
  store
    .all(
      Moodle_FeedBack_Question,
      sql`where Moodle_FeedBack_Id = ${formId} and "Order" <> 0 order by "Order", Name, Id`,
    )
    .map((item) => {
      const choices = choicesOf(item)
      return {
        ...item,
        choices,
        CurrentAnswer: answerIn(attemptId, item)?.Answer ?? '',
        IsOptional: isOptional(item, choices),
      }
    })

const choicesOf = ({ Moodle_FeedbackItemId }: Moodle_FeedBack_Question) =>
  store.all(Moodle_FeedBack_Answer, sql`where Moodle_FeedbackItemId = ${Moodle_FeedbackItemId} order by "Order", Id`)

const placeOf = (attemptId: number, { Moodle_FeedBack_Id, Moodle_FeedbackItemId }: Moodle_FeedBack_Question) => ({
  ...activity(Moodle_FeedBack_Id),
  ActivityItemId: Moodle_FeedbackItemId,
  UserAttemptId: attemptId,
})

const answerIn = (attemptId: number, item: Moodle_FeedBack_Question) => answerTo(placeOf(attemptId, item))

const isOptional = ({ Type }: Moodle_FeedBack_Question, choices: readonly unknown[]) =>
  Type === feedbackType.multichoice
    ? choices.length === 0
    : Type !== feedbackType.textfield && Type !== feedbackType.textarea

/** Opens the trainee's attempt at a form, or goes on with the one under way. */
export function StartFeedback(formId: number) {
  const form = store.first(Moodle_FeedBack_Chapter, sql`where Moodle_FeedBack_Id = ${formId}`)
  if (!form || currentAttempt(activity(formId))) return
  StartAttempt({ ...activity(formId), Moodle_CourseId: form.Moodle_Course_Id })
}

/** Keeps the answer in the attempt under way. A blank one is none: then it is false, and the one before stays. */
export function AnswerFeedbackQuestion(MoodleFeedbackItemId: number, Answer: string): boolean {
  const item = store.first(
    Moodle_FeedBack_Question,
    sql`where Moodle_FeedbackItemId = ${MoodleFeedbackItemId} order by Name`,
  )
  const attempt = item && currentAttempt(activity(item.Moodle_FeedBack_Id))
  if (!attempt || attempt.IsDone || !Answer.replaceAll(' ', '')) return false
  store.atomically(() => {
    SetAttemptAnswer({ ...placeOf(attempt.Id, item), Moodle_CourseId: attempt.Moodle_CourseId, Answer })
    TARVO_FeedbackQuestions_createorUpdate({ ...item, Answer, IsAnswered: true })
  })
  return true
}

/** What is on its way to the server, by attempt: a second OK waits for the same answer. */
const underWay = new Map<number, Promise<boolean>>()

function submit(formId: number, attemptId: number): Promise<boolean> {
  const submission =
    underWay.get(attemptId) ?? SubmitFeedback(formId, attemptId).finally(() => underWay.delete(attemptId))
  underWay.set(attemptId, submission)
  return submission
}

/** Ends the trainee's attempt. Offline, the upload sends it later; false when the server has not accepted it. */
export async function FinishFeedback(formId: number): Promise<boolean> {
  const attempt = currentAttempt(activity(formId))
  if (!attempt || isFormDone(formId)) return true
  if (isOnline()) return submit(formId, attempt.Id)
  store.atomically(() => {
    changeAttempt(attempt.Id, { IsDone: true })
    SetFeedbackModified(formId, false)
  })
  return true
}
