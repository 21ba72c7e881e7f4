import { findFile } from '@/platform/files/files'
import { store } from '@/platform/store'
import { enumeration, long, record } from '@/records/columns'
import { ActivityType, feedbackType } from '@/records/enumerations'
import { type Sql, sql } from '@/records/sql'
import { part, type RowOf } from '@/records/table'
import {
  CourseLists,
  ModuleAvailability,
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
import { CheckIfActivityIsRestricted } from '@/rules/availability'
import { activitiesOf } from '@/stored/activities'
import { isRuleOf } from '@/stored/availability'
import { isMine } from '@/stored/mine'
import { launchPathOf } from '@/stored/packageFolder'
import { hasChoices, quizKinds } from '@/stored/quizKinds'

/**
 * What of a course is on the phone. Something is there when everything that the server has for it is stored. A quiz or
 * form for which the server has nothing is known by its mark, which it gets once the server has been asked, and by its
 * size, which is 0 then: the mark alone would hide that the questions are gone.
 */

/** The lists of the course's chapters, quizzes and forms, which tell what there is. */
export const CheckIfAllChaptersDownloaded = (courseId: number) =>
  store.exists(sql`select 1 from ${CourseLists} where Moodle_Course_Id = ${courseId} and IsComplete and ${isMine()}`)

/** The condition that a chapter's name contains the text, letter by letter; an empty text takes every chapter. */
export const isNamed = (TextIndex: string) => sql`(${TextIndex} = '' or instr(Name, ${TextIndex}))`

/** What tells whether a chapter's package is there. Its row also holds the launch page, which can be large. */
const ChapterPackage = part(
  Moodle_Chapter,
  'Moodle_ScormId',
  'Name',
  'FileSize',
  'IsDownloading',
  'IsDownloaded',
  'Directory',
  'Launch',
)
type ChapterPackage = RowOf<typeof ChapterPackage>

const chaptersWhere = (condition: Sql) => store.all(ChapterPackage, sql`where ${condition} order by Name, Id`)

export const chaptersOf = (courseId: number, TextIndex = '') =>
  chaptersWhere(sql`Moodle_Course_Id = ${courseId} and ${isNamed(TextIndex)}`)

export const chapterOf = (scormId: number) => chaptersWhere(sql`Moodle_ScormId = ${scormId}`)[0]

/**
 * Courses of which something is marked as there, but not all: a part came alone, or the download is under way, was given up,
 * or found no room. Packages that have come with another course do not count.
 */
export function coursesWithParts(): number[] {
  return store.numbers(sql`
    with kept as materialized (
      select Moodle_Course_Id, IsDownloaded from ${TARVO_LocalUserCourse} where IsDownloaded or IsDownloading)
    select Moodle_Course_Id from ${Moodle_Chapter}
    where IsDownloaded and (
      Moodle_Course_Id in (select Moodle_Course_Id from kept where not IsDownloaded)
      or Moodle_Course_Id not in (select Moodle_Course_Id from kept) and Moodle_ScormId not in (
        select Moodle_ScormId from ${Moodle_Chapter} where Moodle_Course_Id in (select Moodle_Course_Id from kept)))
    union select Moodle_Course_Id from (
      select Moodle_Course_Id, IsDownloaded from ${Moodle_QuizChapter_Practice}
      union all select Moodle_Course_Id, IsDownloaded from ${Moodle_QuizChapter_Test} where ${isMine()}
      union all select Moodle_Course_Id, IsDownloaded from ${Moodle_FeedBack_Chapter})
    where IsDownloaded and Moodle_Course_Id not in (select Moodle_Course_Id from kept where IsDownloaded)`)
}

const Activity = record({ Kind: enumeration, Activity: long })

/**
 * Whether the trainee has any use of what has come of the course. A quiz or form that is closed to them is none, and may have
 * nothing but its mark. A package counts always, since it takes room.
 */
export const isPartlyThere = (courseId: number) =>
  store
    .all(Activity, sql`select Kind, Activity from ${activitiesOf(courseId)} where IsDownloaded`)
    .some(({ Kind, Activity }) => Kind === ActivityType.scorm || !CheckIfActivityIsRestricted(courseId, Activity, Kind))

export const CoursesPartlyThere = () => coursesWithParts().filter(isPartlyThere)

export async function isLaunchable(chapter: Pick<ChapterPackage, 'Directory' | 'Launch'>) {
  const page = await findFile(launchPathOf(chapter))
  return page !== undefined && page.size > 0
}

/** By the chapters' marks, which `CheckifComplete` sets to what is on the disk. */
export const areAllScormMarked = (courseId: number) =>
  !store.exists(sql`select 1 from ${Moodle_Chapter} where Moodle_Course_Id = ${courseId} and not IsDownloaded`)

export const CheckIfAllScormIsLoaded = async (courseId: number) =>
  areAllScormMarked(courseId) && (await Promise.all(chaptersOf(courseId).map(isLaunchable))).every(Boolean)

/** Something without any content may still have some to come. */
const isAwaited = sql`(not IsDownloaded or ChapterSize > 0)`

const isOfQuiz = sql`question.Moodle_QuizId = quiz.Moodle_QuizId`

const practicesWhere = (condition: Sql) =>
  store.numbers(
    sql`select distinct Moodle_QuizId from ${Moodle_QuizChapter_Practice} quiz where ${condition} order by Moodle_QuizId`,
  )
const practiceQuestions = sql`select 1 from ${Moodle_Question_Practice} question where ${isOfQuiz}`
const hasPracticeChoices = () => hasChoices(quizKinds.practice)

/** Questions come before their choices. */
const practicesMissing = (among: Sql) =>
  practicesWhere(sql`${among} and (${isAwaited} and not exists(${practiceQuestions})
    or not IsDownloaded and exists(${practiceQuestions} and not ${hasPracticeChoices()}))`)
export const missingPractices = (courseId: number) => practicesMissing(sql`Moodle_Course_Id = ${courseId}`)
export const isPracticeThere = (quizId: number) => !practicesMissing(sql`Moodle_QuizId = ${quizId}`).length

/** Practices that have come without questions, or without any choice. They hold up nothing, but that may have been a mistake. */
export const emptyPractices = (courseId: number) =>
  practicesWhere(sql`Moodle_Course_Id = ${courseId} and IsDownloaded
    and not exists(${practiceQuestions} and ${hasPracticeChoices()})`)

const testsWithoutQuestions = (among: Sql) => sql`
  select distinct Moodle_QuizId from ${Moodle_QuizChapter_Test} quiz
  where ${among} and ${isMine()}
    and not exists(select 1 from ${Moodle_Question_Test} question where ${isOfQuiz} and ${isMine()})`

/** The server may keep back the questions of a test that has a rule, until the trainee has learned enough. */
const isItsRule = isRuleOf(sql`quiz.Moodle_Course_Id`, ActivityType.quiz, sql`cast(quiz.Moodle_QuizId as text)`)
const hasRule = sql`exists(select 1 from ${ModuleAvailability} where ${isItsRule} and length(Availability) > 0)`

const testsMissing = (among: Sql) =>
  store.numbers(sql`${testsWithoutQuestions(among)} and ${isAwaited} and not (IsDownloaded and ${hasRule})
    order by Moodle_QuizId`)
export const missingTests = (courseId: number) => testsMissing(sql`Moodle_Course_Id = ${courseId}`)
export const isTestThere = (quizId: number) => !testsMissing(sql`Moodle_QuizId = ${quizId}`).length

/** Also those that the server keeps back. */
export const emptyTests = (courseId: number) =>
  store.numbers(sql`${testsWithoutQuestions(sql`Moodle_Course_Id = ${courseId}`)} order by Moodle_QuizId`)

/** Tests for whose questions the server was asked in vain. */
export const keptBackTests = (courseId: number) =>
  store.numbers(testsWithoutQuestions(sql`Moodle_Course_Id = ${courseId} and IsDownloaded`))

const formsWhere = (courseId: number, condition: Sql) =>
  store.numbers(sql`select distinct Moodle_FeedBack_Id from ${Moodle_FeedBack_Chapter} form
    where Moodle_Course_Id = ${courseId} and (${condition}) order by Moodle_FeedBack_Id`)
const formItems = sql`select 1 from ${Moodle_FeedBack_Question} item where item.Moodle_FeedBack_Id = form.Moodle_FeedBack_Id`
const lacksFormChoices = sql`exists(${formItems} and Type = ${feedbackType.multichoice}
  and Moodle_FeedbackItemId not in (select Moodle_FeedbackItemId from ${Moodle_FeedBack_Answer}))`

export const missingForms = (courseId: number) =>
  formsWhere(courseId, sql`${isAwaited} and not exists(${formItems}) or not IsDownloaded and ${lacksFormChoices}`)

/** Forms that have come without questions, or without the choices of one. */
export const emptyForms = (courseId: number) =>
  formsWhere(courseId, sql`IsDownloaded and (not exists(${formItems}) or ${lacksFormChoices})`)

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
