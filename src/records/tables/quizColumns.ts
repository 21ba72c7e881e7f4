import { boolean, bytes, dateTime, indexed, integer, long, text } from '../columns'

/** Practices and tests have the same columns, and so have their questions and choices. Those of tests also have a user. */
export const quizColumns = {
  Name: text(),
  Moodle_Course_Id: indexed(long),
  Moodle_QuizId: indexed(long),
  IsDone: boolean,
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
  MoodleCMID: indexed(text()),
  MoodleGradeItemID: indexed(long),
  /** The server's list no longer names it, but somebody was in the middle of it when that came. */
  IsUnlisted: boolean,
}

export const questionColumns = {
  Name: text(500),
  Category: text(50),
  Moodle_QuizId: indexed(long),
  Moodle_QuestionId: long,
  Order: integer,
  IsAnswered: boolean,
  IsAnsweredCorrectly: boolean,
  DatetimeAnswered: dateTime,
  Moodle_AnswerId: long,
  IsModified: boolean,
  Question_HTML: bytes,
  QuestionType: text(50),
}

/** Some services give part of a point for a choice, which is right then, too. */
const fraction: typeof integer = { ...integer, fromWire: (value) => integer.fromWire(Math.ceil(Number(value))) }

export const choiceColumns = {
  Answer: text(900),
  Moodle_QuestionId: indexed(long),
  Moodle_AnswerId: long,
  FeedBack: text(1000),
  Fraction: fraction,
  IsModified: boolean,
  Order: integer,
}
