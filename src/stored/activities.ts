/*
 * Lists a course's practices, tests, chapters and feedback forms in one SQL query and sums them up
 * by kind. activitiesOf brings the four tables to the same seven columns, partOf filters that list
 * by Title and aggregates it into one CoursePart, and isWithout looks at its count. Tests alone
 * are narrowed by isMine, and chapters alone are taken without isOffered.
 */
import { store } from '@/platform/store'
import { boolean, long, record } from '@/records/columns'
import { ActivityType } from '@/records/enumerations'
import { type Sql, sql } from '@/records/sql'
import type { RowOf } from '@/records/table'
import {
  Moodle_Chapter,
  Moodle_FeedBack_Chapter,
  Moodle_QuizChapter_Practice,
  Moodle_QuizChapter_Test,
  TARVO_LocalUserCourse,
} from '@/records/tables'
import { isOffered } from './attemptUnderWay'
import { isMine } from './mine'

/** Some courses are nothing but a test: they have no chapters and practices. */
export const isSingleActivity = (courseId: number) =>
  store.exists(
    sql`select 1 from ${TARVO_LocalUserCourse} where Moodle_Course_Id = ${courseId} and Type = 'singleactivity'`,
  )

/** All parts of a course that come onto the phone, of every kind, to be selected from. */
export const activitiesOf = (courseId: number): Sql => sql`
  (select ${ActivityType.quiz} as Kind, 'Practice' as Title, Moodle_QuizId as Activity, Name, ChapterSize as Size,
          IsDownloading, IsDownloaded
     from ${Moodle_QuizChapter_Practice} where Moodle_Course_Id = ${courseId} and ${isOffered(sql`Moodle_QuizId`)}
   union all select ${ActivityType.quiz}, 'Test', Moodle_QuizId, Name, ChapterSize, IsDownloading, IsDownloaded
     from ${Moodle_QuizChapter_Test}
     where Moodle_Course_Id = ${courseId} and ${isMine()} and ${isOffered(sql`Moodle_QuizId`)}
   union all select ${ActivityType.scorm}, 'Learn', Moodle_ScormId, Name, FileSize, IsDownloading, IsDownloaded
     from ${Moodle_Chapter} where Moodle_Course_Id = ${courseId}
   union all select ${ActivityType.feedback}, 'Feedback', Moodle_FeedBack_Id, Name, ChapterSize, IsDownloading, IsDownloaded
     from ${Moodle_FeedBack_Chapter}
     where Moodle_Course_Id = ${courseId} and ${isOffered(sql`Moodle_FeedBack_Id`, ActivityType.feedback)})`

/**
 * The fields stand in the order of the select in partOf, which gives its columns no names.
 */
const CoursePart = record({
  Count: long,
  Size: long,
  /** Of what is not on the phone yet. */
  MissingSize: long,
  IsDownloaded: boolean,
  IsPartlyDownloaded: boolean,
  IsDownloading: boolean,
})
type CoursePart = RowOf<typeof CoursePart>

/** The course's parts of one kind together. */
export function partOf(courseId: number, Title: string): CoursePart {
  // Over yes-or-no flags, min tells whether all are set and max whether one is. Sizes 10, 20 and
  // 30 with only the first downloaded give Count 3, Size 60, MissingSize 50, not downloaded but
  // partly so. Without parts the count is 0 and the other columns are null.
  const parts = sql`select count(*), sum(Size), sum(Size) filter (where not IsDownloaded), min(IsDownloaded), max(IsDownloaded), max(IsDownloading)
                    from ${activitiesOf(courseId)} where Title = ${Title}`
  return store.first(CoursePart, parts) ?? CoursePart.initial
}

/**
 * A Title that activitiesOf does not spell also counts 0.
 */
export const isWithout = (courseId: number, Title: string) => partOf(courseId, Title).Count === 0
