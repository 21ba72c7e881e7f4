import { beforeEach, describe, expect, it, vi } from 'vitest'
import { RefreshCourseList } from '@/download/refreshCourseList'
import { ChapterAvailability_createorUpdate } from '@/localdb/availability'
import { TARVO_LocalUserCourse_createorUpdate } from '@/localdb/courses'
import { IsCourseOpen } from '@/overviews/courseList'
import { serviceClock } from '@/platform/serviceClock'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { InfoFieldData, ModuleAvailability, TARVO_LocalUser, TARVO_LocalUserCourse } from '@/records/tables'
import { NULL_DATE_TIME, now } from '@/records/time'
import { DoLogin } from '@/service/account'
import { Sync_Availability, UpdateAvailability } from '@/service/availability'
import { Sync_TARVO_LocalUserCourse } from '@/service/enrolments'
import { server } from '@/service/server'
import { DoubtEmptyProfile } from '@/service/user'
import { activeRule } from '@/stored/availability'
import { systemInfo } from '@/stored/systemInfo'
import { CREDENTIALS } from './support/credentials'
import { setOnline, usePhone } from './support/phone'

const phone = usePhone()

const courseIds = () => store.numbers(sql`select Moodle_Course_Id from ${TARVO_LocalUserCourse} order by 1`)
const course = (id: number) => store.first(TARVO_LocalUserCourse, sql`where Moodle_Course_Id = ${id}`)

/** As after weeks without a network. */
function haveOldCourses(ids = [501, 503]) {
  for (const id of ids) {
    TARVO_LocalUserCourse_createorUpdate({ ...course(id), IsDownloaded: true, NextExpiryDate: NULL_DATE_TIME })
  }
}

beforeEach(async () => {
  vi.restoreAllMocks()
  vi.useFakeTimers({ toFake: ['Date'], now: new Date() })
  await DoLogin(CREDENTIALS[7])
  await Sync_TARVO_LocalUserCourse()
  haveOldCourses()
})

it('a course that has expired offline is open again as soon as there is a network', () => {
  setOnline(false)
  expect(IsCourseOpen(501)).toBe(false)
  setOnline(true)
  expect(IsCourseOpen(501)).toBe(true)
  expect(IsCourseOpen(999)).toBe(false)
})

describe('opening the list', () => {
  /** What is there of all that an opening brings. */
  const brought = () => ({
    expiry: course(501)?.NextExpiryDate !== NULL_DATE_TIME,
    list: courseIds().includes(506),
    coursesWithRules: store.number(sql`select count(distinct MoodleCourseId) from ${ModuleAvailability}`),
    user: store.exists(sql`select 1 from ${TARVO_LocalUser}`),
    fields: store.exists(sql`select 1 from ${InfoFieldData}`),
    domain: systemInfo().ServerPath !== '',
  })
  const all = { expiry: true, list: true, coursesWithRules: 2, user: true, fields: true, domain: true }

  it.each([
    ['GetEnrolledLastEnrollmentModification', { list: false }],
    ['Sync_TAVR_User_Course', { list: false }],
    ['Sync_Availability', { coursesWithRules: 1 }],
    ['Sync_TARVO_UserExtension', { user: false, fields: false }],
    ['UpdateInfoField', { fields: false }],
    ['GetRequestDomain', { domain: false }],
  ] as const)('when %s fails, only that is left out, and comes at the next opening', async (action, missing) => {
    phone.server.controls.enrol(7, 506)
    phone.server.controls.trouble(action, { fail: true })
    await RefreshCourseList().catch(() => {})
    await vi.waitFor(() => expect(brought()).toEqual({ ...all, ...missing }))
    haveOldCourses()
    await RefreshCourseList()
    expect(brought()).toEqual(all)
  })

  it('asks for a profile that came empty at the next start, and once at each for one that is empty', async () => {
    const ask = vi.spyOn(server, 'UpdateInfoField').mockResolvedValue({ InfoField_list: [] })
    for (const asked of [1, 2]) {
      DoubtEmptyProfile()
      await RefreshCourseList()
      await RefreshCourseList()
      expect(ask).toHaveBeenCalledTimes(asked)
    }
    ask.mockRestore()
    for (const _ of [1, 2]) {
      DoubtEmptyProfile()
      await RefreshCourseList()
      expect(brought().fields).toBe(true)
    }
    expect(phone.server.controls.calls('UpdateInfoField')).toHaveLength(1)
  })

  it('asks for the rules of a few courses at a time, and not again while it does', async () => {
    haveOldCourses(courseIds())
    const asked: number[] = []
    let [open, most] = [0, 0]
    const ask = server.Sync_Availability
    vi.spyOn(server, 'Sync_Availability').mockImplementation(async (inputs) => {
      asked.push(inputs.MoodleCourseId)
      most = Math.max(most, ++open)
      return ask(inputs).finally(() => open--)
    })
    await Promise.all([UpdateAvailability([]), UpdateAvailability([])])
    expect(asked.sort()).toEqual(courseIds())
    expect(most).toBeLessThan(4)
  })

  it('asks for the rules of all courses in the end, where a slow service ends each round early', async () => {
    haveOldCourses(courseIds())
    vi.useFakeTimers({ toFake: ['performance'] })
    const ask = vi.spyOn(server, 'Sync_Availability').mockImplementation(async () => {
      vi.advanceTimersByTime(30_000)
      return { ModuleAvailabilityList: [] }
    })
    for (const _ of [1, 2, 3]) await UpdateAvailability([])
    expect(new Set(ask.mock.calls.map(([{ MoodleCourseId }]) => MoodleCourseId)).size).toBe(courseIds().length)
  })

  it('ends within minutes, also when nothing is ever answered', async () => {
    haveOldCourses(courseIds())
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
    vi.stubGlobal('fetch', (_: string, { signal }: { signal: AbortSignal }) => {
      return new Promise((_, reject) => signal.addEventListener('abort', reject))
    })
    const start = performance.now()
    const opening = RefreshCourseList().then(
      () => 'answered',
      () => 'given up',
    )
    const time = setInterval(() => vi.advanceTimersByTime(10_000), 1)
    expect(await opening).toBe('given up')
    clearInterval(time)
    expect(performance.now() - start).toBeLessThanOrEqual(400_000)
  })

  it('writes only the rules that have changed', async () => {
    await RefreshCourseList()
    const rules = () => store.all(ModuleAvailability, sql`order by Id`)
    const [first, ...others] = rules()
    ChapterAvailability_createorUpdate({ ...first, Availability: new Uint8Array([1]) })
    haveOldCourses()
    await RefreshCourseList()
    expect(rules()).toEqual([{ ...first, LastUpdatedOn: now() }, ...others])
  })

  it('has one rule for each activity, the last in force, and no news where the service sends several', async () => {
    const rule = (text: string, IsActive = true) => ({
      ...ModuleAvailability.initial,
      ActivityTypeId: ActivityType.quiz,
      MoodleCourseId: 501,
      ChapterId: '50151',
      Availability: new TextEncoder().encode(text),
      IsActive,
    })
    const ask = vi.spyOn(server, 'Sync_Availability')
    for (const ModuleAvailabilityList of [
      [rule('lifted', false)],
      [rule('one'), rule('other'), rule('lifted', false)],
    ]) {
      ask.mockResolvedValue({ ModuleAvailabilityList })
      expect(await Sync_Availability(501)).toBe(true)
      expect(await Sync_Availability(501)).toBe(false)
    }
    expect(activeRule(501, ActivityType.quiz, '50151')?.Availability).toEqual(rule('other').Availability)
  })

  it('asks once more after a list that lacks courses, and keeps them until it has been empty for an hour', async () => {
    const { TAVR_User_Course: courses } = await server.Sync_TAVR_User_Course({ Userid: 7 })
    const ask = vi.spyOn(server, 'Sync_TAVR_User_Course')
    let time = serviceClock.now()
    vi.spyOn(serviceClock, 'now').mockImplementation(() => time)
    const answers = [
      { wrong: [[], []], minutes: 59, left: courses.length },
      { wrong: [[], []], minutes: 61, left: 0 },
      { wrong: [courses.slice(1)], minutes: 0, left: courses.length - 1 },
    ]
    for (const { wrong, minutes, left } of answers) {
      vi.advanceTimersByTime(5000)
      phone.server.controls.enrol(7, 501)
      for (const TAVR_User_Course of wrong) {
        ask.mockResolvedValueOnce({ TAVR_User_Course })
        await RefreshCourseList()
        time += minutes * 60_000
      }
      expect(courseIds()).toHaveLength(left)
      await RefreshCourseList()
      expect(courseIds()).toHaveLength(courses.length)
    }
    ask.mockClear()
    await RefreshCourseList()
    expect(ask).not.toHaveBeenCalled()
  })
})
