import { afterEach, beforeEach, expect, it } from 'vitest'
import { TARVO_LocalUserCourse_createorUpdateALL } from '@/localdb/courses'
import { TARVO_LocalChapter_createorUpdateALL } from '@/localdb/learning'
import { TARVO_SystemInfo_createorUpdate } from '@/localdb/people'
import { TARVO_LocalChapter_Test_createorUpdateALL } from '@/localdb/tests'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { ActivityType, ValidityRange } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { Moodle_Chapter, Moodle_QuizChapter_Test } from '@/records/tables'
import { addDays, NULL_DATE, now } from '@/records/time'
import { ChapterDownloaded, CourseCancelDownloaded, FailInterruptedChapters } from '@/stored/downloadState'
import { CheckIFExpiredSession } from '@/stored/validity'
import { openDatabase } from './support/database'

beforeEach(() => {
  openDatabase()
})
afterEach(store.close)

it('a start marks the packages whose download was cut off, for every user, and leaves finished ones', () => {
  TARVO_LocalChapter_createorUpdateALL([
    { Moodle_ScormId: 41, IsDownloading: true },
    { Moodle_ScormId: 42, IsDownloaded: true },
    { Moodle_ScormId: 43, IsDownloading: true },
    { Moodle_ScormId: 44, IsDownloading: true },
  ])
  const marker = (UserId: number, Down_Moodle_Activity: number, Down_Moodle_ActivityType: number) =>
    TARVO_SystemInfo_createorUpdate({ UserId, Down_Moodle_Activity, Down_Moodle_ActivityType })
  marker(7, 41, ActivityType.scorm)
  marker(8, 42, ActivityType.scorm)
  marker(9, 43, ActivityType.quiz)
  marker(10, 44, ActivityType.scorm)
  FailInterruptedChapters()
  const states = store.all(Moodle_Chapter, sql`order by Moodle_ScormId`)
  expect(states.map((row) => [row.IsDownloading, row.IsDownloaded])).toEqual([
    [false, false],
    [false, true],
    [true, false],
    [false, false],
  ])
})

it('a chapter is valid from its download on for as long as its course says', () => {
  TARVO_LocalUserCourse_createorUpdateALL([
    { Moodle_Course_Id: 501, Validity: 3, ValidityRangeId: ValidityRange.weeks },
    { Moodle_Course_Id: 502, Validity: 3 },
  ])
  TARVO_LocalChapter_createorUpdateALL([
    { Moodle_ScormId: 41, Moodle_Course_Id: 501 },
    { Moodle_ScormId: 42, Moodle_Course_Id: 502 },
    { Moodle_ScormId: 42, Moodle_Course_Id: 501, Launch: 'index.html' },
  ])
  const today = now()
  ChapterDownloaded(41, 'story.html', 'folder/')
  ChapterDownloaded(42)
  const chapters = store.all(Moodle_Chapter, sql`order by Id`)
  const inThreeWeeks = addDays(today, 21).slice(0, 10)
  expect(chapters.map((row) => [row.ExpiryDate, row.Launch, row.Directory])).toEqual([
    [inThreeWeeks, 'story.html', 'folder/'],
    [NULL_DATE, '', ''],
    [inThreeWeeks, 'index.html', ''],
  ])
})

it('a cancelled download leaves what has come, other courses, and the tests of other trainees', () => {
  session.become({ id: 7, roles: [] })
  TARVO_LocalChapter_createorUpdateALL([
    { Moodle_ScormId: 41, Moodle_Course_Id: 501, IsDownloaded: true },
    { Moodle_ScormId: 42, Moodle_Course_Id: 501, IsDownloading: true },
    { Moodle_ScormId: 43, Moodle_Course_Id: 502, IsDownloading: true },
  ])
  TARVO_LocalChapter_Test_createorUpdateALL(
    [7, 8].map((Userid) => ({ Userid, Moodle_QuizId: 51, Moodle_Course_Id: 501, IsDownloading: true })),
  )
  CourseCancelDownloaded(501)
  expect(store.numbers(sql`select Moodle_ScormId from ${Moodle_Chapter} where IsDownloaded`)).toEqual([41])
  expect(store.numbers(sql`select Moodle_ScormId from ${Moodle_Chapter} where IsDownloading`)).toEqual([43])
  expect(store.numbers(sql`select Userid from ${Moodle_QuizChapter_Test} where IsDownloading`)).toEqual([8])
})

it.each([
  [[], 0],
  [[-1], 0],
  [[-1, 1], 1],
])('of courses that expire in %j days there is one that is still valid: %i', (days, expected) => {
  TARVO_LocalUserCourse_createorUpdateALL(days.map((count) => ({ NextExpiryDate: addDays(now(), count) })))
  expect(CheckIFExpiredSession()).toBe(expected)
})
