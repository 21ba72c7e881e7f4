import { boolean, bytes, enumeration, integer, long, text } from '../columns'
import { type RowOf, table } from '../table'

export const Moodle_FeedBack_Chapter = table('Moodle_FeedBack_Chapter', {
  Moodle_FeedBack_Id: long,
  Moodle_Course_Id: long,
  Name: text(250),
  SubmitPage: bytes,
  IsDownloading: boolean,
  IsDownloaded: boolean,
  ChapterSize: long,
  IsModified: boolean,
  MoodleCMID: text(50),
  MoodleGradeItemID: long,
  /** As of a quiz. */
  IsUnlisted: boolean,
})
export type Moodle_FeedBack_Chapter = RowOf<typeof Moodle_FeedBack_Chapter>

export const Moodle_FeedBack_Question = table('Moodle_FeedBack_Question', {
  Moodle_FeedBack_Id: long,
  Moodle_FeedbackItemId: long,
  Name: text(250),
  Type: enumeration,
  Answer: text(150),
  IsAnswered: boolean,
  Order: integer,
})
export type Moodle_FeedBack_Question = RowOf<typeof Moodle_FeedBack_Question>

export const Moodle_FeedBack_Answer = table('Moodle_FeedBack_Answer', {
  Moodle_FeedbackItemId: long,
  Name: text(),
  Presentation: text(),
  Order: integer,
})
export type Moodle_FeedBack_Answer = RowOf<typeof Moodle_FeedBack_Answer>
