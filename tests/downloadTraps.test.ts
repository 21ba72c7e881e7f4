/*
 * Puts a download into situations in which it could hang, repeat itself or block the ones after
 * it, and checks that it still comes to an end. Server calls are slowed down by ten minutes or
 * replaced by spies, while the tests let only seconds pass, so that a download which completes
 * cannot have waited for the slow answer. Packages are counted through packagesAsked, and the
 * reasons for an interrupted package are read from the log.
 */
import { describe, expect, it, vi } from 'vitest'
import { CancelCourseDownload, StartCourseDownload } from '@/download/courses'
import { RefreshCourse } from '@/download/refreshCourse'
import { RefreshCourseList } from '@/download/refreshCourseList'
import { RemoveCourse } from '@/download/removeCourse'
import { deleteFolder } from '@/platform/files/files'
import { pathOf } from '@/platform/files/paths'
import { log } from '@/platform/log'
import { scheduler } from '@/platform/scheduler'
import { store } from '@/platform/store'
import { Sync_TARVO_LocalUserCourse } from '@/service/enrolments'
import { server } from '@/service/server'
import type { Trouble } from '../server/controls'
import {
  atPackage,
  chapter,
  comeAs,
  course,
  download,
  isDownloaded,
  listSameChapters,
  pass,
  until,
  useDownloads,
} from './support/downloads'
import { setOnline } from './support/phone'

const { phone, packagesAsked } = useDownloads()

describe('a download is not trapped', () => {
  it('by a form that fails slowly', async () => {
    await comeAs(7)
    const lists = server.Sync_TAVR_Chapter_Feedback
    vi.spyOn(server, 'Sync_TAVR_Chapter_Feedback').mockImplementation(async (inputs) => {
      const forms = (await lists(inputs)).Moodle_Chapter_Feedback
      // Puts a copy with the id 1 in front of every form, so that the failing form comes before
      // the real one: a list with 50101 becomes 1, 50101.
      return { Moodle_Chapter_Feedback: forms.flatMap((form) => [{ ...form, Moodle_FeedBack_Id: 1 }, form]) }
    })
    const ask = server.Sync_FeedBack_Question
    const spy = vi.spyOn(server, 'Sync_FeedBack_Question').mockImplementation(async (inputs) => {
      if (inputs.Moodle_FeedbackId !== 1) return ask(inputs)
      // Moves the clock on by three seconds before failing, so that the failure has used up time
      // as a slow call would.
      vi.setSystemTime(Date.now() + 3000)
      throw new Error('Too slow')
    })
    await StartCourseDownload(501)
    await pass(5)
    // Form 1 fails, 50101 gets its turn all the same, and form 1 is tried once more. No further
    // try may follow within the five seconds.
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
    // From now on the list lacks its first chapter, 50101, which is the one that cannot be
    // fetched. With it gone, the remaining three make the course complete.
    vi.spyOn(server, 'Sync_TAVR_Chapter_ALL').mockImplementation(async (inputs) => ({
      Moodle_ChapterList: (await ask(inputs)).Moodle_ChapterList.slice(1),
    }))
    // Long enough for the first rest of 30 seconds after a failure to pass.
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
      // Another course comes first and then the same one, so the open call may block neither the
      // queue nor a later call of the same kind.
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
    // Follows the cancel with no time in between. The end of the old call may arrive after this
    // start and must not undo it.
    await StartCourseDownload(501)
    await pass(5)
    expect(isDownloaded(501)).toBe(true)
  })

  it('by a connection that is gone without a word', async () => {
    await comeAs(7)
    phone.server.controls.trouble('GetScormContent', { slowMs: 600_000 })
    await StartCourseDownload(501)
    await until(() => packagesAsked().length)
    // Off and on again without a pause: the open call has to be ended by the change itself, since
    // its answer is ten minutes away.
    setOnline(false)
    setOnline(true)
    await until(() => isDownloaded(501))
  })

  // Each row gives the title, the trouble on the package call, what happens while it is open, and
  // the text the log must hold. The broken answer ends by itself, so nothing needs to happen
  // there.
  it.each<[what: string, trouble: Trouble, happen: () => unknown, text: string]>([
    ['a cancel', { slowMs: 600_000 }, () => CancelCourseDownload(501), 'The work was cancelled'],
    ['a removal', { slowMs: 600_000 }, () => RemoveCourse(501), 'The work was cancelled'],
    ['another trainee', { slowMs: 600_000 }, () => comeAs(8).then(() => download(505)), 'Another user has logged in'],
    ['a lost network', { slowMs: 600_000 }, () => [false, true].forEach(setOnline), 'The connection was lost'],
    ['a broken answer', { cutOff: true }, () => {}, 'The server could not be reached'],
  ])('by the end of a package on its way, of which the service hears why: %s', async (_, trouble, happen, text) => {
    const spy = vi.spyOn(log, 'server')
    // Picks the lines that give a reason for the end and leaves other log lines aside. As a
    // function it sees lines that were added later.
    const reasons = () => spy.mock.calls.filter(([, line]) => /reached|lost|cancelled|logged in/.test(line))
    await comeAs(7)
    phone.server.controls.trouble('GetScormContent', trouble)
    await StartCourseDownload(501)
    await until(() => packagesAsked().length)
    await happen()
    await until(() => reasons().length)
    // Gives a second report time to appear, as exactly one is expected.
    await pass(5)
    expect(reasons()).toEqual([['download-scorm', expect.stringContaining(text)]])
  })

  it('by a chapter that stands in two courses, whose package comes once', async () => {
    await comeAs(7)
    listSameChapters()
    // Makes the shared chapters known to 505 before 501 fetches them, so that both courses have to
    // learn that the packages have come.
    await RefreshCourse(505)
    await download(501)
    await download(505)
    expect(packagesAsked()).toEqual([50101, 50102, 50103, 50104])
  })

  it('by a database that fails for a moment', async () => {
    await comeAs(7)
    await StartCourseDownload(501)
    await until(() => packagesAsked().length === 4)
    // Fails only after all four packages were asked for, so it hits the work that follows them.
    const failing = vi.spyOn(store, 'numbers').mockImplementation(() => {
      throw new Error('disk I/O error')
    })
    // Waits until the failure has really been met and the work has stopped; restoring the store
    // earlier could let the download slip through undisturbed.
    await until(() => failing.mock.calls.length && !scheduler.units().length)
    failing.mockRestore()
    await pass(40)
    expect(isDownloaded(501)).toBe(true)
  })
})

it('a course that has expired for good is fetched no further, and the next one gets its turn', async () => {
  await comeAs(7)
  await download(503)
  const ask = server.Sync_TAVR_User_Course
  // Leaves the rows on the list but sets their validity to 0, for the course being fetched (501)
  // and the one already complete (503).
  vi.spyOn(server, 'Sync_TAVR_User_Course').mockImplementation(async (inputs) => ({
    TAVR_User_Course: (await ask(inputs)).TAVR_User_Course.map((row) =>
      [501, 503].includes(row.Moodle_Course_Id) ? { ...row, Validity: 0 } : row,
    ),
  }))
  // The folder goes first, so that the refresh at the end finds 503 without its package and could
  // be tempted to fetch it again.
  const expire = async () => {
    await deleteFolder(pathOf(chapter(50301)?.Directory ?? ''))
    await Sync_TARVO_LocalUserCourse()
    await RefreshCourseList()
  }
  // Both courses expire while 501 is at its second chapter; 50103 must then never be asked for.
  const spy = atPackage(50102, expire)
  for (const id of [501, 505]) await StartCourseDownload(id)
  await until(() => isDownloaded(505))
  await pass(5)
  expect(spy.mock.calls.map(([{ Moodle_ScormId }]) => Moodle_ScormId)).not.toContain(50103)
  // The one request is from the download at the start, before the folder was deleted.
  expect(packagesAsked().filter((id) => id === 50301)).toHaveLength(1)
  expect(course(501)).toMatchObject({ IsDownloading: false, IsDownloaded: false })
})
