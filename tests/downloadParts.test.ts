/*
 * Fetches the parts of a course (Learn, Practice, Test, Feedback) one by one and checks that a
 * part comes, resumes and goes without pulling in the others. A test first loads the course page
 * through lookAt, then calls the handler of a part, which leaves marks in the database and work in
 * the scheduler. What came is read back through ReadCourse, whose entries carry the state of each
 * part, and through the presence functions, which tell courses with parts from whole ones.
 * ContinueParts is called after the scheduler was emptied, to rebuild the work from the marks.
 */
import { describe, expect, it } from 'vitest'
import { DownloadChapter } from '@/download/chapters'
import { CancelCourseDownload, StartCourseDownload } from '@/download/courses'
import {
  ContinueParts,
  DownloadButtonDownloadHandlerFeedback,
  DownloadButtonDownloadHandlerLearn,
  DownloadButtonDownloadHandlerPractice,
  DownloadButtonDownloadHandlerTest,
} from '@/download/parts'
import { CoursesPartlyThere, coursesWithParts } from '@/download/presence'
import { RefreshCourse } from '@/download/refreshCourse'
import { RefreshCourseList } from '@/download/refreshCourseList'
import { RemoveCourse } from '@/download/removeCourse'
import { UploadProgress } from '@/download/syncUnits'
import { CheckifComplete } from '@/download/verify'
import { ReadCourse } from '@/overviews/course'
import { scheduler } from '@/platform/scheduler'
import { store } from '@/platform/store'
import { ReadChapter } from '@/progress/chapters'
import { Moodle_Chapter, Moodle_Question_Test } from '@/records/tables'
import {
  addFirstChapter,
  chapter,
  comeAs,
  finishWork,
  isDownloaded,
  listSameChapters,
  pass,
  until,
  useDownloads,
} from './support/downloads'
import { setOnline } from './support/phone'

const { phone, asked, packagesAsked } = useDownloads()

describe('a part of a course', () => {
  const stateOf = (title: string) => ReadCourse(501).entries.find(({ Title }) => Title === title)
  // Title of the entry, handler that fetches the part, and the server call that brings its
  // questions, which some tests slow down or make fail.
  const questions = [
    ['Practice', DownloadButtonDownloadHandlerPractice, 'Sync_TAVR_Question_Practice_ALL'],
    ['Test', DownloadButtonDownloadHandlerTest, 'Sync_TAVR_Question_Test_ALL'],
    ['Feedback', DownloadButtonDownloadHandlerFeedback, 'Sync_FeedBack_Question'],
  ] as const

  // The lists have to be stored before completeness can be judged from them. Letting the work run
  // out at the end keeps it apart from what the test starts next.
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
      // Nothing has arrived yet at this point, so this check must not take the part's mark away as
      // if the download were over.
      await CheckifComplete(501)
      expect(stateOf(title)).toMatchObject({ IsDownloading: true })
      await pass(100)
      // A refresh of the list and another look at the page are the moments when the rest of the
      // course could wrongly be fetched as well.
      await RefreshCourseList()
      await lookAt(501)
      // Comparing the filtered list with a list of one proves two things: this part is there, and
      // no other is.
      expect(ReadCourse(501).entries.filter((entry) => entry.IsDownloaded)).toEqual([stateOf(title)])
      expect(packagesAsked()).toEqual([])
      // A part that has come but whose entry is not enabled does not make the course partly there.
      expect(CoursesPartlyThere()).toEqual(stateOf(title)?.IsEnabled ? [501] : [])
      await RemoveCourse(501)
      expect(coursesWithParts()).toEqual([])
    },
  )

  it('of which one chapter has come is partly there, and not whole', async () => {
    await comeAs(7)
    await lookAt(501)
    DownloadChapter(501, 50101)
    await until(() => chapter(50101)?.IsDownloaded)
    // One chapter of four is too few for Learn to count as downloaded, but enough for partly.
    expect(stateOf('Learn')).toMatchObject({ IsDownloaded: false, IsPartlyDownloaded: true })
  })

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
      // The connection must drop while the call is on its way. Its answer would take 60 seconds
      // and only about 10 pass below, so what is there at the end came through a second call.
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
      // Throws away all the work in the scheduler but leaves the marks in the database, which is
      // the state after the app was ended from outside.
      scheduler.drop(() => true)
      ContinueParts()
      await pass(5)
      expect(ReadCourse(501).entries.filter((entry) => entry.IsDownloaded)).toEqual([stateOf(title)])
    },
  )

  it('does not come because another course with the same chapters was on its way when the engine ended', async () => {
    await comeAs(7)
    // Courses 501 and 505 now list the same chapters, so chapters marked for 501 could be mistaken
    // for a started part of 505.
    listSameChapters()
    await RefreshCourse(505)
    await RefreshCourse(501)
    phone.server.controls.trouble('GetScormContent', { slowMs: 60_000 })
    await StartCourseDownload(501)
    await until(() => packagesAsked().length)
    scheduler.drop(() => true)
    ContinueParts()
    // With 501 cancelled, a package asked for from here on could only be on behalf of 505. The
    // list is therefore taken after the cancel and must not grow.
    await CancelCourseDownload(501)
    const before = packagesAsked()
    await pass(5)
    expect(packagesAsked()).toEqual(before)
  })

  it('hears of new rules, too', async () => {
    await comeAs(7)
    let isAdded = false
    // Given as a function, so that the chapter can appear on the server in the middle of the test,
    // when isAdded changes.
    addFirstChapter(() => isAdded)
    await lookAt(508)
    DownloadButtonDownloadHandlerTest(508)
    await finishWork()
    isAdded = true
    await RefreshCourseList()
    await lookAt(508)
    expect(chapter(50801)).toBeDefined()
    // The new chapter gets its row, but not its package: only the test was asked for, and the
    // course stays one with parts.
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
    // An array given to toMatchObject has to match in length, so Test is the one downloaded entry.
    // The checks below show that it does not make the course partly there.
    expect(ReadCourse(id).entries.filter((entry) => entry.IsDownloaded)).toMatchObject([{ Title: 'Test' }])
    expect(CoursesPartlyThere()).toEqual([])
    expect(ReadCourse(id).IsPartlyThere).toBe(false)
  })

  it('that is the last one makes the course complete', async () => {
    await comeAs(7)
    await lookAt(501)
    for (const [, get] of questions) get(501)
    await finishWork()
    // Three of four parts are not enough; Learn, fetched last, has to complete the course without
    // a further start.
    expect(isDownloaded(501)).toBe(false)
    DownloadButtonDownloadHandlerLearn(501)
    await until(() => isDownloaded(501))
  })

  it('gets the questions of a test that was kept back, once learning has opened it', async () => {
    await comeAs(7)
    await lookAt(508)
    DownloadButtonDownloadHandlerTest(508)
    await finishWork()
    // Reading the chapters offline keeps the progress on the phone, so that the server learns of
    // it through UploadProgress and can only then give out the questions.
    setOnline(false)
    for (const { Moodle_ScormId } of store.all(Moodle_Chapter)) await ReadChapter(508, Moodle_ScormId)
    setOnline(true)
    UploadProgress()
    await until(() => store.all(Moodle_Question_Test).length)
  })
})
