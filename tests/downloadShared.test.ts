/*
 * Has trainees 7 and 8 take turns on one phone and checks what they share and what stays their
 * own. Packages are stored once for both, while tests, progress and the state of a download belong
 * to one trainee. comeAs switches between them, often while calls of the other are still open, and
 * the checks then read the state of whoever is logged in.
 */
import { describe, expect, it } from 'vitest'
import { CancelCourseDownload, StartCourseDownload } from '@/download/courses'
import { RefreshCourse } from '@/download/refreshCourse'
import { RefreshCourseList } from '@/download/refreshCourseList'
import { TriggerOfflineDataSync } from '@/download/syncUnits'
import { scheduler } from '@/platform/scheduler'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { SyncUnit } from '@/records/enumerations'
import { Moodle_Question_Test } from '@/records/tables'
import { learnedChapters } from '@/rules/completion'
import { bestScore } from '@/rules/quizzes'
import { DoLogout } from '@/service/account'
import { server } from '@/service/server'
import {
  atPackage,
  comeAs,
  course,
  download,
  finishWork,
  isDownloaded,
  pass,
  until,
  useDownloads,
} from './support/downloads'
import { setOnline } from './support/phone'

const { phone, packagesAsked } = useDownloads()

describe('trainees who share a phone', () => {
  it('share packages, each have their own tests, and find their download again', async () => {
    await comeAs(7)
    // Logs trainee 7 out while the first package of 502 is being fetched, so the download is left
    // unfinished.
    const spy = atPackage(50201, () => DoLogout())
    await StartCourseDownload(502)
    await until(() => session.userId() === 0)
    spy.mockRestore()
    await comeAs(8)
    await pass(5)
    // The unfinished download of trainee 7 must not go on under trainee 8.
    expect(scheduler.units()).toEqual([])

    await download(501)
    const packages = packagesAsked().length
    await comeAs(7)
    expect(course(502)).toMatchObject({ IsDownloading: true })
    setOnline(true)
    await until(() => isDownloaded(502))
    await StartCourseDownload(501)
    await until(() => isDownloaded(501) && !scheduler.units().length)
    // Everything asked for since trainee 7 came back has to belong to 502, as in 50203 / 100 cut
    // down to 502. The packages of 501 are already there from trainee 8.
    expect(
      packagesAsked()
        .slice(packages)
        .every((id) => Math.trunc(Number(id) / 100) === 502),
    ).toBe(true)
    // The table holds rows of both trainees side by side, told apart by Userid.
    expect(new Set(store.all(Moodle_Question_Test).map((question) => question.Userid))).toEqual(new Set([7, 8]))
  })

  it('each get what they did elsewhere, also when the packages were there before them', async () => {
    await comeAs(7)
    await download(501)
    await comeAs(8)
    // Both results go straight to the server and past the local tables, as if trainee 8 had worked
    // on another phone. The download has to fetch them, though no package is left to come.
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
    // The packages are there, but trainee 8 still lacks rows of their own; the slow chapter list
    // keeps the course in this state long enough to cancel it.
    expect(course(501)).toMatchObject({ IsDownloading: true })
    await CancelCourseDownload(501)
    // A second refresh must not start again what was just cancelled.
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
    // This refresh can be ended by the change of trainee; a rejection that nobody handles would
    // fail the test run.
    RefreshCourse(501).catch(() => {})
    // Both calls of trainee 7 must be open before trainee 8 logs in, or there would be nothing to
    // wait for.
    await until(() => controls.calls('Sync_TARVO_FAQ').length && controls.calls('Sync_TAVR_Chapter_ALL').length)
    await comeAs(8)
    await StartCourseDownload(501)
    await until(() => isDownloaded(501))
  })
})
