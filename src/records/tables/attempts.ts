import { boolean, dateTime, entity, enumeration, indexed, integer, long, moment, text, user } from '../columns'
import { type RowOf, table } from '../table'

export const UserAttempt = table('UserAttempt', {
  Userid: user,
  ActivityId: indexed(long),
  Moodle_CourseId: long,
  AttemptCount: integer,
  IsDone: boolean,
  IsStarted: boolean,
  IsCurrentattempt: boolean,
  IsSynced: boolean,
  ActivityTypeId: enumeration,
  DatetimeSubmitted: dateTime,
  IsPassed: boolean,
  OfflineRetestNo: integer,
  Score: integer,
  /** The quiz was a test of the trainee's when the attempt began. The test itself may leave the phone before the result. */
  IsTest: boolean,
  /** When answering began, by the service's clock. A time limit counts from here. */
  StartDate: moment,
  /** The end of a form or quiz has been sent, and may have arrived even if the server's answer was lost. */
  IsHandedIn: boolean,
  /** The server has answered an upload without accepting the result. It is tried again, without a word. */
  IsRefused: boolean,
  /** What the result was measured by on its day. */
  Questions: integer,
  PassMark: integer,
})
export type UserAttempt = RowOf<typeof UserAttempt>

export const UserAnswer = table('UserAnswer', {
  Userid: user,
  ActivityTypeId: enumeration,
  ActivityId: long,
  ActivityItemId: indexed(long),
  UserAttemptId: indexed(entity),
  Moodle_CourseId: long,
  Answer: text(900),
  AttemptNo: integer,
  Moodle_AnswerId: long,
  DatetimeAnswered: moment,
  IsCorrectAnswer: boolean,
  IsSynced: boolean,
  /** Given elsewhere, and taken over from the server. */
  IsTakenOver: boolean,
})
export type UserAnswer = RowOf<typeof UserAnswer>

export const TARVO_TopScores = table('TARVO_TopScores', {
  UserId: user,
  Moodle_QuizId: indexed(long),
  Top1Score: integer,
  Top2Score: integer,
  Top3Score: integer,
  AttemptsInWeb: long,
})
export type TARVO_TopScores = RowOf<typeof TARVO_TopScores>
