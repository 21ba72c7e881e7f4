import { boolean, bytes, dateTime, integer, long, text } from '../columns'

/** Practice and test questions have the same columns; a test question also has its user. */
export const questionColumns = {
  Name: text(500),
  Category: text(50),
  Moodle_QuizId: long,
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

export const choiceColumns = {
  Answer: text(900),
  Moodle_QuestionId: long,
  Moodle_AnswerId: long,
  FeedBack: text(1000),
  Fraction: integer,
  IsModified: boolean,
  Order: integer,
}
