import { isMine } from '@/coreservices/mine'
import { findFile } from '@/platform/files/files'
import { pathOf } from '@/platform/files/paths'
import { store } from '@/platform/store'
import { boolean, long, record, text } from '@/records/columns'
import { feedbackType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import type { RowOf } from '@/records/table'
import {
  CourseLists,
  Moodle_Answer_Practice,
  Moodle_Chapter,
  Moodle_FeedBack_Answer,
  Moodle_FeedBack_Chapter,
  Moodle_FeedBack_Question,
  Moodle_Question_Practice,
  Moodle_Question_Test,
  Moodle_QuizChapter_Practice,
  Moodle_QuizChapter_Test,
  TARVO_LocalUserCourse,
} from '@/records/tables'

/**
 * What of a course is on the phone. Something is there when everything that the server has for it is stored. A quiz or
 * form for which the server has nothing is known by its mark alone, which it gets once the server has been asked.
 */

/** The lists of the course's chapters, quizzes and forms, which tell what there is. */
export const CheckIfAllChaptersDownloaded = (courseId: number) =>
  store.exists(sql`select 1 from ${CourseLists} where Moodle_Course_Id = ${courseId} and IsComplete and ${isMine()}`)

/** The condition that a chapter's name contains the text, letter by letter; an empty text takes every chapter. */
export const isNamed = (TextIndex: string) => sql`(${TextIndex} = '' or instr(Name, ${TextIndex}))`

/** What tells whether a chapter's package is there. Its row also holds the launch page, which can be large. */
const ChapterPackage = record({
  Moodle_ScormId: long,
  IsDownloading: boolean,
  IsDownloaded: boolean,
  Directory: text(),
  Launch: text(),
})
type ChapterPackage = RowOf<typeof ChapterPackage>

export const chaptersOf = (courseId: number, TextIndex = '') =>
  store.all(
    ChapterPackage,
    sql`select Moodle_ScormId, IsDownloading, IsDownloaded, Directory, Launch from ${Moodle_Chapter}
        where Moodle_Course_Id = ${courseId} and ${isNamed(TextIndex)} order by Name, Id`,
  )

/** Courses of which packages take room although their download was given up, or found no room itself. */
export function CoursesPartlyThere(): number[] {
  const whole = sql`select Moodle_Course_Id from ${TARVO_LocalUserCourse} where IsDownloaded or IsDownloading`
  return store.numbers(sql`
    select distinct Moodle_Course_Id from ${Moodle_Chapter}
    where IsDownloaded and Moodle_Course_Id not in (${whole}) and Moodle_ScormId not in (
      select Moodle_ScormId from ${Moodle_Chapter} where Moodle_Course_Id in (${whole}))`)
}

export async function isLaunchable({ Directory, Launch }: Pick<ChapterPackage, 'Directory' | 'Launch'>) {
  const page = await findFile(pathOf(`${Directory}Content/${Launch}`))
  return page !== undefined && page.size > 0
}

/** By the chapters' marks, which `CheckifComplete` sets to what is on the disk. */
export const areAllScormMarked = (courseId: number) =>
  !store.exists(sql`select 1 from ${Moodle_Chapter} where Moodle_Course_Id = ${courseId} and not IsDownloaded`)

export const CheckIfAllScormIsLoaded = async (courseId: number) =>
  areAllScormMarked(courseId) && (await Promise.all(chaptersOf(courseId).map(isLaunchable))).every(Boolean)

/** Questions come before their choices. */
export const missingPractices = (courseId: number) =>
  store.numbers(sql`
    select distinct Moodle_QuizId from ${Moodle_QuizChapter_Practice}
    where Moodle_Course_Id = ${courseId} and not IsDownloaded and (
      Moodle_QuizId not in (select Moodle_QuizId from ${Moodle_Question_Practice})
      or Moodle_QuizId in (select Moodle_QuizId from ${Moodle_Question_Practice}
                           where Moodle_QuestionId not in (select Moodle_QuestionId from ${Moodle_Answer_Practice})))
    order by Moodle_QuizId`)

export const missingTests = (courseId: number) =>
  store.numbers(sql`${testsWithoutQuestions(courseId)} and not IsDownloaded order by Moodle_QuizId`)

/** Also those that the server keeps back until the trainee has learned enough. */
export const emptyTests = (courseId: number) =>
  store.numbers(sql`${testsWithoutQuestions(courseId)} order by Moodle_QuizId`)

const testsWithoutQuestions = (courseId: number) => sql`
  select distinct Moodle_QuizId from ${Moodle_QuizChapter_Test}
  where Moodle_Course_Id = ${courseId} and ${isMine()}
    and Moodle_QuizId not in (select Moodle_QuizId from ${Moodle_Question_Test} where ${isMine()})`

export const missingForms = (courseId: number) =>
  store.numbers(sql`
    select distinct Moodle_FeedBack_Id from ${Moodle_FeedBack_Chapter}
    where Moodle_Course_Id = ${courseId} and not IsDownloaded and (
      Moodle_FeedBack_Id not in (select Moodle_FeedBack_Id from ${Moodle_FeedBack_Question})
      or Moodle_FeedBack_Id in (select Moodle_FeedBack_Id from ${Moodle_FeedBack_Question}
                                where Type = ${feedbackType.multichoice} and Moodle_FeedbackItemId not in (
                                  select Moodle_FeedbackItemId from ${Moodle_FeedBack_Answer})))
    order by Moodle_FeedBack_Id`)

export const CheckIfAllPracticeIsLoaded = (courseId: number) => missingPractices(courseId).length === 0
export const CheckIfAllTestLoaded = (courseId: number) => missingTests(courseId).length === 0
export const CheckIfAllFeedbackLoaded = (courseId: number) => missingForms(courseId).length === 0

/** Whether all of a course is there, its packages by their marks. */
export const isCourseMarked = (courseId: number) =>
  areAllScormMarked(courseId) &&
  CheckIfAllChaptersDownloaded(courseId) &&
  CheckIfAllPracticeIsLoaded(courseId) &&
  CheckIfAllTestLoaded(courseId) &&
  CheckIfAllFeedbackLoaded(courseId)

/** The files come first, since they take time: the course may be removed meanwhile. */
export const CheckIfAllCourseIsDownloaded = async (courseId: number) =>
  (await CheckIfAllScormIsLoaded(courseId)) && isCourseMarked(courseId)
