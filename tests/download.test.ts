import { setTimeout as wait } from 'node:timers/promises'
import { beforeAll, beforeEach, describe, expect, it, type MockInstance, vi } from 'vitest'
import { DownloadCategory } from '@/download/chapters'
import { CancelCourseDownload, StartCourseDownload } from '@/download/courses'
import {
  ContinueParts,
  DownloadButtonDownloadHandlerFeedback,
  DownloadButtonDownloadHandlerLearn,
  DownloadButtonDownloadHandlerPractice,
  DownloadButtonDownloadHandlerTest,
} from '@/download/parts'
import { CheckIfAllCourseIsDownloaded, CoursesPartlyThere, coursesWithParts } from '@/download/presence'
import { RemoveCourse } from '@/download/removeCourse'
import { TriggerOfflineDataSync, UploadProgress } from '@/download/syncUnits'
import { CheckifComplete } from '@/download/verify'
import { startBackgroundWork } from '@/engine/backgroundWork'
import { TARVO_DeleteLocalTestQuestions } from '@/localdb/tests'
import { ReadCourse, RefreshCourse } from '@/overviews/course'
import { ReadCourseList, RefreshCourseList } from '@/overviews/courseList'
import { listen } from '@/platform/events'
import { deleteFolder } from '@/platform/files/files'
import { pathOf } from '@/platform/files/paths'
import { log } from '@/platform/log'
import { scheduler } from '@/platform/scheduler'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { StartAttempt } from '@/progress/attempts'
import { ReadChapter } from '@/progress/chapters'
import { ActivityType, SyncUnit } from '@/records/enumerations'
import { sql } from '@/records/sql'
import {
  Moodle_Answer_Practice,
  Moodle_Chapter,
  Moodle_FeedBack_Answer,
  Moodle_FeedBack_Chapter,
  Moodle_FeedBack_Question,
  Moodle_Question_Practice,
  Moodle_Question_Test,
  Moodle_QuizChapter_Practice,
  Moodle_QuizChapter_Test,
  TARVO_Local_FAQ,
  TARVO_LocalUserCourse,
} from '@/records/tables'
import { CheckIfActivityIsRestricted } from '@/rules/availability'
import { learnedChapters } from '@/rules/completion'
import { bestScore } from '@/rules/quizzes'
import { DoLogout } from '@/service/account'
import { UpdateAvailability } from '@/service/availability'
import { Sync_TARVO_LocalUserCourse } from '@/service/enrolments'
import {
  Sync_TARVO_Answer_Feedback,
  Sync_TARVO_Answer_Practice,
  Sync_TARVO_Question_Feedback,
  Sync_TARVO_Question_Practice,
} from '@/service/questions'
import { server } from '@/service/server'
import { DoubtCourseLists } from '@/stored/courseLists'
import {
  Delete_LocalQuestion_FeedBack,
  Delete_LocalQuestion_Practice,
  Delete_LocalQuestion_Test,
} from '@/stored/purges'
import { changeSystemInfo, systemInfo } from '@/stored/systemInfo'
import type { Trouble } from '../server/controls'
import { files, fillDatabase, logIn, setOnline, usePhone } from './support/phone'

const phone = usePhone()

beforeAll(startBackgroundWork)
beforeEach(() => {
  vi.restoreAllMocks()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now: new Date() })
})

async function comeAs(trainee: 7 | 8) {
  await logIn(trainee)
  await Sync_TARVO_LocalUserCourse()
}

const course = (id: number) => store.first(TARVO_LocalUserCourse, sql`where Moodle_Course_Id = ${id}`)
const isDownloaded = (id: number) => course(id)?.IsDownloaded
const chapter = (id: number) => store.first(Moodle_Chapter, sql`where Moodle_ScormId = ${id}`)

async function until(isSo: () => unknown) {
  while (!isSo()) await wait(2)
}

async function download(id: number) {
  await StartCourseDownload(id)
  await until(() => isDownloaded(id))
}

async function finishWork() {
  await wait(2)
  while (navigator.onLine && scheduler.units().length) await wait(2)
}

/** Lets the phone's time pass, in which its work takes none. */
async function pass(seconds: number) {
  for (let second = 0; second < seconds; second++) {
    await finishWork()
    vi.advanceTimersByTime(1000)
  }
  await finishWork()
}

/** What was asked for of a course's content, in order. */
const asked = () =>
  phone.server.controls
    .calls()
    .filter(({ action }) => /Scorm|Question|Answer/.test(action))
    .map(({ action, inputs }) => `${action} ${Object.values(inputs)}`)

const packagesAsked = () => phone.server.controls.calls('GetScormContent').map(({ inputs }) => inputs.Moodle_ScormId)

/** Runs the step each time the phone asks for this package, before the server hears of it. */
function atPackage(scormId: number, step: () => unknown) {
  const ask = server.GetScormContent
  return vi.spyOn(server, 'GetScormContent').mockImplementation(async (inputs, ...others) => {
    if (inputs.Moodle_ScormId === scormId) await step()
    return ask(inputs, ...others)
  })
}

/** The server's next answer to the call is this one. */
const emptyOnce = (action: keyof typeof server, empty: object) =>
  (vi.spyOn(server, action) as unknown as MockInstance<() => Promise<object>>).mockResolvedValueOnce(empty)

/** Until then the server's courses lack their first chapter, and their rules are others. */
function addFirstChapter(isAdded: () => boolean) {
  const [askChapters, askRules] = [server.Sync_TAVR_Chapter_ALL, server.Sync_Availability]
  vi.spyOn(server, 'Sync_TAVR_Chapter_ALL').mockImplementation(async (inputs) => ({
    Moodle_ChapterList: (await askChapters(inputs)).Moodle_ChapterList.slice(isAdded() ? 0 : 1),
  }))
  vi.spyOn(server, 'Sync_Availability').mockImplementation(async (inputs) => {
    const { ModuleAvailabilityList } = await askRules(inputs)
    if (isAdded()) return { ModuleAvailabilityList }
    const Availability = new Uint8Array([1])
    return { ModuleAvailabilityList: ModuleAvailabilityList.map((rule) => ({ ...rule, Availability })) }
  })
}

/** All courses have the chapters of the course 501. */
function listSameChapters() {
  const ask = server.Sync_TAVR_Chapter_ALL
  vi.spyOn(server, 'Sync_TAVR_Chapter_ALL').mockImplementation(async (inputs) => {
    const chapters = (await ask({ MoodleCourseId: 501 })).Moodle_ChapterList
    return { Moodle_ChapterList: chapters.map((row) => ({ ...row, Moodle_Course_Id: inputs.MoodleCourseId })) }
  })
}

describe('a whole course', () => {
  it.each([501, 502, 503, 504, 505, 507, 508, 135])('%i comes once, and then there is quiet', async (id) => {
    await comeAs(7)
    await download(id)
    expect(await CheckIfAllCourseIsDownloaded(id)).toBe(true)
    const calls = asked()
    expect(new Set(calls).size).toBe(calls.length)
    expect(systemInfo().Down_Moodle_Course).toBe(0)

    await finishWork()
    const all = phone.server.controls.calls().length
    await CheckifComplete(id)
    expect(await CheckIfAllCourseIsDownloaded(id)).toBe(true)
    await pass(100)
    expect(phone.server.controls.calls()).toHaveLength(all)
  })

  it('that was empty when it came gets its content later', async () => {
    await comeAs(7)
    const empty = [
      vi.spyOn(server, 'Sync_TAVR_Chapter_ALL').mockResolvedValue({ Moodle_ChapterList: [] }),
      vi.spyOn(server, 'Sync_TAVR_Chapter_Practice_ALL').mockResolvedValue({ Moodle_Chapter_Practice: [] }),
      vi.spyOn(server, 'Sync_TAVR_Chapter_Test_ALL').mockResolvedValue({ Moodle_Chapter_Test: [] }),
      vi.spyOn(server, 'Sync_TAVR_Chapter_Feedback').mockResolvedValue({ Moodle_Chapter_Feedback: [] }),
    ]
    await StartCourseDownload(501)
    await until(() => isDownloaded(501))
    for (const list of empty) list.mockRestore()
    await RefreshCourse(501)
    expect(store.all(Moodle_Chapter)).toHaveLength(4)
  })

  it('gets quizzes and a form that the server adds later, and stays complete', async () => {
    await comeAs(7)
    const empty = [
      vi.spyOn(server, 'Sync_TAVR_Chapter_Practice_ALL').mockResolvedValue({ Moodle_Chapter_Practice: [] }),
      vi.spyOn(server, 'Sync_TAVR_Chapter_Test_ALL').mockResolvedValue({ Moodle_Chapter_Test: [] }),
      vi.spyOn(server, 'Sync_TAVR_Chapter_Feedback').mockResolvedValue({ Moodle_Chapter_Feedback: [] }),
    ]
    await download(501)
    for (const list of empty) list.mockRestore()
    await RefreshCourse(501)
    await finishWork()
    for (const table of [Moodle_Question_Practice, Moodle_Question_Test, Moodle_FeedBack_Question]) {
      expect(store.exists(sql`select 1 from ${table}`)).toBe(true)
    }
    expect(await CheckIfAllCourseIsDownloaded(501)).toBe(true)
  })

  it.each([
    ['the list of courses', RefreshCourseList],
    ['its page, with its first practice,', () => RefreshCourse(508)],
  ])('gets the new chapter for which a test waits by its new rule, when %s opens', async (_, open) => {
    await comeAs(7)
    let isAdded = false
    addFirstChapter(() => isAdded)
    const practices = vi
      .spyOn(server, 'Sync_TAVR_Chapter_Practice_ALL')
      .mockResolvedValue({ Moodle_Chapter_Practice: [] })
    await download(508)
    practices.mockRestore()
    isAdded = true
    const before = packagesAsked()
    await open()
    await until(() => packagesAsked().length > before.length)
    await until(() => isDownloaded(508))
    expect(packagesAsked()).toEqual([...before, 50801])
    for (const { Moodle_ScormId } of store.all(Moodle_Chapter)) await ReadChapter(508, Moodle_ScormId)
    const [test] = store.all(Moodle_QuizChapter_Test)
    expect(CheckIfActivityIsRestricted(508, test?.Moodle_QuizId ?? 0, ActivityType.quiz)).toBe(false)

    await finishWork()
    const listsAsked = () => phone.server.controls.calls('Sync_TAVR_Chapter_ALL').length
    const complete = listsAsked()
    await RefreshCourseList()
    await finishWork()
    expect(listsAsked()).toBe(complete)
  })

  it('gets the new chapter with the next opening, too, when the service adds it while the lists are coming', async () => {
    await comeAs(7)
    addFirstChapter(() => phone.server.controls.calls('Sync_TAVR_Chapter_Test_ALL').length > 0)
    await download(508)
    expect(packagesAsked()).not.toContain(50801)
    await RefreshCourseList()
    await finishWork()
    expect(packagesAsked()).toContain(50801)
  })

  it('gets the new chapter, too, when its rule comes with the list of courses while the lists are coming again', async () => {
    await comeAs(7)
    let isAdded = false
    addFirstChapter(() => isAdded)
    await download(508)
    const askTests = server.Sync_TAVR_Chapter_Test_ALL
    vi.spyOn(server, 'Sync_TAVR_Chapter_Test_ALL').mockImplementationOnce(async (inputs) => {
      isAdded = true
      await UpdateAvailability([])
      return askTests(inputs)
    })
    DoubtCourseLists(508)
    await RefreshCourse(508)
    expect(chapter(50801)).toBeDefined()
  })

  const lists = [
    ['Sync_TAVR_Chapter_ALL', { Moodle_ChapterList: [] }, Moodle_Chapter],
    ['Sync_TAVR_Chapter_Practice_ALL', { Moodle_Chapter_Practice: [] }, Moodle_QuizChapter_Practice],
    ['Sync_TAVR_Chapter_Test_ALL', { Moodle_Chapter_Test: [] }, Moodle_QuizChapter_Test],
    ['Sync_TAVR_Chapter_Feedback', { Moodle_Chapter_Feedback: [] }, Moodle_FeedBack_Chapter],
  ] as const

  it.each(lists)('loses nothing to one empty answer, but to a second: %s', async (action, empty, table) => {
    await comeAs(7)
    await download(501)
    const count = () => store.number(sql`select count(*) from ${table}`)
    const [complete, stored] = [count(), files.paths()]
    for (const times of [1, 2]) {
      for (let time = 0; time < times; time++) emptyOnce(action, empty)
      DoubtCourseLists(501)
      await RefreshCourseList()
      await pass(5)
      expect(count()).toBe(complete)
      await pass(60)
      expect(isDownloaded(501)).toBe(true)
      expect(count()).toBe(times === 1 ? complete : 0)
      expect(files.paths()).toEqual(stored)
    }
  })

  it.each(lists)('gets a list that came empty at first with the next opening: %s', async (action, empty, table) => {
    await comeAs(7)
    const isListed = (id: number) => store.exists(sql`select 1 from ${table} where Moodle_Course_Id = ${id}`)
    emptyOnce(action, empty)
    await RefreshCourse(502)
    expect(isListed(502)).toBe(false)
    await RefreshCourse(502)
    expect(isListed(502)).toBe(true)

    emptyOnce(action, empty)
    await download(501)
    expect(isListed(501)).toBe(false)
    await RefreshCourse(501)
    await finishWork()
    expect(isListed(501)).toBe(true)
    expect(await CheckIfAllCourseIsDownloaded(501)).toBe(true)
  })

  it.each([
    [
      'Sync_TAVR_Question_Practice_ALL',
      { Moodle_Questionlist: [], Moodle_Question_Feedback_List: [] },
      Moodle_Question_Practice,
    ],
    ['Sync_TAVR_Answer_Practice_ALL', { Moodle_AnswerList: [] }, Moodle_Answer_Practice],
    ['Sync_FeedBack_Question', { Moodle_FeedBack_Question: [] }, Moodle_FeedBack_Question],
    ['Sync_Feedback_Answer_ALL', { AnswerValueList: [] }, Moodle_FeedBack_Answer],
  ] as const)('gets questions and choices that came empty with the next opening: %s', async (action, empty, table) => {
    await comeAs(7)
    const count = () => store.number(sql`select count(*) from ${table}`)
    const answer = emptyOnce(action, empty).mockResolvedValue(empty)
    await download(501)
    expect(count()).toBe(0)
    answer.mockRestore()
    await RefreshCourse(501)
    await finishWork()
    expect(count()).toBeGreaterThan(0)
    expect(isDownloaded(501)).toBe(true)

    const calls = asked()
    await RefreshCourse(501)
    await finishWork()
    expect(asked()).toEqual(calls)
  })

  it('that has lost a package is not taken for whole, and gets that one again', async () => {
    await comeAs(7)
    await download(501)
    await finishWork()
    await deleteFolder(pathOf(chapter(50101)?.Directory ?? ''))
    await CheckifComplete(501)
    expect(ReadCourse(501).CourseIsDownloaded).toBe(false)
    const before = packagesAsked()
    await RefreshCourseList()
    await until(() => isDownloaded(501))
    expect(packagesAsked()).toEqual([...before, 50101])
    expect(ReadCourse(501).CourseIsDownloaded).toBe(true)
  })

  it.each([
    ['practice', 'Sync_TAVR_Question_Practice_ALL', () => Delete_LocalQuestion_Practice(50301)],
    ['test', 'Sync_TAVR_Question_Test_ALL', () => Delete_LocalQuestion_Test(50351)],
    ['form', 'Sync_FeedBack_Question', () => Delete_LocalQuestion_FeedBack(50301)],
  ] as const)('that has lost the questions of a %s gets them again, whatever the marks say', async (_, call, lose) => {
    await comeAs(7)
    await download(503)
    await finishWork()
    const calls = () => phone.server.controls.calls(call).length
    const before = calls()
    lose()
    await CheckifComplete(503)
    expect(ReadCourse(503).CourseIsDownloaded).toBe(false)
    await RefreshCourseList()
    await until(() => isDownloaded(503))
    expect(calls()).toBe(before + 1)
    expect(ReadCourse(503).CourseIsDownloaded).toBe(true)
  })

  it('is asked about once more, however often its page is opened while the server hangs', async () => {
    await comeAs(7)
    await download(501)
    await finishWork()
    const { controls } = phone.server
    const statusCalls = () => controls.calls('UpdateMobileStatus').length
    const before = statusCalls()
    controls.trouble('UpdateMobileStatus', { slowMs: 1000 })
    await RefreshCourse(501)
    await until(() => statusCalls() > before)
    for (let opening = 0; opening < 5; opening++) await RefreshCourse(501)
    vi.advanceTimersByTime(1000)
    await finishWork()
    expect(statusCalls()).toBe(before + 2)
  })

  it('is complete without the tests that the server keeps back, which come once they are open', async () => {
    await comeAs(7)
    await download(508)
    const questions = () => store.all(Moodle_Question_Test).length
    expect(questions()).toBe(0)

    phone.server.controls.trouble('Sync_TAVR_Question_Test_ALL', { fail: true })
    await RefreshCourse(508)
    await finishWork()
    expect(await CheckIfAllCourseIsDownloaded(508)).toBe(true)

    // A trainee who has begun it elsewhere needs its questions no less.
    for (const { Moodle_QuizId } of store.all(Moodle_QuizChapter_Test)) {
      const test = { ActivityTypeId: ActivityType.quiz, ActivityId: Moodle_QuizId, Moodle_CourseId: 508 }
      StartAttempt(test, { IsStarted: true })
    }
    for (const { Moodle_ScormId } of store.all(Moodle_Chapter)) {
      await server.SyncProgress({
        Moodle_Course_Id: 508,
        Moodle_Activity_Id: Moodle_ScormId,
        Status: 1,
        IsQuiz: false,
      })
    }
    TriggerOfflineDataSync({ SyncUnitId: SyncUnit.questions_Test_ALL, MoodleCourseId: 508 })
    await until(questions)
  })

  it('leaves a test the questions that it has, since the trainee may be taking it', async () => {
    await comeAs(7)
    await download(503)
    const before = asked()
    await RefreshCourse(503)
    await finishWork()
    expect(asked()).toEqual(before)
  })

  it('gets the questions of a test that was opened by learning offline, once that has gone up', async () => {
    await comeAs(7)
    await download(508)
    setOnline(false)
    for (const { Moodle_ScormId } of store.all(Moodle_Chapter)) await ReadChapter(508, Moodle_ScormId)
    setOnline(true)
    UploadProgress()
    await until(() => store.all(Moodle_Question_Test).length)
  })
})

describe('a part of a course', () => {
  const stateOf = (title: string) => ReadCourse(501).entries.find(({ Title }) => Title === title)
  const questions = [
    ['Practice', DownloadButtonDownloadHandlerPractice, 'Sync_TAVR_Question_Practice_ALL'],
    ['Test', DownloadButtonDownloadHandlerTest, 'Sync_TAVR_Question_Test_ALL'],
    ['Feedback', DownloadButtonDownloadHandlerFeedback, 'Sync_FeedBack_Question'],
  ] as const

  async function lookAt(id: number) {
    await RefreshCourse(id)
    await CheckifComplete(id)
    await finishWork()
  }

  it.each(questions)(
    'comes alone, also while its page is still loading, and can be removed: %s',
    async (title, get) => {
      await comeAs(7)
      await lookAt(501)
      expect(asked()).toEqual([])
      get(501)
      await CheckifComplete(501)
      expect(stateOf(title)).toMatchObject({ IsDownloading: true })
      await pass(100)
      await RefreshCourseList()
      await lookAt(501)
      expect(ReadCourse(501).entries.filter((entry) => entry.IsDownloaded)).toEqual([stateOf(title)])
      expect(packagesAsked()).toEqual([])
      expect(CoursesPartlyThere()).toEqual(stateOf(title)?.IsEnabled ? [501] : [])
      await RemoveCourse(501)
      expect(coursesWithParts()).toEqual([])
    },
  )

  it.each(questions)('that the server cannot give out is offered again: %s', async (title, get, call) => {
    await comeAs(7)
    await lookAt(501)
    phone.server.controls.trouble(call, { fail: true }, 100)
    get(501)
    await finishWork()
    expect(stateOf(title)).toMatchObject({ IsDownloading: false, IsDownloaded: false })
  })

  it.each(questions)(
    'goes on after the connection was lost, and nothing else with it: %s',
    async (title, get, call) => {
      await comeAs(7)
      await lookAt(501)
      phone.server.controls.trouble(call, { slowMs: 60_000 })
      get(501)
      await until(() => phone.server.controls.calls(call).length)
      setOnline(false)
      await pass(5)
      setOnline(true)
      await pass(5)
      expect(ReadCourse(501).entries.filter((entry) => entry.IsDownloaded)).toEqual([stateOf(title)])
    },
  )

  it.each([['Learn', DownloadButtonDownloadHandlerLearn, 'GetScormContent'] as const, ...questions])(
    'goes on after an engine has ended that left only its marks, and nothing else with it: %s',
    async (title, get) => {
      await comeAs(7)
      await lookAt(501)
      get(501)
      scheduler.drop(() => true)
      ContinueParts()
      await pass(5)
      expect(ReadCourse(501).entries.filter((entry) => entry.IsDownloaded)).toEqual([stateOf(title)])
    },
  )

  it('does not come because another course with the same chapters was on its way when the engine ended', async () => {
    await comeAs(7)
    listSameChapters()
    await RefreshCourse(505)
    await RefreshCourse(501)
    phone.server.controls.trouble('GetScormContent', { slowMs: 60_000 })
    await StartCourseDownload(501)
    await until(() => packagesAsked().length)
    scheduler.drop(() => true)
    ContinueParts()
    await CancelCourseDownload(501)
    const before = packagesAsked()
    await pass(5)
    expect(packagesAsked()).toEqual(before)
  })

  it('hears of new rules, too', async () => {
    await comeAs(7)
    let isAdded = false
    addFirstChapter(() => isAdded)
    await lookAt(508)
    DownloadButtonDownloadHandlerTest(508)
    await finishWork()
    isAdded = true
    await RefreshCourseList()
    await lookAt(508)
    expect(chapter(50801)).toBeDefined()
    expect(packagesAsked()).toEqual([])
    expect(coursesWithParts()).toEqual([508])
  })

  it.each([501, 508])('is what can be opened, and no test that waits for learning: %i', async (id) => {
    await comeAs(7)
    phone.server.controls.trouble('GetScormContent', { slowMs: 600_000 })
    await StartCourseDownload(id)
    await RefreshCourse(id)
    await until(() => packagesAsked().length)
    await CancelCourseDownload(id)
    expect(ReadCourse(id).entries.filter((entry) => entry.IsDownloaded)).toMatchObject([{ Title: 'Test' }])
    expect(CoursesPartlyThere()).toEqual([])
    expect(ReadCourse(id).IsPartlyThere).toBe(false)
  })

  it('that is the last one makes the course complete', async () => {
    await comeAs(7)
    await lookAt(501)
    for (const [, get] of questions) get(501)
    await finishWork()
    expect(isDownloaded(501)).toBe(false)
    DownloadButtonDownloadHandlerLearn(501)
    await until(() => isDownloaded(501))
  })

  it('gets the questions of a test that was kept back, once learning has opened it', async () => {
    await comeAs(7)
    await lookAt(508)
    DownloadButtonDownloadHandlerTest(508)
    await finishWork()
    setOnline(false)
    for (const { Moodle_ScormId } of store.all(Moodle_Chapter)) await ReadChapter(508, Moodle_ScormId)
    setOnline(true)
    UploadProgress()
    await until(() => store.all(Moodle_Question_Test).length)
  })
})

describe('a download goes on', () => {
  it.each([
    [501, 50101],
    [508, 50801],
  ])('past a package that fails, tried again after ever longer rests and with the network: %i', async (id, broken) => {
    await comeAs(7)
    const times: number[] = []
    const start = Date.now()
    atPackage(broken, () => {
      times.push(Math.round((Date.now() - start) / 1000))
      throw new Error('The package is broken')
    })
    await StartCourseDownload(id)
    await pass(220)
    expect([...new Set(times)]).toEqual([0, 30, 90, 210])
    expect(new Set(packagesAsked()).size).toBe(packagesAsked().length)
    expect(chapter(broken)?.IsDownloaded).toBe(false)
    expect(course(id)).toMatchObject({ IsDownloading: true, IsDownloaded: false })

    vi.restoreAllMocks()
    setOnline(true)
    await until(() => isDownloaded(id))
  })

  it('after a rest of half an hour at most, and at once when the trainee opens the course', async () => {
    await comeAs(7)
    const spy = atPackage(50101, () => {
      throw new Error('The package is broken')
    })
    const tries = () => spy.mock.calls.filter(([{ Moodle_ScormId }]) => Moodle_ScormId === 50101).length
    await StartCourseDownload(501)
    await finishWork()
    for (let rest = 0; rest < 12; rest++) {
      const before = tries()
      vi.advanceTimersByTime(1_800_000)
      await until(() => tries() > before)
      await finishWork()
    }
    spy.mockRestore()
    await RefreshCourse(501)
    await until(() => isDownloaded(501))
  })

  it.each([
    ['SyncAllProgress', { SyncUnitId: SyncUnit.progress }],
    ['UpdateMobileStatus', { SyncUnitId: SyncUnit.scormProgress, MoodleCourseId: 501 }],
    ['SyncTopScore_All', { SyncUnitId: SyncUnit.topScores }],
    ['Sync_TAVR_Question_Test_ALL', { SyncUnitId: SyncUnit.questions_Test_ALL, MoodleCourseId: 501 }],
  ] as const)('two minutes after %s, which gets no answer', async (action, unit) => {
    await comeAs(7)
    await RefreshCourse(501)
    await finishWork()
    const calls = () => phone.server.controls.calls(action).length
    const before = calls()
    phone.server.controls.trouble(action, { slowMs: 3_600_000 })
    TriggerOfflineDataSync(unit)
    await until(() => calls() > before)
    await StartCourseDownload(503)
    vi.advanceTimersByTime(120_000)
    await until(() => isDownloaded(503))
  })

  it.each([
    ['Sync_TAVR_Chapter_Practice_ALL', 5],
    ['Sync_TAVR_Answer_Practice_ALL', 5],
    ['Sync_Feedback_Answer_ALL', 5],
    ['GetScormContent', 10],
  ] as const)('after %s got no answer for %i minutes', async (action, minutes) => {
    await comeAs(7)
    phone.server.controls.trouble(action, { slowMs: 3_600_000 })
    await StartCourseDownload(501)
    await until(() => phone.server.controls.calls(action).length)
    vi.advanceTimersByTime(minutes * 60_000)
    await pass(40)
    expect(isDownloaded(501)).toBe(true)
  })

  it('until the choices of a form have come, too', async () => {
    await comeAs(7)
    phone.server.controls.trouble('Sync_Feedback_Answer_ALL', { fail: true })
    await StartCourseDownload(501)
    await pass(40)
    expect(isDownloaded(501)).toBe(true)
    expect(store.all(Moodle_FeedBack_Answer)).not.toEqual([])
  })

  it('where it was after the connection was lost', async () => {
    await comeAs(7)
    const spy = atPackage(50102, () => {
      setOnline(false)
      throw new Error('The server could not be reached')
    })
    await StartCourseDownload(501)
    await until(() => spy.mock.calls.length === 2)
    await pass(100)
    expect(packagesAsked()).toEqual([50101])

    spy.mockRestore()
    setOnline(true)
    await until(() => isDownloaded(501))
    expect(packagesAsked()).toEqual([50101, 50102, 50103, 50104])
  })

  it('with the chapters that the trainee has picked, after the connection was lost', async () => {
    await comeAs(7)
    await RefreshCourse(135)
    await finishWork()
    phone.server.controls.trouble('GetScormContent', { slowMs: 60_000 })
    DownloadCategory(135, 'Overview')
    await until(() => packagesAsked().length === 1)
    setOnline(false)
    await pass(5)
    setOnline(true)
    await until(() => chapter(13501)?.IsDownloaded && chapter(13502)?.IsDownloaded)
    await pass(5)
    expect(packagesAsked()).toEqual([13501, 13501, 13502])
  })

  it('after a waiting call was ended by the loss of the connection', async () => {
    await comeAs(7)
    phone.server.controls.trouble('GetScormContent', { slowMs: 60_000 })
    await StartCourseDownload(501)
    await until(() => packagesAsked().length === 1)
    const list = Sync_TARVO_LocalUserCourse()
    setOnline(false)
    await expect(list).rejects.toThrow('could not be reached')
    await until(() => !scheduler.units().length)
    setOnline(true)
    await until(() => isDownloaded(501))
    expect(packagesAsked()).toEqual([50101, 50101, 50102, 50103, 50104])
  })

  it.each([1000, 10_000])(
    'only while there is room: with %i bytes it ends, and keeps no part of a package',
    async (room) => {
      await comeAs(7)
      files.capacity = room
      const told: unknown[] = []
      const ignore = listen((name, detail) => name === 'downloadStopped' && told.push(detail))
      await StartCourseDownload(501)
      await until(() => told.length)
      ignore()
      expect(told).toEqual([{ courseId: 501, isStorageFull: true }])
      await pass(100)
      expect(packagesAsked()).toEqual([50101])
      expect(files.used()).toBe(0)
      expect(course(501)).toMatchObject({ IsDownloading: false, IsDownloaded: false })
      expect(store.all(Moodle_Chapter, sql`where IsDownloading`)).toEqual([])
    },
  )

  it('and stays complete when a later refresh finds no room', async () => {
    await comeAs(7)
    await download(503)
    const stored = files.paths()
    vi.spyOn(server, 'Sync_TAVR_Question_Test_ALL').mockRejectedValue(new DOMException('', 'QuotaExceededError'))
    for (const { Id } of store.all(Moodle_Question_Test)) TARVO_DeleteLocalTestQuestions(Id)
    TriggerOfflineDataSync({ SyncUnitId: SyncUnit.questions_Test_ALL, MoodleCourseId: 503 })
    await finishWork()
    expect(server.Sync_TAVR_Question_Test_ALL).toHaveBeenCalled()
    expect(isDownloaded(503)).toBe(true)
    expect(files.paths()).toEqual(stored)
  })

  it('in slices, which let other work in and ask for nothing twice, also when the clock is set back', async () => {
    await comeAs(7)
    const ask = server.Sync_TAVR_Question_Practice_ALL
    let elapsed = performance.now()
    vi.spyOn(performance, 'now').mockImplementation(() => elapsed)
    vi.spyOn(server, 'Sync_TAVR_Question_Practice_ALL').mockImplementation(async (inputs) => {
      elapsed += 3000
      vi.setSystemTime(Date.now() - 3_600_000)
      if (inputs.MoodleQuizId === 50101) TriggerOfflineDataSync({ SyncUnitId: SyncUnit.fAQ })
      return ask(inputs)
    })
    await download(501)
    expect(store.all(TARVO_Local_FAQ).length).toBeGreaterThan(0)
    const actions = phone.server.controls.calls().map(({ action }) => action)
    expect(actions.indexOf('Sync_TARVO_FAQ')).toBeLessThan(actions.lastIndexOf('Sync_TAVR_Question_Practice_ALL'))
    expect(new Set(asked()).size).toBe(asked().length)
  })

  it('and leaves room in the database for what the trainee does on a full phone, and for a cancel', async () => {
    await comeAs(7)
    await download(501)
    const pages = store.number(sql`select page_count from pragma_page_count`)
    store.rows({ text: `pragma max_page_count = ${pages}`, values: [] })
    for (let attempt = 0; attempt < 300; attempt++) {
      StartAttempt({ ActivityTypeId: ActivityType.quiz, ActivityId: 50101, Moodle_CourseId: 501 })
    }
    await CancelCourseDownload(501)
    expect(isDownloaded(501)).toBe(false)
    expect(store.exists(sql`select 1 from ${Moodle_Chapter} where IsDownloaded`)).toBe(true)
  })

  it('and gives it up for a cancel that has no other room, so that no package counts as there', async () => {
    await comeAs(7)
    await download(501)
    vi.spyOn(store, 'change').mockImplementationOnce(() => {
      throw new DOMException('', 'QuotaExceededError')
    })
    await CancelCourseDownload(501)
    expect(files.used()).toBe(0)
    expect(store.exists(sql`select 1 from ${Moodle_Chapter} where IsDownloaded`)).toBe(false)
  })

  it('no more, and does not seem to, where the phone has not even room to note its end', async () => {
    await comeAs(7)
    const isListed = () => ReadCourseList().courses.some(({ IsDownloading }) => IsDownloading)
    const spy = atPackage(50101, fillDatabase)
    await StartCourseDownload(501)
    expect(isListed()).toBe(true)
    await until(() => spy.mock.calls.length)
    await pass(200)
    expect(course(501)).toMatchObject({ IsDownloading: true })
    expect(isListed()).toBe(false)
    expect(ReadCourse(501).IsDownloading).toBe(false)
    expect(spy).toHaveBeenCalledTimes(1)

    vi.restoreAllMocks()
    await download(501)
  })

  it('with the next course, one after the other', async () => {
    await comeAs(7)
    await StartCourseDownload(503)
    await StartCourseDownload(501)
    await until(() => isDownloaded(501) && isDownloaded(503))
    const courses = packagesAsked().map((id) => Math.trunc(Number(id) / 100))
    expect(courses.join()).toMatch(/^(503,?)+(501,?)+$/)
  })

  it('with the others while one is stuck, which is tried again after ever longer rests', async () => {
    await comeAs(7)
    const spy = atPackage(50102, () => {
      throw new Error('The package is broken')
    })
    const tries = () => spy.mock.calls.filter(([{ Moodle_ScormId }]) => Moodle_ScormId === 50102).length
    await StartCourseDownload(501)
    await StartCourseDownload(503)
    await until(() => isDownloaded(503))
    await pass(5)
    expect(course(501)).toMatchObject({ IsDownloading: true })
    const before = tries()
    await pass(100)
    expect(tries() - before).toBe(2)

    spy.mockRestore()
    await pass(130)
    expect(isDownloaded(501)).toBe(true)
  })

  it('with another course after a cancel, which decides on the package that was on its way', async () => {
    await comeAs(7)
    const spy = atPackage(50102, () => CancelCourseDownload(501))
    await StartCourseDownload(501)
    await until(() => spy.mock.calls.length === 2 && !scheduler.units().length)
    expect(chapter(50101)).toMatchObject({ IsDownloaded: true })
    expect(chapter(50102)).toMatchObject({ IsDownloading: false, IsDownloaded: false })
    expect(packagesAsked()).toEqual([50101])

    await download(505)
    expect(isDownloaded(501)).toBe(false)
  })

  it('once a course is back that a wrong list has left out, unless it was cancelled meanwhile', async () => {
    await comeAs(7)
    await download(503)
    const spy = atPackage(50101, async () => {
      const TAVR_User_Course = store.all(TARVO_LocalUserCourse, sql`where Moodle_Course_Id = 508`)
      vi.spyOn(server, 'Sync_TAVR_User_Course').mockResolvedValueOnce({ TAVR_User_Course })
      await Sync_TARVO_LocalUserCourse()
    })
    for (const id of [501, 502, 504]) await StartCourseDownload(id)
    await until(() => !course(501))
    spy.mockRestore()
    await pass(5)
    await CancelCourseDownload(504)
    await RefreshCourseList()
    expect(isDownloaded(503)).toBe(true)
    await until(() => isDownloaded(501) && isDownloaded(502))
    expect(course(504)).toMatchObject({ IsDownloading: false, IsDownloaded: false })
  })

  it('for a trainee whose marker names a course that is not downloading', async () => {
    await comeAs(7)
    changeSystemInfo({ Down_Moodle_Course: 999 })
    await download(501)
  })
})

describe('a download is not trapped', () => {
  it('by a form that fails slowly', async () => {
    await comeAs(7)
    const lists = server.Sync_TAVR_Chapter_Feedback
    vi.spyOn(server, 'Sync_TAVR_Chapter_Feedback').mockImplementation(async (inputs) => {
      const forms = (await lists(inputs)).Moodle_Chapter_Feedback
      return { Moodle_Chapter_Feedback: forms.flatMap((form) => [{ ...form, Moodle_FeedBack_Id: 1 }, form]) }
    })
    const ask = server.Sync_FeedBack_Question
    const spy = vi.spyOn(server, 'Sync_FeedBack_Question').mockImplementation(async (inputs) => {
      if (inputs.Moodle_FeedbackId !== 1) return ask(inputs)
      vi.setSystemTime(Date.now() + 3000)
      throw new Error('Too slow')
    })
    await StartCourseDownload(501)
    await pass(5)
    expect(spy.mock.calls.map(([{ Moodle_FeedbackId }]) => Moodle_FeedbackId)).toEqual([1, 50101, 1])
  })

  it('by a chapter that the server has taken away', async () => {
    await comeAs(7)
    atPackage(50101, () => {
      throw new Error('There is no such chapter')
    })
    const ask = server.Sync_TAVR_Chapter_ALL
    await StartCourseDownload(501)
    await pass(5)
    vi.spyOn(server, 'Sync_TAVR_Chapter_ALL').mockImplementation(async (inputs) => ({
      Moodle_ChapterList: (await ask(inputs)).Moodle_ChapterList.slice(1),
    }))
    await pass(40)
    expect(isDownloaded(501)).toBe(true)
  })

  it.each(['Sync_TAVR_Chapter_ALL', 'GetScormContent', 'Sync_TAVR_Question_Practice_ALL'] as const)(
    'by a call that never ends, once it is cancelled: %s',
    async (action) => {
      await comeAs(7)
      phone.server.controls.trouble(action, { slowMs: 600_000 })
      await StartCourseDownload(501)
      await until(() => phone.server.controls.calls(action).length)
      await CancelCourseDownload(501)
      await download(505)
      await download(501)
    },
  )

  it('by a cancel and a new start at once', async () => {
    await comeAs(7)
    phone.server.controls.trouble('GetScormContent', { slowMs: 600_000 })
    await StartCourseDownload(501)
    await until(() => packagesAsked().length)
    await CancelCourseDownload(501)
    await StartCourseDownload(501)
    await pass(5)
    expect(isDownloaded(501)).toBe(true)
  })

  it('by a connection that is gone without a word', async () => {
    await comeAs(7)
    phone.server.controls.trouble('GetScormContent', { slowMs: 600_000 })
    await StartCourseDownload(501)
    await until(() => packagesAsked().length)
    setOnline(false)
    setOnline(true)
    await until(() => isDownloaded(501))
  })

  it.each<[what: string, trouble: Trouble, happen: () => unknown, text: string]>([
    ['a cancel', { slowMs: 600_000 }, () => CancelCourseDownload(501), 'The work was cancelled'],
    ['a removal', { slowMs: 600_000 }, () => RemoveCourse(501), 'The work was cancelled'],
    ['another trainee', { slowMs: 600_000 }, () => comeAs(8).then(() => download(505)), 'Another user has logged in'],
    ['a lost network', { slowMs: 600_000 }, () => [false, true].forEach(setOnline), 'The connection was lost'],
    ['a broken answer', { cutOff: true }, () => {}, 'The server could not be reached'],
  ])('by the end of a package on its way, of which the service hears why: %s', async (_, trouble, happen, text) => {
    const spy = vi.spyOn(log, 'server')
    const reasons = () => spy.mock.calls.filter(([, line]) => /reached|lost|cancelled|logged in/.test(line))
    await comeAs(7)
    phone.server.controls.trouble('GetScormContent', trouble)
    await StartCourseDownload(501)
    await until(() => packagesAsked().length)
    await happen()
    await until(() => reasons().length)
    await pass(5)
    expect(reasons()).toEqual([['download-scorm', expect.stringContaining(text)]])
  })

  it('by a chapter that stands in two courses, whose package comes once', async () => {
    await comeAs(7)
    listSameChapters()
    await RefreshCourse(505)
    await download(501)
    await download(505)
    expect(packagesAsked()).toEqual([50101, 50102, 50103, 50104])
  })

  it('by a database that fails for a moment', async () => {
    await comeAs(7)
    await StartCourseDownload(501)
    await until(() => packagesAsked().length === 4)
    const failing = vi.spyOn(store, 'numbers').mockImplementation(() => {
      throw new Error('disk I/O error')
    })
    await until(() => failing.mock.calls.length && !scheduler.units().length)
    failing.mockRestore()
    await pass(40)
    expect(isDownloaded(501)).toBe(true)
  })
})

describe('a course that is removed', () => {
  it('in the middle of a package leaves no files, and comes whole the next time', async () => {
    await comeAs(7)
    const spy = atPackage(50102, () => RemoveCourse(501))
    await StartCourseDownload(501)
    await until(() => spy.mock.calls.length === 2 && !scheduler.units().length)
    await pass(5)
    expect(files.paths().filter((path) => path.includes('SCORM'))).toEqual([])
    spy.mockRestore()
    await download(501)
    expect(store.all(Moodle_Chapter)).toHaveLength(4)
  })

  it.each(['scorm fetched', '.zip is saved', 'zip is unzipped', 'zip file deleted'])(
    'right after "%s" leaves no files either',
    async (step) => {
      await comeAs(7)
      const removed: Promise<unknown>[] = []
      vi.spyOn(log, 'server').mockImplementation((_, text) => {
        if (text.includes(step) && !removed.length) removed.push(RemoveCourse(501))
      })
      await StartCourseDownload(501)
      await until(() => removed.length > 0 && !scheduler.units().length)
      await Promise.all(removed)
      await pass(5)
      expect(files.paths().filter((path) => path.includes('SCORM'))).toEqual([])
    },
  )

  it('stays away, also when it has been off the list meanwhile and others have something of it', async () => {
    await comeAs(7)
    await download(501)
    await comeAs(8)
    await download(501)
    await RemoveCourse(501)
    phone.server.controls.unenrol(8, 501)
    await comeAs(8)
    await comeAs(7)
    const packages = packagesAsked()
    await RefreshCourseList()
    await pass(5)
    expect(packagesAsked()).toEqual(packages)
    expect(course(501)).toMatchObject({ IsDownloading: false, IsDownloaded: false })
  })

  it('while its lists come has none of them for good', async () => {
    await comeAs(7)
    const ask = server.Sync_TAVR_Chapter_Practice_ALL
    const spy = vi.spyOn(server, 'Sync_TAVR_Chapter_Practice_ALL').mockImplementation(async (inputs) => {
      await RemoveCourse(501)
      return ask(inputs)
    })
    await RefreshCourse(501)
    spy.mockRestore()
    await download(501)
    expect(store.all(Moodle_Chapter)).toHaveLength(4)
  })
})

it('a course that has expired for good is fetched no further, and the next one gets its turn', async () => {
  await comeAs(7)
  await download(503)
  const ask = server.Sync_TAVR_User_Course
  vi.spyOn(server, 'Sync_TAVR_User_Course').mockImplementation(async (inputs) => ({
    TAVR_User_Course: (await ask(inputs)).TAVR_User_Course.map((row) =>
      [501, 503].includes(row.Moodle_Course_Id) ? { ...row, Validity: 0 } : row,
    ),
  }))
  const expire = async () => {
    await deleteFolder(pathOf(chapter(50301)?.Directory ?? ''))
    await Sync_TARVO_LocalUserCourse()
    await RefreshCourseList()
  }
  const spy = atPackage(50102, expire)
  for (const id of [501, 505]) await StartCourseDownload(id)
  await until(() => isDownloaded(505))
  await pass(5)
  expect(spy.mock.calls.map(([{ Moodle_ScormId }]) => Moodle_ScormId)).not.toContain(50103)
  expect(packagesAsked().filter((id) => id === 50301)).toHaveLength(1)
  expect(course(501)).toMatchObject({ IsDownloading: false, IsDownloaded: false })
})

it.each([true, false])(
  'a download outlasts weeks of sleep that began while the list was loading (online again: %s)',
  async (isOnline) => {
    await comeAs(7)
    const action = 'GetEnrolledLastEnrollmentModification'
    phone.server.controls.trouble('GetScormContent', { slowMs: 60_000 })
    await StartCourseDownload(501)
    phone.server.controls.trouble(action, { slowMs: 50, fail: true })
    const before = phone.server.controls.calls(action).length
    const opening = RefreshCourseList()
    await until(() => phone.server.controls.calls(action).length > before)
    vi.setSystemTime(Date.now() + 400 * 86_400_000)
    setOnline(isOnline)
    await expect(opening).rejects.toThrow()
    expect(course(501)?.IsDownloading).toBe(true)
  },
)

describe('a course that comes again', () => {
  it.each([
    [
      'Sync_TAVR_Question_Practice_ALL',
      { Moodle_Questionlist: [], Moodle_Question_Feedback_List: [] },
      Sync_TARVO_Question_Practice,
      Moodle_Question_Practice,
    ],
    ['Sync_TAVR_Answer_Practice_ALL', { Moodle_AnswerList: [] }, Sync_TARVO_Answer_Practice, Moodle_Answer_Practice],
    [
      'Sync_FeedBack_Question',
      { Moodle_FeedBack_Question: [] },
      Sync_TARVO_Question_Feedback,
      Moodle_FeedBack_Question,
    ],
    ['Sync_Feedback_Answer_ALL', { AnswerValueList: [] }, Sync_TARVO_Answer_Feedback, Moodle_FeedBack_Answer],
  ] as const)('keeps its questions and choices when an answer is empty: %s', async (action, empty, refresh, table) => {
    await comeAs(7)
    await download(501)
    const rows = () => store.numbers(sql`select Id from ${table}`)
    const complete = rows()
    emptyOnce(action, empty)
    await refresh(50101)
    expect(rows()).toEqual(complete)
  })

  it.each([
    ['Sync_TAVR_Answer_Practice_ALL', Sync_TARVO_Answer_Practice, Moodle_Answer_Practice],
    ['Sync_Feedback_Answer_ALL', Sync_TARVO_Answer_Feedback, Moodle_FeedBack_Answer],
  ] as const)('keeps its choices when %s is answered that was asked without it', async (action, refresh, choices) => {
    await comeAs(7)
    phone.server.controls.trouble(action, { slowMs: 500 })
    const late = refresh(50101)
    await download(501)
    const count = () => store.number(sql`select count(*) from ${choices}`)
    const complete = count()
    await late
    expect(count()).toBe(complete)
  })
})

describe('trainees who share a phone', () => {
  it('share packages, each have their own tests, and find their download again', async () => {
    await comeAs(7)
    const spy = atPackage(50201, () => DoLogout())
    await StartCourseDownload(502)
    await until(() => session.userId() === 0)
    spy.mockRestore()
    await comeAs(8)
    await pass(5)
    expect(scheduler.units()).toEqual([])

    await download(501)
    const packages = packagesAsked().length
    await comeAs(7)
    expect(course(502)).toMatchObject({ IsDownloading: true })
    setOnline(true)
    await until(() => isDownloaded(502))
    await StartCourseDownload(501)
    await until(() => isDownloaded(501) && !scheduler.units().length)
    expect(
      packagesAsked()
        .slice(packages)
        .every((id) => Math.trunc(Number(id) / 100) === 502),
    ).toBe(true)
    expect(new Set(store.all(Moodle_Question_Test).map((question) => question.Userid))).toEqual(new Set([7, 8]))
  })

  it('each get what they did elsewhere, also when the packages were there before them', async () => {
    await comeAs(7)
    await download(501)
    await comeAs(8)
    await server.SubmitTestQuiz({ Moodle_QuizId: 50101, Grade: 3 })
    await server.SyncProgress({ Moodle_Course_Id: 501, Moodle_Activity_Id: 50101, Status: 1, IsQuiz: false })
    await download(501)
    await finishWork()
    expect(store.numbers(learnedChapters())).toEqual([50101])
    expect(bestScore(50101)).toBe(3)
  })

  it('keep a course that is complete when another one cancels what only they lack of it', async () => {
    await comeAs(7)
    await download(501)
    await comeAs(8)
    phone.server.controls.trouble('Sync_TAVR_Chapter_ALL', { slowMs: 600_000 })
    await RefreshCourseList()
    expect(course(501)).toMatchObject({ IsDownloading: true })
    await CancelCourseDownload(501)
    await RefreshCourseList()
    expect(course(501)).toMatchObject({ IsDownloading: false })
    await comeAs(7)
    expect(isDownloaded(501)).toBe(true)
  })

  it('do not wait for what another one asked for', async () => {
    const { controls } = phone.server
    await comeAs(7)
    for (const action of ['Sync_TARVO_FAQ', 'Sync_TAVR_Chapter_ALL'] as const) {
      controls.trouble(action, { slowMs: 600_000 })
    }
    TriggerOfflineDataSync({ SyncUnitId: SyncUnit.fAQ })
    RefreshCourse(501).catch(() => {})
    await until(() => controls.calls('Sync_TARVO_FAQ').length && controls.calls('Sync_TAVR_Chapter_ALL').length)
    await comeAs(8)
    await StartCourseDownload(501)
    await until(() => isDownloaded(501))
  })
})
