import { setTimeout as wait } from 'node:timers/promises'
import { beforeAll, beforeEach, type MockInstance, vi } from 'vitest'
import { StartCourseDownload } from '@/download/courses'
import { startBackgroundWork } from '@/engine/backgroundWork'
import { scheduler } from '@/platform/scheduler'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { Moodle_Chapter, TARVO_LocalUserCourse } from '@/records/tables'
import { Sync_TARVO_LocalUserCourse } from '@/service/enrolments'
import { server } from '@/service/server'
import { logIn, usePhone } from './phone'

/** For each test an empty phone that downloads by itself, in a time that only the test lets pass. */
export function useDownloads() {
  const phone = usePhone()
  beforeAll(startBackgroundWork)
  beforeEach(() => {
    vi.restoreAllMocks()
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now: new Date() })
  })

  /** What was asked for of a course's content, in order. */
  const asked = () =>
    phone.server.controls
      .calls()
      .filter(({ action }) => /Scorm|Question|Answer/.test(action))
      .map(({ action, inputs }) => `${action} ${Object.values(inputs)}`)

  const packagesAsked = () => phone.server.controls.calls('GetScormContent').map(({ inputs }) => inputs.Moodle_ScormId)

  return { phone, asked, packagesAsked }
}

export async function comeAs(trainee: 7 | 8) {
  await logIn(trainee)
  await Sync_TARVO_LocalUserCourse()
}

export const course = (id: number) => store.first(TARVO_LocalUserCourse, sql`where Moodle_Course_Id = ${id}`)
export const isDownloaded = (id: number) => course(id)?.IsDownloaded
export const chapter = (id: number) => store.first(Moodle_Chapter, sql`where Moodle_ScormId = ${id}`)

export async function until(isSo: () => unknown) {
  while (!isSo()) await wait(2)
}

export async function download(id: number) {
  await StartCourseDownload(id)
  await until(() => isDownloaded(id))
}

export async function finishWork() {
  await wait(2)
  while (navigator.onLine && scheduler.units().length) await wait(2)
}

/** Lets the phone's time pass, in which its work takes none. */
export async function pass(seconds: number) {
  for (let second = 0; second < seconds; second++) {
    await finishWork()
    vi.advanceTimersByTime(1000)
  }
  await finishWork()
}

/** Runs the step each time the phone asks for this package, before the server hears of it. */
export function atPackage(scormId: number, step: () => unknown) {
  const ask = server.GetScormContent
  return vi.spyOn(server, 'GetScormContent').mockImplementation(async (inputs, ...others) => {
    if (inputs.Moodle_ScormId === scormId) await step()
    return ask(inputs, ...others)
  })
}

/** The server's next answer to the call is this one. */
export const emptyOnce = (action: keyof typeof server, empty: object) =>
  (vi.spyOn(server, action) as unknown as MockInstance<() => Promise<object>>).mockResolvedValueOnce(empty)

/** Until then the server's courses lack their first chapter, and their rules are others. */
export function addFirstChapter(isAdded: () => boolean) {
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
export function listSameChapters() {
  const ask = server.Sync_TAVR_Chapter_ALL
  vi.spyOn(server, 'Sync_TAVR_Chapter_ALL').mockImplementation(async (inputs) => {
    const chapters = (await ask({ MoodleCourseId: 501 })).Moodle_ChapterList
    return { Moodle_ChapterList: chapters.map((row) => ({ ...row, Moodle_Course_Id: inputs.MoodleCourseId })) }
  })
}
