import { describe, expect, it, vi } from 'vitest'
import { StartCourseDownload } from '@/download/courses'
import { CheckIfAllCourseIsDownloaded } from '@/download/presence'
import { RefreshCourse } from '@/download/refreshCourse'
import { RefreshCourseList } from '@/download/refreshCourseList'
import { TriggerOfflineDataSync, UploadProgress } from '@/download/syncUnits'
import { CheckifComplete } from '@/download/verify'
import { Moodle_FeedBack_Chapter_change } from '@/localdb/feedback'
import { ReadCourse } from '@/overviews/course'
import { deleteFolder } from '@/platform/files/files'
import { pathOf } from '@/platform/files/paths'
import { serviceClock } from '@/platform/serviceClock'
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
} from '@/records/tables'
import { CheckIfActivityIsRestricted } from '@/rules/availability'
import { UpdateAvailability } from '@/service/availability'
import { server } from '@/service/server'
import { DoubtCourseLists } from '@/stored/courseLists'
import {
  Delete_LocalQuestion_FeedBack,
  Delete_LocalQuestion_Practice,
  Delete_LocalQuestion_Test,
} from '@/stored/purges'
import { systemInfo } from '@/stored/systemInfo'
import {
  addFirstChapter,
  chapter,
  comeAs,
  download,
  emptyOnce,
  finishWork,
  isDownloaded,
  pass,
  until,
  useDownloads,
} from './support/downloads'
import { files, setOnline } from './support/phone'

const { phone, asked, packagesAsked } = useDownloads()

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

  it.each(lists)('loses a list only when it has been empty for an hour: %s', async (action, empty, table) => {
    await comeAs(7)
    await download(501)
    const count = () => store.number(sql`select count(*) from ${table}`)
    const [complete, stored] = [count(), files.paths()]
    const open = () => {
      DoubtCourseLists(501)
      return RefreshCourseList()
    }
    const answer = emptyOnce(action, empty)
    await open()
    await pass(5)
    expect(count()).toBe(complete)
    await pass(60)
    expect([isDownloaded(501), count()]).toEqual([true, complete])

    answer.mockResolvedValue(empty)
    await open()
    await RefreshCourse(501)
    await pass(5)
    expect([isDownloaded(501), count()]).toEqual([true, complete])
    vi.spyOn(serviceClock, 'now').mockReturnValue(Date.now() + 3_600_000)
    await RefreshCourse(501)
    await finishWork()
    expect([isDownloaded(501), count()]).toEqual([true, 0])
    expect(files.paths()).toEqual(stored)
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

  it('stays whole with a practice without questions when its lists come again on its page', async () => {
    await comeAs(7)
    await download(507)
    emptyOnce('Sync_TAVR_Chapter_Feedback', { Moodle_Chapter_Feedback: [] })
    DoubtCourseLists(507)
    await RefreshCourseList()
    await finishWork()
    await RefreshCourse(507)
    await finishWork()
    expect(await CheckIfAllCourseIsDownloaded(507)).toBe(true)
  })

  it('gets a new form where the last one had gone in the middle of an attempt that has ended', async () => {
    await comeAs(7)
    await download(501)
    Moodle_FeedBack_Chapter_change({ IsUnlisted: true }, sql`true`)
    await RefreshCourse(501)
    await finishWork()
    expect(ReadCourse(501).entries.find(({ Title }) => Title === 'Feedback')).toMatchObject({ Count: 1 })
  })

  it('that is nothing but a test does not ask for its lists at each opening', async () => {
    await comeAs(7)
    for (const _ of [1, 2]) await RefreshCourse(504)
    expect(phone.server.controls.calls('Sync_TAVR_Chapter_Test_ALL')).toHaveLength(1)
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
