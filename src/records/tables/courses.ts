import { boolean, bytes, dateTime, entity, enumeration, integer, long, text, user } from '../columns'
import { attachedTable, type RowOf, table } from '../table'

export const TARVO_LocalUserCourse = table('TARVO_LocalUserCourse', {
  CourseName: text(150),
  TARVO_CourseId: entity,
  Moodle_Course_Id: long,
  Validity: integer,
  CourseImage: bytes,
  IsDownloading: boolean,
  IsDownloaded: boolean,
  ValidityRangeId: enumeration,
  Type: text(50),
  Size: long,
  NextExpiryDate: dateTime,
  Instructor: text(250),
  PassingScore: integer,
  MoodleGradeItemID: long,
})
export type TARVO_LocalUserCourse = RowOf<typeof TARVO_LocalUserCourse>

export const TARVO_LocalCourseStatus = attachedTable('TARVO_LocalCourseStatus', {
  TARVO_CourseId: entity,
  IsDoneProcedure: boolean,
  IsDoneOverview: boolean,
  FeedBackEnabled: boolean,
})
export type TARVO_LocalCourseStatus = RowOf<typeof TARVO_LocalCourseStatus>

/** Whose lists of a course's chapters, quizzes and forms are on the phone. Nothing else tells an empty list from none. */
export const CourseLists = table('CourseLists', {
  Userid: user,
  Moodle_Course_Id: long,
  IsComplete: boolean,
  /** The kinds of activity whose list comes empty although the phone has some, each with the time when that began. */
  EmptyOnce: text(100),
})
export type CourseLists = RowOf<typeof CourseLists>
