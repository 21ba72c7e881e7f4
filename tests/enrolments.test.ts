import { describe, expect, it, vi } from 'vitest'
import { TARVO_LocalUserCourse_createorUpdate } from '@/localdb/courses'
import { session } from '@/platform/session'
import { setting } from '@/platform/setting'
import { store } from '@/platform/store'
import { ValidityRange } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { InfoFieldData, TARVO_LocalUser, TARVO_LocalUserCourse, TARVO_SystemInfo } from '@/records/tables'
import { NULL_DATE_TIME } from '@/records/time'
import { DoLogin, DoLogout, SyncOnLogin } from '@/service/account'
import { CheckIfNewCourseEnrollment, CourseListIsAnothers, Sync_TARVO_LocalUserCourse } from '@/service/enrolments'
import { Sync_TARVO_UserExtension, TARVO_SystemInfo_ServerPath } from '@/service/user'
import { UpdateNextExpiry } from '@/stored/validity'
import { CREDENTIALS } from './support/credentials'
import { logIn, setOnline, usePhone } from './support/phone'

const phone = usePhone()

const courseIds = () =>
  store.all(TARVO_LocalUserCourse, sql`order by Moodle_Course_Id`).map((course) => course.Moodle_Course_Id)
const course = (id: number) => store.first(TARVO_LocalUserCourse, sql`where Moodle_Course_Id = ${id}`)

it('a logout is one also when the server has ended the session already', async () => {
  await logIn(7)
  phone.server.controls.reset()
  await DoLogout()
  expect(session.userId()).toBe(0)
})

it('a login that is to bring the courses and the record does not stand without them', async () => {
  const { controls } = phone.server
  controls.trouble('Sync_TARVO_UserExtension', { refuse: 'Not now' })
  await logIn(7)
  await expect(SyncOnLogin()).rejects.toThrow('Not now')
  expect(session.userId()).toBe(0)
  await expect(TARVO_SystemInfo_ServerPath()).rejects.toThrow('Please log in')

  await logIn(7)
  await SyncOnLogin()
  expect([session.userId(), courseIds().length, store.all(TARVO_LocalUser).length]).toEqual([7, 8, 1])
})

it('a login brings the courses also when the service does not tell when they last changed', async () => {
  phone.server.controls.trouble('GetEnrolledLastEnrollmentModification', { fail: true })
  await logIn(7)
  await SyncOnLogin()
  expect(courseIds()).toHaveLength(8)
  expect(await CheckIfNewCourseEnrollment()).toBe(true)
})

describe('refreshing the course list', () => {
  it('brings the trainee’s courses and keeps what the phone knows of each', async () => {
    await logIn(7)
    await Sync_TARVO_LocalUserCourse()
    expect(courseIds()).toEqual([135, 501, 502, 503, 504, 505, 507, 508])

    TARVO_LocalUserCourse_createorUpdate({ ...course(503), IsDownloaded: true })
    await logIn(8)
    await Sync_TARVO_LocalUserCourse()
    expect(courseIds()).toEqual([501, 503, 505, 506])
    expect(course(503)).toMatchObject({ IsDownloaded: true, IsDownloading: false })
    expect(course(501)).toMatchObject({ IsDownloaded: false, IsDownloading: false })
  })

  it('leaves the old list when the server fails on the way', async () => {
    await logIn(7)
    await Sync_TARVO_LocalUserCourse()
    for (const trouble of [{ fail: true }, { cutOff: true }, { refuse: 'Not now' }]) {
      phone.server.controls.trouble('Sync_TAVR_User_Course', trouble)
      await expect(Sync_TARVO_LocalUserCourse()).rejects.toThrow()
      expect(courseIds()).toHaveLength(8)
    }
  })

  it('counts each course’s validity from the refresh, and from each later hour online', async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-11-30T08:30:00') })
    await logIn(8)
    await Sync_TARVO_LocalUserCourse()
    expect(course(501)?.NextExpiryDate).toBe('2027-02-28 08:30:00')
    expect(course(506)?.NextExpiryDate).toBe('2026-11-30 08:30:00')
    vi.setSystemTime(new Date('2026-11-30T09:00:00'))
    UpdateNextExpiry()
    expect(course(501)?.NextExpiryDate).toBe('2027-02-28 09:00:00')
  })

  it('leaves the dates alone while offline', () => {
    setOnline(false)
    TARVO_LocalUserCourse_createorUpdate({ Validity: 3, ValidityRangeId: ValidityRange.days })
    UpdateNextExpiry()
    expect(store.first(TARVO_LocalUserCourse)?.NextExpiryDate).toBe(NULL_DATE_TIME)
  })
})

describe('noticing new enrolments', () => {
  it('asks for a refresh until there was one, after a change, and after another trainee’s', async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date() })
    const refresh = async () => {
      vi.advanceTimersByTime(5000)
      await Sync_TARVO_LocalUserCourse()
    }
    await logIn(7)
    expect(CourseListIsAnothers()).toBe(false)
    expect(await CheckIfNewCourseEnrollment()).toBe(true)
    await refresh()
    expect(phone.server.controls.calls('GetEnrolledLastEnrollmentModification')).toHaveLength(1)
    expect(await CheckIfNewCourseEnrollment()).toBe(false)

    vi.advanceTimersByTime(5000)
    phone.server.controls.enrol(7, 506)
    expect(await CheckIfNewCourseEnrollment()).toBe(true)
    await refresh()
    expect(courseIds()).toContain(506)
    expect(await CheckIfNewCourseEnrollment()).toBe(false)

    // A trainee without courses leaves an empty list, and a phone's clock may be wrong.
    for (const { Moodle_Course_Id } of store.all(TARVO_LocalUserCourse))
      phone.server.controls.unenrol(8, Moodle_Course_Id)
    await logIn(8)
    await refresh()
    vi.setSystemTime(Date.now() - 3_600_000)
    await logIn(7)
    expect(CourseListIsAnothers()).toBe(true)
    expect(await CheckIfNewCourseEnrollment()).toBe(true)
  })
})

describe('the user record', () => {
  it('is the one of the trainee who logged in last, with profile fields for each', async () => {
    await logIn(7)
    await Sync_TARVO_UserExtension()
    await logIn(8)
    await Sync_TARVO_UserExtension()
    await Sync_TARVO_UserExtension()
    expect(store.all(TARVO_LocalUser)).toMatchObject([{ UserId: 8, Country: 'Philippines' }])
    expect(new Set(store.all(InfoFieldData).map((field) => field.UserId))).toEqual(new Set([7, 8]))
    const perUser = store.all(InfoFieldData, sql`where UserId = 8`)
    expect(new Set(perUser.map((field) => field.FieldName)).size).toBe(perUser.length)
  })
})

describe('the session', () => {
  it('is not turned back, nor its data mixed up, by a late answer to the user before', async () => {
    await logIn(7)
    phone.server.controls.trouble('GetRequestDomain', { slowMs: 100 })
    const late = TARVO_SystemInfo_ServerPath()
    await vi.waitFor(() => expect(phone.server.controls.calls('GetRequestDomain')).toHaveLength(1))
    await logIn(8)
    await expect(late).rejects.toThrow()
    expect(session.userId()).toBe(8)
    expect(store.all(TARVO_SystemInfo)).toEqual([])
  })

  it('ends with a logout and is remembered otherwise, but a session that the server ended asks for a login', async () => {
    await logIn(7)
    session.restore()
    expect(session.user()).toEqual({ id: 7, roles: ['TARVO_User'] })
    phone.server.controls.reset()
    await expect(Sync_TARVO_LocalUserCourse()).rejects.toMatchObject({ name: 'NotLoggedIn' })
    expect(session.userId()).toBe(7)

    await logIn(7)
    await DoLogout()
    session.restore()
    expect(session.userId()).toBe(0)
  })

  it.each(['012345', ' 012 345', '０１２　３４５', '٠١٢٣٤٥', '۰۱۲۳۴۵'])('begins with the code %s', async (Token) => {
    expect(await DoLogin({ ...CREDENTIALS[7], Token })).toMatchObject({ IsValid: true })
    expect(phone.server.controls.calls('DoLogin')[0]?.inputs.Token).toBe('12345')
  })

  it('is nobody’s after a refused login, also when another one’s was accepted without the phone hearing of it', async () => {
    phone.server.controls.trouble('DoLogin', { cutOff: true })
    await expect(DoLogin(CREDENTIALS[7])).rejects.toThrow()
    expect(await DoLogin({ ...CREDENTIALS[8], Password: 'wrong' })).toMatchObject({ IsValid: false })
    expect(session.userId()).toBe(0)
  })

  it('does not begin with an answer that names nobody, also on a phone that knows a trainee', async () => {
    vi.stubGlobal('fetch', async () => Response.json({ IsValid: true }))
    await expect(DoLogin(CREDENTIALS[8])).rejects.toThrow('The server has a problem')
    session.become({ id: 7, roles: ['TARVO_User'] })
    await expect(DoLogin(CREDENTIALS[8])).rejects.toThrow('The server has a problem')
  })

  it('lasts when an answer leaves out the roles, or cannot be read, and opens a phone that has stored such a one', async () => {
    const fetchWell = fetch
    const answerAs = (user: string) =>
      vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
        const response = await fetchWell(...request)
        return new Response(response.body, { headers: { 'X-User': user } })
      })
    await logIn(7)
    for (const unreadable of ['{"roles":["TARVO_User"]}', '{"id":7,"roles":7}', 'null', '7 TARVO_User']) {
      answerAs(unreadable)
      await expect(TARVO_SystemInfo_ServerPath()).rejects.toThrow('The server has a problem')
    }
    answerAs('{"id":7}')
    await TARVO_SystemInfo_ServerPath()
    session.restore()
    expect(session.user()).toEqual({ id: 7, roles: ['TARVO_User'] })

    setting.set('session', '{"id":7}')
    session.restore()
    expect(session.user()).toEqual({ id: 7, roles: ['TARVO_User'] })
    setting.set('session', '7')
    session.restore()
    expect(session.userId()).toBe(0)
  })
})
