import { ifThereIsRoom } from '@/platform/errors'
import { store } from '@/platform/store'
import { enumeration, integer, record } from '@/records/columns'
import { ActivityType } from '@/records/enumerations'
import { type Sql, sql } from '@/records/sql'
import type { Table } from '@/records/table'
import {
  Moodle_Chapter,
  Moodle_FeedBack_Chapter,
  Moodle_QuizChapter_Practice,
  Moodle_QuizChapter_Test,
  TARVO_LocalUserCourse,
  TARVO_SystemInfo,
} from '@/records/tables'
import { NULL_DATE, now } from '@/records/time'
import { changeChapter, changeCourse, changeFeedback, changePractice, changeTest } from './changes'
import { isMine } from './mine'
import { ComputeValidity } from './validity'

/** Where a course, chapter, quiz or form is on its way to the phone. Failed and cancelled ones are not downloaded. */
const DOWNLOADING = { IsDownloading: true, IsDownloaded: false }
const DOWNLOADED = { IsDownloading: false, IsDownloaded: true }
const NOT_DOWNLOADED = { IsDownloading: false, IsDownloaded: false }

export const PracticeDownloading = (MoodleQuizId: number) => changePractice(MoodleQuizId, DOWNLOADING)
export const PracticeDownloaded = (MoodleQuizId: number) => changePractice(MoodleQuizId, DOWNLOADED)
export const PracticeDownloadFail = (MoodleQuizId: number) => changePractice(MoodleQuizId, NOT_DOWNLOADED)

export const TestDownloading = (MoodleQuizId: number) => changeTest(MoodleQuizId, DOWNLOADING)
export const TestDownloaded = (MoodleQuizId: number) => changeTest(MoodleQuizId, DOWNLOADED)
export const TestDownloadingFail = (MoodleQuizId: number) => changeTest(MoodleQuizId, NOT_DOWNLOADED)

export const FeedbackDownloading = (Moodle_FeedbackId: number) => changeFeedback(Moodle_FeedbackId, DOWNLOADING)
export const FeedbackDownloaded = (Moodle_FeedbackId: number) => changeFeedback(Moodle_FeedbackId, DOWNLOADED)
export const FeedbackDownloadingFail = (Moodle_FeedbackId: number) => changeFeedback(Moodle_FeedbackId, NOT_DOWNLOADED)

export const ChapterDownloading = (ScormId: number) => changeChapter(ScormId, DOWNLOADING)
export const ChapterDownloadedFail = (ScormId: number) => changeChapter(ScormId, NOT_DOWNLOADED)

/** On a full phone the mark can wait: the trainee is to see the chapter, not the error. */
export const ChapterViewed = (ScormId: number) => ifThereIsRoom(() => changeChapter(ScormId, { IsViewed: true }))

/** The day until which a chapter of the course is valid that has come today. */
function expiryIn(courseId: number): string {
  const course = store.first(
    record({ Validity: integer, ValidityRangeId: enumeration }),
    sql`select Validity, ValidityRangeId from ${TARVO_LocalUserCourse} where Moodle_Course_Id = ${courseId}
        order by CourseName`,
  )
  return course ? ComputeValidity(course.Validity, course.ValidityRangeId, now()).slice(0, NULL_DATE.length) : NULL_DATE
}

/** A chapter that stands in two courses is valid in each for as long as that says. Its package stays where none is given. */
export function ChapterDownloaded(ScormId: number, Launch = '', Directory = '') {
  const change = { ...DOWNLOADED, ...(Launch && { Launch }), ...(Directory && { Directory }) }
  const courses = sql`select distinct Moodle_Course_Id from ${Moodle_Chapter} where Moodle_ScormId = ${ScormId}`
  for (const id of store.numbers(courses)) {
    changeChapter(ScormId, { ...change, ExpiryDate: expiryIn(id) }, sql`Moodle_Course_Id = ${id}`)
  }
}

const isCourse = (state: Sql) => (MoodleCourseid: number) =>
  store.exists(sql`select 1 from ${TARVO_LocalUserCourse} where Moodle_Course_Id = ${MoodleCourseid} and ${state}`)

/** Courses that found no room on the phone. Where it takes no row, either, only this ends their download. */
const withoutRoom = new Set<number>()
export const noteLackOfRoom = (MoodleCourseid: number) => withoutRoom.add(MoodleCourseid)

const isMarkedDownloading = isCourse(sql`IsDownloading`)
export const isCourseDownloading = (MoodleCourseid: number) =>
  !withoutRoom.has(MoodleCourseid) && isMarkedDownloading(MoodleCourseid)
export const isCourseDownloaded = isCourse(sql`IsDownloaded`)

export function CourseDownloading(MoodleCourseid: number) {
  changeCourse(MoodleCourseid, DOWNLOADING)
  withoutRoom.delete(MoodleCourseid)
}
export const CourseDownloadingFail = (MoodleCourseid: number) => changeCourse(MoodleCourseid, NOT_DOWNLOADED)

type Mark = (id: number) => void

/** One kind of a course's parts: which there are, and how each is marked on its way. */
export interface PartKind {
  readonly idsOf: (MoodleCourseid: number) => Sql
  /** Without those that another course on the phone has, too. */
  readonly ownIdsOf: (MoodleCourseid: number) => Sql
  readonly downloading: Mark
  readonly downloaded: Mark
  readonly failed: Mark
}

function idsIn(table: Table, column: Sql, isShown = () => sql`true`) {
  const ids = (isOfCourse: Sql) => sql`select distinct ${column} from ${table} where ${isOfCourse} and ${isShown()}`
  const idsOf = (courseId: number) => ids(sql`Moodle_Course_Id = ${courseId}`)
  const elsewhere = (courseId: number) => ids(sql`Moodle_Course_Id is not ${courseId}`)
  return {
    idsOf,
    ownIdsOf: (courseId: number) => sql`${idsOf(courseId)} and ${column} not in (${elsewhere(courseId)})`,
  }
}

export const forms: PartKind = {
  ...idsIn(Moodle_FeedBack_Chapter, sql`Moodle_FeedBack_Id`),
  downloading: FeedbackDownloading,
  downloaded: FeedbackDownloaded,
  failed: FeedbackDownloadingFail,
}
export const practices: PartKind = {
  ...idsIn(Moodle_QuizChapter_Practice, sql`Moodle_QuizId`),
  downloading: PracticeDownloading,
  downloaded: PracticeDownloaded,
  failed: PracticeDownloadFail,
}
export const tests: PartKind = {
  ...idsIn(Moodle_QuizChapter_Test, sql`Moodle_QuizId`, isMine),
  downloading: TestDownloading,
  downloaded: TestDownloaded,
  failed: TestDownloadingFail,
}
export const chapters: PartKind = {
  ...idsIn(Moodle_Chapter, sql`Moodle_ScormId`),
  downloading: ChapterDownloading,
  downloaded: (id) => ChapterDownloaded(id),
  failed: ChapterDownloadedFail,
}
const PARTS = [forms, practices, tests, chapters]

export function CourseDownloaded(MoodleCourseid: number) {
  store.atomically(() => {
    changeCourse(MoodleCourseid, DOWNLOADED)
    for (const { idsOf, downloaded } of PARTS) store.numbers(idsOf(MoodleCourseid)).forEach(downloaded)
  })
}

function failMissingParts(courseId: number) {
  for (const { idsOf, failed } of PARTS) store.numbers(sql`${idsOf(courseId)} and not IsDownloaded`).forEach(failed)
}

/** What has arrived stays; the rest is not downloaded any more. */
export function CourseCancelDownloaded(MoodleCourseid: number) {
  store.atomically(() => {
    changeCourse(MoodleCourseid, NOT_DOWNLOADED)
    failMissingParts(MoodleCourseid)
  })
}

/** Courses that are not downloading, but have parts that are marked so: they come alone, or have been left so. */
export const coursesWithPartsAlone = () =>
  store.numbers(sql`
    select Moodle_Course_Id from (
      select Moodle_Course_Id, IsDownloading from ${Moodle_Chapter}
      union all select Moodle_Course_Id, IsDownloading from ${Moodle_QuizChapter_Practice}
      union all select Moodle_Course_Id, IsDownloading from ${Moodle_QuizChapter_Test} where ${isMine()}
      union all select Moodle_Course_Id, IsDownloading from ${Moodle_FeedBack_Chapter})
    where IsDownloading
    except select Moodle_Course_Id from ${TARVO_LocalUserCourse} where IsDownloading`)

/** The parts of a course that are marked as downloading, without those that come with one of these other courses. */
export function markedWithout(others: readonly number[], { idsOf }: PartKind, courseId: number): number[] {
  const theirs = others.flatMap((id) => store.numbers(idsOf(id)))
  return store.numbers(sql`${idsOf(courseId)} and IsDownloading`).filter((id) => !theirs.includes(id))
}

export const downloadingCourses = () =>
  store.numbers(sql`select Moodle_Course_Id from ${TARVO_LocalUserCourse} where IsDownloading`)

/** Parts can be left marked as downloading, by a login in the middle of one for instance. */
export function FailStrayParts(isUnderWay: (courseId: number) => boolean) {
  const alone = coursesWithPartsAlone()
  const atWork = [...downloadingCourses(), ...alone.filter(isUnderWay)]
  store.atomically(() => {
    for (const courseId of alone.filter((id) => !atWork.includes(id))) {
      for (const kind of PARTS) markedWithout(atWork, kind, courseId).forEach(kind.failed)
    }
  })
}

/** A package that was being fetched when the app was closed is not on the phone, so that it is fetched again. */
export function FailInterruptedChapters() {
  const interrupted = store.numbers(
    sql`select Moodle_ScormId from ${Moodle_Chapter} where IsDownloading and Moodle_ScormId in (
      select Down_Moodle_Activity from ${TARVO_SystemInfo} where Down_Moodle_ActivityType = ${ActivityType.scorm})`,
  )
  interrupted.forEach(ChapterDownloadedFail)
}
