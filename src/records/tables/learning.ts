import { boolean, bytes, date, indexed, integer, long, text, user } from '../columns'
import { type RowOf, table } from '../table'

export const Moodle_Chapter = table('Moodle_Chapter', {
  ChapterNumber: integer,
  Moodle_Course_Id: indexed(long),
  Moodle_ScormId: indexed(long),
  Name: text(),
  Intro: text(2000),
  IsRead: boolean,
  IsModified: boolean,
  IsDownloading: boolean,
  IsDownloaded: boolean,
  Launch: text(),
  ExpiryDate: date,
  FileSize: long,
  Directory: text(),
  ISrequiredForCompletion: boolean,
  IsViewed: boolean,
  HTMLBInary: bytes,
  MoodleCMID: indexed(text()),
  MoodleGradeItemID: long,
})
export type Moodle_Chapter = RowOf<typeof Moodle_Chapter>

export const UserScormProgress = table('UserScormProgress', {
  Userid: user,
  Moodle_CourseId: long,
  Moodle_ScormId: long,
  HtmlBinary: bytes,
  done: integer,
  total: integer,
  /** Where the trainee is in the package, in the package's own words. A newer edition of it gets them, too. */
  State: text(),
})
export type UserScormProgress = RowOf<typeof UserScormProgress>
