import { boolean, dateTime, integer, long, text, user } from '../columns'
import { type RowOf, table } from '../table'
import { choiceColumns, questionColumns } from './questionColumns'

export const Moodle_QuizChapter_Test = table('Moodle_QuizChapter_Test', {
  Name: text(),
  Moodle_Course_Id: long,
  Moodle_QuizId: long,
  IsDone: boolean,
  NoofSlots: text(),
  Score: integer,
  PassingScore: integer,
  NoOfAttempts: integer,
  IsModified: boolean,
  Order: integer,
  IsDownloading: boolean,
  IsDownloaded: boolean,
  ChapterSize: long,
  Timelimit: long,
  StartDate: dateTime,
  EndDate: dateTime,
  IsStarted: boolean,
  ShuffleAnswers: boolean,
  Userid: user,
  MoodleCMID: text(),
  MoodleGradeItemID: long,
})
export type Moodle_QuizChapter_Test = RowOf<typeof Moodle_QuizChapter_Test>

export const Moodle_Question_Test = table('Moodle_Question_Test', { ...questionColumns, Userid: user })
export type Moodle_Question_Test = RowOf<typeof Moodle_Question_Test>

export const Moodle_Answer_Test = table('Moodle_Answer_Test', { ...choiceColumns, Userid: user })
export type Moodle_Answer_Test = RowOf<typeof Moodle_Answer_Test>
