import { missingForms } from '@/download/presence'
import { store } from '@/platform/store'
import { answerTo } from '@/progress/answers'
import { attemptAt, placeOf } from '@/progress/feedback'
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
import { isBeingAnswered } from '@/stored/attemptUnderWay'
import { isMine } from '@/stored/mine'

/** Forms are shared by the trainees of a phone. What is answered and done follows from each one's own attempts. */

export interface FeedbackItem {
  readonly Moodle_FeedbackItemId: number
  readonly Name: string
  /** One of `feedbackType`. */
  readonly Type: number
  readonly choices: readonly Moodle_FeedBack_Answer[]
  /** What the trainee has answered in the attempt under way: a text, or the `Order` of a choice. */
  readonly CurrentAnswer: string
  /** Nobody can be made to answer it. */
  readonly IsOptional: boolean
}

/** Who gives feedback on what. */
const Attendance = record({
  Firstname: text(),
  Lastname: text(),
  Country: text(),
  Instructor: text(),
  CourseName: text(),
})

export interface FeedbackForm extends RowOf<typeof Attendance> {
  readonly MoodleFeedbackId: number
  readonly SubmitPage: Uint8Array
  /** The course's rules do not let the trainee begin it yet. */
  readonly IsRestricted: boolean
  /** Some of its questions or their choices have yet to come onto the phone. */
  readonly IsIncomplete: boolean
  readonly IsStarted: boolean
  readonly IsDone: boolean
  readonly items: readonly FeedbackItem[]
}

/**
 * The form to which a course's entry leads: the one that the trainee is in the middle of, or the first open one that is not
 * done. 0 is none.
 */
export function FeedbackOfCourse(courseId: number): number {
  const forms = sql`select Moodle_FeedBack_Id from ${Moodle_FeedBack_Chapter} where Moodle_Course_Id = ${courseId}`
  const begun = sql`${forms} and ${isBeingAnswered(sql`Moodle_FeedBack_Id`, ActivityType.feedback)} order by Id`
  const open = store
    .numbers(sql`${forms} and not IsUnlisted order by Id`)
    .filter((id) => !CheckIfActivityIsRestricted(courseId, id, ActivityType.feedback))
  return store.number(begun) || (open.find((id) => !isFormDone(id)) ?? open[0] ?? 0)
}

/** A form by its own id or by that of one of its items; null when it is not on the phone. */
export function ReadFeedback(MoodleFeedbackId: number, Moodle_feedbackItemId: number): FeedbackForm | null {
  const form = store.first(
    Moodle_FeedBack_Chapter,
    sql`where Moodle_FeedBack_Id = ${MoodleFeedbackId || formOf(Moodle_feedbackItemId)}`,
  )
  if (!form) return null
  const attempt = attemptAt(form.Moodle_FeedBack_Id)
  return {
    ...attendance(form.Moodle_Course_Id),
    MoodleFeedbackId: form.Moodle_FeedBack_Id,
    SubmitPage: form.SubmitPage,
    IsRestricted:
      !attempt && CheckIfActivityIsRestricted(form.Moodle_Course_Id, form.Moodle_FeedBack_Id, ActivityType.feedback),
    IsIncomplete: missingForms(form.Moodle_Course_Id).includes(form.Moodle_FeedBack_Id),
    IsStarted: attempt !== undefined,
    IsDone: isFormDone(form.Moodle_FeedBack_Id),
    items: itemsOf(form.Moodle_FeedBack_Id, attempt?.Id ?? 0),
  }
}

const attendance = (courseId: number) =>
  store.first(
    Attendance,
    sql`select Firstname, Lastname, Country, Instructor, CourseName from (select 1)
        left join ${TARVO_LocalUser} on ${isMine()}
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
        Moodle_FeedbackItemId: item.Moodle_FeedbackItemId,
        Name: item.Name,
        Type: item.Type,
        choices,
        CurrentAnswer: answerTo(placeOf(item, attemptId))?.Answer ?? '',
        IsOptional: isOptional(item, choices),
      }
    })

const choicesOf = ({ Moodle_FeedbackItemId }: Moodle_FeedBack_Question) =>
  store.all(Moodle_FeedBack_Answer, sql`where Moodle_FeedbackItemId = ${Moodle_FeedbackItemId} order by "Order", Id`)

const isOptional = ({ Type }: Moodle_FeedBack_Question, choices: readonly unknown[]) =>
  Type === feedbackType.multichoice
    ? choices.length === 0
    : Type !== feedbackType.textfield && Type !== feedbackType.textarea
