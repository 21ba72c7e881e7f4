/*
 * Breaks downloads by failing packages, lost connections, silent servers, full storage and wrong
 * lists, and checks when they go on, when they give up and what they fetch again. The clock is
 * faked: pass and advanceTimersByTime move it, which makes rests and time limits of minutes or
 * hours testable. A failed course rests for 30 seconds and then twice as long each time, and many
 * waits below are chosen to end just before or after such a rest. State is read from the tables,
 * from the overviews the trainee sees and from the packages the server was asked for.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { describe, expect, it, vi } from 'vitest'
import { DownloadCategory } from '@/download/chapters'
import { CancelCourseDownload, StartCourseDownload } from '@/download/courses'
import { RefreshCourse } from '@/download/refreshCourse'
import { RefreshCourseList } from '@/download/refreshCourseList'
import { TriggerOfflineDataSync } from '@/download/syncUnits'
import { TARVO_DeleteLocalTestQuestions } from '@/localdb/tests'
import { ReadCourse } from '@/overviews/course'
import { ReadCourseList } from '@/overviews/courseList'
import { listen } from '@/platform/events'
import { scheduler } from '@/platform/scheduler'
import { store } from '@/platform/store'
import { StartAttempt } from '@/progress/attempts'
import { ActivityType, SyncUnit } from '@/records/enumerations'
import { sql } from '@/records/sql'
import {
  Moodle_Chapter,
  Moodle_FeedBack_Answer,
  Moodle_Question_Test,
  TARVO_Local_FAQ,
  TARVO_LocalUserCourse,
} from '@/records/tables'
import { Sync_TARVO_LocalUserCourse } from '@/service/enrolments'
import { server } from '@/service/server'
import { changeSystemInfo } from '@/stored/systemInfo'
import {
  atPackage,
  chapter,
  comeAs,
  course,
  download,
  finishWork,
  isDownloaded,
  pass,
  until,
  useDownloads,
} from './support/downloads'
import { files, fillDatabase, setOnline } from './support/phone'

const { phone, asked, packagesAsked } = useDownloads()

describe('a download goes on', () => {
  it.each([
    [501, 50101],
    [508, 50801],
  ])('past a package that fails, tried again after ever longer rests and with the network: %i', async (id, broken) => {
    await comeAs(7)
    const times: number[] = []
    const start = Date.now()
    atPackage(broken, () => {
      // Whole seconds since the start, so that the rests can be read off as plain numbers.
      times.push(Math.round((Date.now() - start) / 1000))
      throw new Error('The package is broken')
    })
    await StartCourseDownload(id)
    await pass(220)
    // The rests are 30, 60 and 120 seconds, which puts the tries at 0, 30, 90 and 210, all within
    // the 220 that pass. The set folds tries that fall into the same second.
    expect([...new Set(times)]).toEqual([0, 30, 90, 210])
    // No package is asked for twice: a later try takes up only what is still lacking.
    expect(new Set(packagesAsked()).size).toBe(packagesAsked().length)
    expect(chapter(broken)?.IsDownloaded).toBe(false)
    expect(course(id)).toMatchObject({ IsDownloading: true, IsDownloaded: false })

    vi.restoreAllMocks()
    // The network's return has to start the download again without waiting for the next rest to
    // end.
    setOnline(true)
    await until(() => isDownloaded(id))
  })

  it('after a rest of half an hour at most, and at once when the trainee opens the course', async () => {
    await comeAs(7)
    const spy = atPackage(50101, () => {
      throw new Error('The package is broken')
    })
    // Counts the broken chapter alone, as the other chapters go through the same spy.
    const tries = () => spy.mock.calls.filter(([{ Moodle_ScormId }]) => Moodle_ScormId === 50101).length
    await StartCourseDownload(501)
    await finishWork()
    // Without an upper limit the doubling would make the seventh rest 1920 seconds, more than the
    // 1800 that each round grants, and the loop would get stuck there.
    for (let rest = 0; rest < 12; rest++) {
      const before = tries()
      vi.advanceTimersByTime(1_800_000)
      await until(() => tries() > before)
      await finishWork()
    }
    spy.mockRestore()
    // Opening the course must cut the current rest short, though that may be half an hour by now.
    await RefreshCourse(501)
    await until(() => isDownloaded(501))
  })

  it.each([
    ['SyncAllProgress', { SyncUnitId: SyncUnit.progress }],
    ['UpdateMobileStatus', { SyncUnitId: SyncUnit.scormProgress, MoodleCourseId: 508 }],
    ['SyncTopScore_All', { SyncUnitId: SyncUnit.topScores }],
    // The server keeps back the course's test.
    ['Sync_TAVR_Question_Test_ALL', { SyncUnitId: SyncUnit.questions_Test_ALL, MoodleCourseId: 508 }],
  ] as const)('two minutes after %s, which may take longer by itself', async (action, unit) => {
    await comeAs(7)
    await download(508)
    await finishWork()
    const calls = () => phone.server.controls.calls(action).length
    // Logging in and downloading may already have made this call, so only an increase shows that
    // the slow one has gone out.
    const before = calls()
    // Placed after the download, so that the first result it records is that of the slow call.
    const call = vi.spyOn(server, action)
    phone.server.controls.trouble(action, { slowMs: 3_600_000 })
    TriggerOfflineDataSync(unit)
    await until(() => calls() > before)
    await StartCourseDownload(503)
    // The course started behind the slow call gets its turn after two minutes, while that call
    // stays open.
    vi.advanceTimersByTime(120_000)
    await until(() => isDownloaded(503))
    // Together with the two minutes this makes 290 seconds, and the slow call must still be
    // neither answered nor ended.
    vi.advanceTimersByTime(170_000)
    await finishWork()
    expect(call.mock.settledResults[0]?.type).toBe('incomplete')
  })

  it.each([
    ['Sync_TAVR_Chapter_Practice_ALL', 5],
    ['Sync_TAVR_Answer_Practice_ALL', 5],
    ['Sync_TAVR_Question_Test_ALL', 5],
    ['Sync_Feedback_Answer_ALL', 5],
    ['GetScormContent', 10],
  ] as const)('after %s got no answer for %i minutes', async (action, minutes) => {
    await comeAs(7)
    phone.server.controls.trouble(action, { slowMs: 3_600_000 })
    const call = vi.spyOn(server, action)
    await StartCourseDownload(501)
    await until(() => phone.server.controls.calls(action).length)
    // Stops one second short of the limit, at 299 seconds for five minutes, to show that the call
    // is not given up early.
    vi.advanceTimersByTime(minutes * 60_000 - 1000)
    // The faked clock is not moved here; this short wait lets pending promises settle, so that a
    // call ended too soon would show below.
    await wait(2)
    expect(call.mock.settledResults[0]?.type).toBe('incomplete')
    // The last second reaches the limit. The 40 seconds after it cover the first rest and the new
    // try.
    vi.advanceTimersByTime(1000)
    await pass(40)
    expect(isDownloaded(501)).toBe(true)
  })

  it('until the choices of a form have come, too', async () => {
    await comeAs(7)
    phone.server.controls.trouble('Sync_Feedback_Answer_ALL', { fail: true })
    await StartCourseDownload(501)
    await pass(40)
    expect(isDownloaded(501)).toBe(true)
    // Guards against a course that counts as complete although the failed call never brought its
    // choices.
    expect(store.all(Moodle_FeedBack_Answer)).not.toEqual([])
  })

  it('where it was after the connection was lost', async () => {
    await comeAs(7)
    // The connection is lost while the second package is being fetched, and that fetch fails with
    // it.
    const spy = atPackage(50102, () => {
      setOnline(false)
      throw new Error('The server could not be reached')
    })
    await StartCourseDownload(501)
    await until(() => spy.mock.calls.length === 2)
    // Long enough for the tries at 30 and 90 seconds, none of which may reach the server while the
    // phone is offline.
    await pass(100)
    // 50102 is missing because its call failed before the server was asked.
    expect(packagesAsked()).toEqual([50101])

    spy.mockRestore()
    setOnline(true)
    await until(() => isDownloaded(501))
    // 50101 appears once: what was stored before the loss is not fetched again.
    expect(packagesAsked()).toEqual([50101, 50102, 50103, 50104])
  })

  it('with the chapters that the trainee has picked, after the connection was lost', async () => {
    await comeAs(7)
    // The chapters have to be on the phone before a category of them can be picked.
    await RefreshCourse(135)
    await finishWork()
    phone.server.controls.trouble('GetScormContent', { slowMs: 60_000 })
    DownloadCategory(135, 'Overview')
    await until(() => packagesAsked().length === 1)
    setOnline(false)
    await pass(5)
    setOnline(true)
    await until(() => chapter(13501)?.IsDownloaded && chapter(13502)?.IsDownloaded)
    // Leaves time for chapters that were not picked to show up as well, if the download wrongly
    // went on with the whole course.
    await pass(5)
    // 13501 appears twice because its first request was lost with the connection.
    expect(packagesAsked()).toEqual([13501, 13501, 13502])
  })

  it('after a waiting call was ended by the loss of the connection', async () => {
    await comeAs(7)
    phone.server.controls.trouble('GetScormContent', { slowMs: 60_000 })
    await StartCourseDownload(501)
    await until(() => packagesAsked().length === 1)
    // Started while the package is still on its way and not awaited, so that it is open when the
    // connection goes.
    const list = Sync_TARVO_LocalUserCourse()
    setOnline(false)
    await expect(list).rejects.toThrow('could not be reached')
    // The old work has to wind down before the network is back, so that the restart begins with an
    // empty scheduler.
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
      // Collects the details of this one event. The function that listen returns is called below
      // to stop listening.
      const ignore = listen((name, detail) => name === 'downloadStopped' && told.push(detail))
      await StartCourseDownload(501)
      await until(() => told.length)
      ignore()
      // The trainee is told once, and the reason given is the full storage.
      expect(told).toEqual([{ courseId: 501, isStorageFull: true }])
      await pass(100)
      // Unlike a broken package, a full phone brings no new tries: 100 seconds would have covered
      // those at 30 and 90.
      expect(packagesAsked()).toEqual([50101])
      // The part of the package that was already written must not keep taking up space.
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
    // The questions are deleted so that the refresh has a reason to ask for them again.
    for (const { Id } of store.all(Moodle_Question_Test)) TARVO_DeleteLocalTestQuestions(Id)
    TriggerOfflineDataSync({ SyncUnitId: SyncUnit.questions_Test_ALL, MoodleCourseId: 503 })
    await finishWork()
    // Without this the test would also pass if nothing had been asked for at all.
    expect(server.Sync_TAVR_Question_Test_ALL).toHaveBeenCalled()
    expect(isDownloaded(503)).toBe(true)
    expect(files.paths()).toEqual(stored)
  })

  it('in slices, which let other work in and ask for nothing twice, also when the clock is set back', async () => {
    await comeAs(7)
    const ask = server.Sync_TAVR_Question_Practice_ALL
    let elapsed = performance.now()
    // The test moves this clock itself, by three seconds for each question call, so that a slice
    // uses up its time quickly. The system time jumps back an hour at the same moments and must
    // not confuse the slices.
    vi.spyOn(performance, 'now').mockImplementation(() => elapsed)
    vi.spyOn(server, 'Sync_TAVR_Question_Practice_ALL').mockImplementation(async (inputs) => {
      elapsed += 3000
      vi.setSystemTime(Date.now() - 3_600_000)
      // Queues other work in the middle of the download, at the first quiz.
      if (inputs.MoodleQuizId === 50101) TriggerOfflineDataSync({ SyncUnitId: SyncUnit.fAQ })
      return ask(inputs)
    })
    await download(501)
    expect(store.all(TARVO_Local_FAQ).length).toBeGreaterThan(0)
    const actions = phone.server.controls.calls().map(({ action }) => action)
    // The FAQ was fetched before the last of the question calls, so the download did let it in
    // between.
    expect(actions.indexOf('Sync_TARVO_FAQ')).toBeLessThan(actions.lastIndexOf('Sync_TAVR_Question_Practice_ALL'))
    expect(new Set(asked()).size).toBe(asked().length)
  })

  it('and leaves room in the database for what the trainee does on a full phone, and for a cancel', async () => {
    await comeAs(7)
    await download(501)
    const pages = store.number(sql`select page_count from pragma_page_count`)
    // Fixes the database at its present size, so that new rows fit only into space that is already
    // free inside it.
    store.rows({ text: `pragma max_page_count = ${pages}`, values: [] })
    // Many attempts use up free space, and still neither they nor the cancel after them may fail.
    for (let attempt = 0; attempt < 300; attempt++) {
      StartAttempt({ ActivityTypeId: ActivityType.quiz, ActivityId: 50101, Moodle_CourseId: 501 })
    }
    await CancelCourseDownload(501)
    expect(isDownloaded(501)).toBe(false)
    // The cancel takes the course's state back but leaves the packages that had come.
    expect(store.exists(sql`select 1 from ${Moodle_Chapter} where IsDownloaded`)).toBe(true)
  })

  it('and gives it up for a cancel that has no other room, so that no package counts as there', async () => {
    await comeAs(7)
    await download(501)
    // Only the first change fails, as on a full phone; later ones go through, so the cancel can
    // succeed once it has made room.
    vi.spyOn(store, 'change').mockImplementationOnce(() => {
      throw new DOMException('', 'QuotaExceededError')
    })
    await CancelCourseDownload(501)
    // Files and marks have to go together. A chapter still marked as downloaded without its files
    // could not be opened.
    expect(files.used()).toBe(0)
    expect(store.exists(sql`select 1 from ${Moodle_Chapter} where IsDownloaded`)).toBe(false)
  })

  it('no more, and does not seem to, where the phone has not even room to note its end', async () => {
    await comeAs(7)
    const isListed = () => ReadCourseList().courses.some(({ IsDownloading }) => IsDownloading)
    // Fills the database while the first package is being fetched, so that the end of the download
    // cannot be written down.
    const spy = atPackage(50101, fillDatabase)
    await StartCourseDownload(501)
    expect(isListed()).toBe(true)
    await until(() => spy.mock.calls.length)
    await pass(200)
    // The row still says that it is downloading, because it could not be changed, but the
    // overviews below must not show that to the trainee.
    expect(course(501)).toMatchObject({ IsDownloading: true })
    expect(isListed()).toBe(false)
    expect(ReadCourse(501).IsDownloading).toBe(false)
    // The 200 seconds would have covered tries at 30 and 90, so a single call shows that the
    // download really has stopped.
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
    // Matches a run of 503 followed by a run of 501, such as 503,503,501,501; one package of 501
    // in between would fail.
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
    // 501 was started first and is stuck at its second package, yet 503 must not wait for it.
    await until(() => isDownloaded(503))
    await pass(5)
    expect(course(501)).toMatchObject({ IsDownloading: true })
    const before = tries()
    await pass(100)
    // About 105 seconds have passed since the start by now, which covers the tries at 30 and 90
    // but not the one at 210.
    expect(tries() - before).toBe(2)

    spy.mockRestore()
    // Brings the total to about 235 seconds, past the try at 210, which now finds the package
    // whole.
    await pass(130)
    expect(isDownloaded(501)).toBe(true)
  })

  it('with another course after a cancel, which decides on the package that was on its way', async () => {
    await comeAs(7)
    // The cancel comes while 50102 is on its way: 50101, already stored, is kept, and 50102 ends
    // up neither downloaded nor downloading.
    const spy = atPackage(50102, () => CancelCourseDownload(501))
    await StartCourseDownload(501)
    await until(() => spy.mock.calls.length === 2 && !scheduler.units().length)
    expect(chapter(50101)).toMatchObject({ IsDownloaded: true })
    expect(chapter(50102)).toMatchObject({ IsDownloading: false, IsDownloaded: false })
    expect(packagesAsked()).toEqual([50101])

    // The work for 505 must not take up the cancelled course again.
    await download(505)
    expect(isDownloaded(501)).toBe(false)
  })

  it('once a course is back that a wrong list has left out, unless it was cancelled meanwhile', async () => {
    await comeAs(7)
    await download(503)
    const spy = atPackage(50101, async () => {
      // An answer that names only course 508, so that the three courses started below and the
      // finished 503 all drop off the list. It is given once; the next refresh gets the right
      // list.
      const TAVR_User_Course = store.all(TARVO_LocalUserCourse, sql`where Moodle_Course_Id = 508`)
      vi.spyOn(server, 'Sync_TAVR_User_Course').mockResolvedValueOnce({ TAVR_User_Course })
      await Sync_TARVO_LocalUserCourse()
    })
    for (const id of [501, 502, 504]) await StartCourseDownload(id)
    await until(() => !course(501))
    spy.mockRestore()
    await pass(5)
    // Cancelled while it is off the list, and this has to be remembered until the course is back.
    await CancelCourseDownload(504)
    await RefreshCourseList()
    expect(isDownloaded(503)).toBe(true)
    await until(() => isDownloaded(501) && isDownloaded(502))
    expect(course(504)).toMatchObject({ IsDownloading: false, IsDownloaded: false })
  })

  it('for a trainee whose marker names a course that is not downloading', async () => {
    await comeAs(7)
    // No course with the number 999 is downloading here, and the new download must not wait for
    // it.
    changeSystemInfo({ Down_Moodle_Course: 999 })
    await download(501)
  })
})

it.each([true, false])(
  'a download outlasts weeks of sleep that began while the list was loading (online again: %s)',
  async (isOnline) => {
    await comeAs(7)
    const action = 'GetEnrolledLastEnrollmentModification'
    phone.server.controls.trouble('GetScormContent', { slowMs: 60_000 })
    await StartCourseDownload(501)
    phone.server.controls.trouble(action, { slowMs: 50, fail: true })
    // The login may have made this call already, so the test waits for a further one before it
    // moves the clock.
    const before = phone.server.controls.calls(action).length
    const opening = RefreshCourseList()
    await until(() => phone.server.controls.calls(action).length > before)
    // Jumps 400 days ahead while the call is open, far enough for validity periods to have run out
    // by the phone's clock. Setting the time fires no timers by itself.
    vi.setSystemTime(Date.now() + 400 * 86_400_000)
    setOnline(isOnline)
    await expect(opening).rejects.toThrow()
    // With no fresh list from the server, the jump alone must not end the download as if the
    // course had expired.
    expect(course(501)?.IsDownloading).toBe(true)
  },
)
