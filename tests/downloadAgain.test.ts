/*
 * Removes a course at awkward moments and checks what is left of it, then checks that stored
 * questions and choices survive a refresh that brings less than before. The tests log a trainee in
 * with comeAs, start a download, disturb it through a spy or the server's controls, and wait until
 * the scheduler is idle or the course is there. The result is read from the stored files, the
 * tables and the list of packages asked for. Chapter ids carry their course: 50102 is the second
 * chapter of course 501.
 */
import { describe, expect, it, vi } from 'vitest'
import { StartCourseDownload } from '@/download/courses'
import { RefreshCourse } from '@/download/refreshCourse'
import { RefreshCourseList } from '@/download/refreshCourseList'
import { RemoveCourse } from '@/download/removeCourse'
import { log } from '@/platform/log'
import { scheduler } from '@/platform/scheduler'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import {
  Moodle_Answer_Practice,
  Moodle_Chapter,
  Moodle_FeedBack_Answer,
  Moodle_FeedBack_Question,
  Moodle_Question_Practice,
} from '@/records/tables'
import {
  Sync_TARVO_Answer_Feedback,
  Sync_TARVO_Answer_Practice,
  Sync_TARVO_Question_Feedback,
  Sync_TARVO_Question_Practice,
} from '@/service/questions'
import { server } from '@/service/server'
import { atPackage, comeAs, course, download, emptyOnce, pass, until, useDownloads } from './support/downloads'
import { files } from './support/phone'

const { phone, packagesAsked } = useDownloads()

describe('a course that is removed', () => {
  it('in the middle of a package leaves no files, and comes whole the next time', async () => {
    await comeAs(7)
    // The removal runs while package 50102 is being fetched, after 50101 had its turn, so it meets
    // both a finished package and one under way.
    const spy = atPackage(50102, () => RemoveCourse(501))
    await StartCourseDownload(501)
    // Exactly two calls means 50101 and 50102; a third one would show that the download went on
    // after the removal. The idle scheduler shows that the interrupted unit has ended, too.
    await until(() => spy.mock.calls.length === 2 && !scheduler.units().length)
    await pass(5)
    expect(files.paths().filter((path) => path.includes('SCORM'))).toEqual([])
    // Without this, the next download would remove the course again as soon as it reached 50102.
    spy.mockRestore()
    await download(501)
    expect(store.all(Moodle_Chapter)).toHaveLength(4)
  })

  it.each(['scorm fetched', '.zip is saved', 'zip is unzipped', 'zip file deleted'])(
    'right after "%s" leaves no files either',
    async (step) => {
      await comeAs(7)
      const removed: Promise<unknown>[] = []
      // The log serves as a hook: the removal starts at the very moment the step is reported. The
      // length check keeps it to one removal, though several packages may report the same step.
      vi.spyOn(log, 'server').mockImplementation((_, text) => {
        if (text.includes(step) && !removed.length) removed.push(RemoveCourse(501))
      })
      await StartCourseDownload(501)
      await until(() => removed.length > 0 && !scheduler.units().length)
      // The hook cannot wait for the removal, so its promise was kept; a removal that fails makes
      // the test fail here.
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
    // Taken after both logins, so the comparison below shows just what the refresh of the list
    // asks for.
    const packages = packagesAsked()
    await RefreshCourseList()
    await pass(5)
    expect(packagesAsked()).toEqual(packages)
    // It was trainee 8 who removed the course, but trainee 7 is logged in now: the removal holds
    // for both.
    expect(course(501)).toMatchObject({ IsDownloading: false, IsDownloaded: false })
  })

  it('comes again when that is tapped before all of it has gone', async () => {
    await comeAs(7)
    await download(501)
    // Not awaited on purpose, so that the new download meets a removal still at work. It is
    // awaited before the count, because chapters deleted late would otherwise go unnoticed.
    const removal = RemoveCourse(501)
    await download(501)
    await removal
    expect(store.all(Moodle_Chapter)).toHaveLength(4)
  })

  it('while its lists come has none of them for good', async () => {
    await comeAs(7)
    const ask = server.Sync_TAVR_Chapter_Practice_ALL
    // The course goes after the refresh has asked for this list but before the answer arrives, so
    // the answer belongs to a course that is already removed.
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
    // A function, so that the second call reads the table anew. Comparing ids instead of a count
    // also notices when one row has taken the place of another.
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
    // Begun while the course has not come yet, and awaited only after the complete count was
    // taken, so that choices lost through its answer show up in the second count.
    const late = refresh(50101)
    await download(501)
    const count = () => store.number(sql`select count(*) from ${choices}`)
    const complete = count()
    await late
    expect(count()).toBe(complete)
  })
})
