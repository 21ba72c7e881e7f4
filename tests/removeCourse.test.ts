/*
 * Checks what leaves the phone with a course and what has to stay. Every case starts from two
 * courses, 501 and 502, that share one package, and from two users, 7 and 8, who have their own
 * copies of a test. The cases add attempts or further content, remove course 501, and then query
 * the tables and list the files. What another course, another user or unsent work still needs must
 * survive. The last cases deal with packages and download marks that are left without an owner.
 */
import { beforeEach, expect, it } from 'vitest'
import { CheckIfAllChaptersDownloaded } from '@/download/presence'
import { RemoveCourse, RemoveLearn } from '@/download/removeCourse'
import {
  TARVO_LocalAnswer_createorUpdate,
  TARVO_LocalAttempt_createorUpdate,
  TARVO_LocalUserTopscore_createorUpdate,
} from '@/localdb/attempts'
import { CourseLists_createorUpdate, TARVO_LocalUserCourse_createorUpdateALL } from '@/localdb/courses'
import {
  TARVO_FeedbackQuestions_createorUpdateALL,
  TARVO_LocalChapter_FeedBack_reateorUpdateALL,
} from '@/localdb/feedback'
import { TARVO_CreateOrUpdateMoodle_ScormProgress, TARVO_LocalChapter_createorUpdateALL } from '@/localdb/learning'
import {
  TARVO_LocalChapter_Practice_createorUpdateALL,
  TARVO_Question_Feedback_createorUpdateALL,
} from '@/localdb/practice'
import { TARVO_LocalChapter_Test_createorUpdateALL, TARVO_TestQuestions_createorUpdateALL } from '@/localdb/tests'
import { createFile } from '@/platform/files/files'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import type { Table } from '@/records/table'
import {
  Moodle_Answer_Test,
  Moodle_Chapter,
  Moodle_FeedBack_Question,
  Moodle_Question_Practice,
  Moodle_Question_Test,
  Moodle_QuizChapter_Test,
  TARVO_LocalUserCourse,
  TARVO_Question_Feedback,
  TARVO_TopScores,
  UserAnswer,
  UserAttempt,
  UserScormProgress,
} from '@/records/tables'
import { learnedChapters } from '@/rules/completion'
import { changeChapter } from '@/stored/changes'
import { FailStrayParts } from '@/stored/downloadState'
import { DeleteLargestPackage, DeleteStrayPackages } from '@/stored/packageFolder'
import { quizKinds } from '@/stored/quizKinds'
import { changeSystemInfo, systemInfo } from '@/stored/systemInfo'
import { files, usePhone } from './support/phone'

usePhone()

const MINE = { Userid: 7, Moodle_CourseId: 501, ActivityTypeId: ActivityType.quiz, ActivityId: 51 }
/**
 * Directory holds the full path, while createFile and files.paths use the part from internal on.
 * Both have to name the same folder for a package to be found.
 */
const folder = (name: string) => `/TARVO/files/internal/TARVO/SCORM/${name}/`

beforeEach(async () => {
  session.become({ id: 7, roles: [] })
  TARVO_LocalUserCourse_createorUpdateALL([
    { Moodle_Course_Id: 501, CourseName: 'Ramp', IsDownloading: true },
    { Moodle_Course_Id: 502, CourseName: 'Cargo', IsDownloading: true },
  ])
  // Course 501 is the one being downloaded, so its removal must hand this place on to 502.
  changeSystemInfo({ Down_Moodle_Course: 501 })
  // Chapter 1 has a package to itself, 2 and 4 share one across the courses, and 3 has none.
  TARVO_LocalChapter_createorUpdateALL([
    { Moodle_Course_Id: 501, Moodle_ScormId: 1, Directory: folder('own') },
    { Moodle_Course_Id: 501, Moodle_ScormId: 2, Directory: folder('shared') },
    { Moodle_Course_Id: 501, Moodle_ScormId: 3, Directory: '' },
    { Moodle_Course_Id: 502, Moodle_ScormId: 4, Directory: folder('shared') },
  ])
  // Each file is closed at once, because an open one counts as in use and keeps its package from
  // being deleted.
  for (const name of ['own', 'shared']) (await createFile(`internal/TARVO/SCORM/${name}/Content/index.html`)).close()
  for (const Userid of [7, 8]) {
    TARVO_LocalChapter_Test_createorUpdateALL([{ Userid, Moodle_Course_Id: 501, Moodle_QuizId: 51 }])
    TARVO_TestQuestions_createorUpdateALL([{ Userid, Moodle_QuizId: 51, Moodle_QuestionId: 511 }])
    TARVO_LocalUserTopscore_createorUpdate({ UserId: Userid, Moodle_QuizId: 51, Top1Score: 9 })
  }
})

/**
 * ActivityItemId is split off since it belongs to the answer alone; every other change goes to
 * both the attempt and its answer.
 */
const attempt = ({ ActivityItemId, ...change }: Partial<UserAttempt & UserAnswer>) => {
  const UserAttemptId = TARVO_LocalAttempt_createorUpdate({ ...MINE, ...change })
  TARVO_LocalAnswer_createorUpdate({ ...MINE, ...change, ActivityItemId, UserAttemptId, IsCorrectAnswer: true })
  return UserAttemptId
}

it('takes the course and its packages off the phone, and goes on with the next download', async () => {
  await RemoveCourse(501)
  expect(files.paths().filter((path) => path.includes('own'))).toEqual([])
  // Chapter 4 of course 502 still names this package.
  expect(files.paths().filter((path) => path.includes('shared'))).toHaveLength(1)
  // The row of the course itself stays, with its name, so that it can be offered again; only its
  // marks are cleared.
  expect(store.first(TARVO_LocalUserCourse, sql`where Moodle_Course_Id = 501`)).toMatchObject({
    CourseName: 'Ramp',
    IsDownloading: false,
    IsDownloaded: false,
  })
  expect(systemInfo().Down_Moodle_Course).toBe(502)
})

it('names the last package that went with the chapters, which a download asks for again', async () => {
  CourseLists_createorUpdate({ Userid: 7, Moodle_Course_Id: 502, IsComplete: true })
  // The name comes back although a chapter of course 501 uses the same package.
  expect(await RemoveLearn('none', 502)).toBe('shared')
  expect(CheckIfAllChaptersDownloaded(502)).toBe(false)
  // With no chapters left to remove, the first argument is returned unchanged.
  expect(await RemoveLearn('none', 502)).toBe('none')
})

it('leaves nothing to be fetched again when the app is closed in the middle', async () => {
  // Without await, the next line sees just what RemoveCourse did before it first had to wait. The
  // mark has to be cleared in that part, or a closed app would resume the download at its next
  // start.
  const removal = RemoveCourse(501)
  expect(store.first(TARVO_LocalUserCourse)).toMatchObject({ CourseName: 'Ramp', IsDownloading: false })
  // Waiting here keeps the rest of the removal from running into the next case.
  await removal
})

it('waits for no package that is in use, which goes with the next start', async () => {
  // The file stays open on purpose. The removal has to finish all the same, and take the chapters
  // out of the table.
  const file = await createFile('internal/TARVO/SCORM/own/archive.zip')
  await RemoveCourse(501)
  expect(store.all(Moodle_Chapter, sql`where Moodle_Course_Id = 501`)).toEqual([])
  file.close()
  // No chapter names the folder any more, so once the file is closed it counts as stray.
  await DeleteStrayPackages()
  expect(files.paths().filter((path) => path.includes('own'))).toEqual([])
})

it('keeps what the server has not accepted, and what others did', async () => {
  const accepted = attempt({ IsSynced: true })
  const unsent = attempt({ IsSynced: false })
  const others = attempt({ Userid: 8, IsSynced: true })
  await RemoveCourse(501)
  // Both attempts are of the same quiz and user, so this makes sure that the second did not
  // overwrite the first.
  expect(accepted).not.toBe(unsent)
  const left = store.numbers(sql`select Id from ${UserAttempt} order by Id`)
  expect(left).toEqual([unsent, others])
  // Each answer goes or stays with its attempt; none may be left pointing to a deleted one.
  expect(store.numbers(sql`select UserAttemptId from ${UserAnswer} order by Id`)).toEqual(left)
  for (const table of [Moodle_QuizChapter_Test, Moodle_Question_Test]) {
    expect(store.numbers(sql`select Userid from ${table}`)).toEqual([8])
  }
  // User 7 keeps the best score of quiz 51 because an attempt at it is still unsent. In the next
  // case, where none is, the score goes.
  expect(store.numbers(sql`select UserId from ${TARVO_TopScores} order by UserId`)).toEqual([7, 8])
})

// An unsent form with the number 51 must not be taken for unsent work on quiz 51, so the kind of
// activity has to be compared as well as the number.
it('drops best scores that come back with the next refresh', async () => {
  attempt({ IsSynced: true })
  // A form of the same number.
  attempt({ ActivityTypeId: ActivityType.feedback })
  await RemoveCourse(501)
  expect(store.numbers(sql`select UserId from ${TARVO_TopScores}`)).toEqual([8])
})

it('leaves the choices and explanations of questions that another course has, too', async () => {
  const quizzes = [
    { Userid: 7, Moodle_Course_Id: 501, Moodle_QuizId: 61 },
    { Userid: 7, Moodle_Course_Id: 502, Moodle_QuizId: 62 },
  ]
  TARVO_LocalChapter_Practice_createorUpdateALL(quizzes)
  TARVO_LocalChapter_Test_createorUpdateALL(quizzes)
  // Question 601 is only in quiz 61 of course 501. Question 602 is also in quiz 62 of course 502,
  // so its choices and explanation are still needed.
  const [OWN, SHARED] = [601, 602]
  const places = [
    { Moodle_QuizId: 61, Moodle_QuestionId: OWN },
    { Moodle_QuizId: 61, Moodle_QuestionId: SHARED },
    { Moodle_QuizId: 62, Moodle_QuestionId: SHARED },
  ]
  // Both kinds of quiz get the same rows, and the defaults of the test tables serve for practice
  // too.
  for (const { putQuestions, putChoices } of Object.values(quizKinds)) {
    putQuestions(places.map((place) => ({ ...Moodle_Question_Test.initial, Userid: 7, ...place })))
    putChoices([OWN, SHARED].map((id) => ({ ...Moodle_Answer_Test.initial, Userid: 7, Moodle_QuestionId: id })))
  }
  TARVO_Question_Feedback_createorUpdateALL([OWN, SHARED].map((id) => ({ Moodle_Question_Practice_Id: id })))
  await RemoveCourse(501)
  for (const { choices } of Object.values(quizKinds)) {
    // Without distinct, this also proves that exactly one choice is left.
    expect(store.numbers(sql`select Moodle_QuestionId from ${choices}`)).toEqual([SHARED])
  }
  expect(store.numbers(sql`select Moodle_Question_Practice_Id from ${TARVO_Question_Feedback}`)).toEqual([SHARED])
})

it('leaves the quizzes, forms and learned chapters that another course has, too, with what was reached there', async () => {
  // The same two numbers serve as chapter, quiz, form and question. 61 belongs to course 501
  // alone, 62 to both courses.
  const [OWN, SHARED] = [61, 62]
  const places = [
    { Userid: 7, Moodle_Course_Id: 501, id: OWN },
    { Userid: 7, Moodle_Course_Id: 501, id: SHARED },
    { Userid: 7, Moodle_Course_Id: 502, id: SHARED },
  ]
  // Each table has its own name for the number, so id is taken out of the place and put back under
  // that name.
  TARVO_LocalChapter_createorUpdateALL(places.map(({ id, ...place }) => ({ ...place, Moodle_ScormId: id })))
  const quizzes = places.map(({ id, ...place }) => ({ ...place, Moodle_QuizId: id }))
  TARVO_LocalChapter_Practice_createorUpdateALL(quizzes)
  TARVO_LocalChapter_Test_createorUpdateALL(quizzes)
  TARVO_LocalChapter_FeedBack_reateorUpdateALL(places.map(({ id, ...place }) => ({ ...place, Moodle_FeedBack_Id: id })))
  for (const id of [OWN, SHARED]) {
    for (const { putQuestions } of Object.values(quizKinds)) {
      putQuestions([{ ...Moodle_Question_Test.initial, Userid: 7, Moodle_QuizId: id, Moodle_QuestionId: id }])
    }
    TARVO_FeedbackQuestions_createorUpdateALL([{ Moodle_FeedBack_Id: id, Moodle_FeedbackItemId: id }])
    // The nine bytes stand for saved progress. The query below asks for rows that still have
    // bytes, so an emptied row would count as removed.
    TARVO_CreateOrUpdateMoodle_ScormProgress({ Userid: 7, Moodle_ScormId: id, HtmlBinary: new Uint8Array(9) })
    TARVO_LocalUserTopscore_createorUpdate({ UserId: 7, Moodle_QuizId: id, Top1Score: 3 })
    attempt({ ActivityId: id, IsSynced: true })
    // A learned chapter is recorded by its number in the answer's ActivityItemId, with 0 as the
    // ActivityId of the attempt.
    attempt({ ActivityTypeId: ActivityType.scorm, ActivityId: 0, ActivityItemId: id, IsSynced: true })
  }
  await RemoveCourse(501)
  const left = (column: string, table: Table, condition = sql`true`) =>
    store.numbers(sql`select distinct ${{ text: column, values: [] }} from ${table} where ${condition}`)
  expect(left('Moodle_QuizId', Moodle_Question_Practice)).toEqual([SHARED])
  // User 8 still has questions of quiz 51 from the setup, so the query is narrowed to user 7, as
  // is the one for best scores.
  expect(left('Moodle_QuizId', Moodle_Question_Test, sql`Userid = 7`)).toEqual([SHARED])
  expect(left('Moodle_QuizId', TARVO_TopScores, sql`UserId = 7`)).toEqual([SHARED])
  expect(left('Moodle_FeedBack_Id', Moodle_FeedBack_Question)).toEqual([SHARED])
  expect(left('Moodle_ScormId', UserScormProgress, sql`length(HtmlBinary) > 0`)).toEqual([SHARED])
  expect(left('ActivityId', UserAttempt, sql`ActivityTypeId = ${ActivityType.quiz}`)).toEqual([SHARED])
  expect(store.numbers(learnedChapters())).toEqual([SHARED])
})

it('a start deletes the packages that no chapter names', async () => {
  ;(await createFile('internal/TARVO/SCORM/stray/Content/index.html')).close()
  await DeleteStrayPackages()
  expect(files.paths()).toEqual(['own', 'shared'].map((name) => `internal/TARVO/SCORM/${name}/Content/index.html`))
})

it('a full phone can give up its packages one by one, the largest first', async () => {
  // The size stands with the chapter, not with the file: the shared package has 2 through chapter
  // 4, and the own one has 1. The shared one therefore goes first, although two courses use it.
  changeChapter(4, { FileSize: 2 })
  changeChapter(1, { FileSize: 1 })
  expect(await DeleteLargestPackage()).toBe(true)
  expect(files.paths()).toEqual(['internal/TARVO/SCORM/own/Content/index.html'])
  expect(await DeleteLargestPackage()).toBe(true)
  expect(files.paths()).toEqual([])
  // False tells the caller that there is nothing left to give up, so a loop that frees space can
  // end.
  expect(await DeleteLargestPackage()).toBe(false)
})

it('a chapter stays marked as downloading only while a course that has it is on its way, or a unit of work', () => {
  const chapters = [
    [501, 5],
    [503, 5],
    [503, 6],
    [503, 7],
    [504, 7],
  ]
  TARVO_LocalChapter_createorUpdateALL(
    chapters.map(([Moodle_Course_Id, Moodle_ScormId]) => ({ Moodle_Course_Id, Moodle_ScormId, IsDownloading: true })),
  )
  // The setup marks 501 as downloading, which keeps chapter 5, and the callback names 504, which
  // keeps chapter 7. Chapter 6 is only in 503, for which neither holds, so its mark is cleared.
  FailStrayParts((courseId) => courseId === 504)
  const marked = sql`select distinct Moodle_ScormId from ${Moodle_Chapter} where IsDownloading order by 1`
  expect(store.numbers(marked)).toEqual([5, 7])
})
