import { TARVO_LocalUserCourse_createorUpdateALL, TARVO_LocalUserCourse_Delete } from '@/localdb/courses'
import { passOnPlatformFailure } from '@/platform/errors'
import { tell } from '@/platform/events'
import { log } from '@/platform/log'
import { isOnline } from '@/platform/network'
import { session } from '@/platform/session'
import { setting } from '@/platform/setting'
import { store } from '@/platform/store'
import { type Sql, sql } from '@/records/sql'
import { CourseLists, TARVO_LocalUserCourse } from '@/records/tables'
import { toWireTime } from '@/records/time'
import { activitiesOf } from '@/stored/activities'
import { emptySince, isEmptyForLong } from '@/stored/emptyLists'
import { TARVO_SystemInfo_LastCourseSync } from '@/stored/systemInfo'
import { noteUnlisted, unlistedCourses } from '@/stored/unlistedCourses'
import { UpdateNextExpiry } from '@/stored/validity'
import { server } from './server'

/** Replaces the phone's courses with the logged-in user's enrolments. What is on the phone of each course stays known. */
export async function Sync_TARVO_LocalUserCourse(IsTest = false) {
  const list = await listOrDoubt()
  const ask = IsTest ? server.Sync_TAVR_Test : server.Sync_TAVR_User_Course
  const { TAVR_User_Course: courses } = await ask({ Userid: session.userId() })
  const isMissing = (id: number) => !courses.some((course) => course.Moodle_Course_Id === id)
  store.atomically(() => {
    if (!isBelieved(courses)) {
      setting.set(LIST, `${session.userId()} empty since ${listEmptySince()}`)
      return
    }
    // A wrong answer must not hide courses until the next change.
    const isDoubtful = !CourseListIsAnothers() && courseIds(sql`true`).some(isMissing)
    const refreshed = courses.map((course) => ({ ...course, ...downloadState(course.Moodle_Course_Id) }))
    noteUnlisted([...unlistedCourses(), ...courseIds(sql`IsDownloading or IsDownloaded`)].filter(isMissing))
    TARVO_LocalUserCourse_Delete()
    TARVO_LocalUserCourse_createorUpdateALL(refreshed)
    UpdateNextExpiry()
    if (courses.length) TARVO_SystemInfo_LastCourseSync()
    setting.set(LIST, isDoubtful ? inDoubt() : list)
  })
  tell('refreshed', {})
}

/** Whether a list that has come may take the place of the stored one, without which the trainee has no courses offline. */
const isBelieved = (courses: readonly unknown[]) =>
  courses.length > 0 || CourseListIsAnothers() || isEmptyForLong(listEmptySince()) || !courseIds(sql`true`).length

const courseIds = (condition: Sql) =>
  store.numbers(sql`select Moodle_Course_Id from ${TARVO_LocalUserCourse} where ${condition}`)

function downloadState(courseId: number) {
  const stored = store.first(
    TARVO_LocalUserCourse,
    sql`where Moodle_Course_Id = ${courseId} order by IsDownloading, IsDownloaded`,
  )
  if (!stored) return stateOfParts(courseId)
  const { IsDownloading, IsDownloaded } = stored
  // The trainee before may have given up what only they lacked of a complete course.
  if (!IsDownloading && !IsDownloaded && CourseListIsAnothers()) return stateOfParts(courseId)
  return { IsDownloading, IsDownloaded }
}

/**
 * A course that is back on the list, after another trainee's or a wrong one, is as it was. Of one that was removed, other
 * trainees' tests are left, but nobody's note that its lists have come.
 */
function stateOfParts(courseId: number) {
  const exists = (condition: Sql) => store.exists(sql`select 1 from ${activitiesOf(courseId)} where ${condition}`)
  const isListed = store.exists(sql`select 1 from ${CourseLists} where Moodle_Course_Id = ${courseId}`)
  const IsDownloaded = isListed && exists(sql`IsDownloaded`) && !exists(sql`not IsDownloaded`)
  return { IsDownloaded, IsDownloading: !IsDownloaded && unlistedCourses().includes(courseId) }
}

/**
 * Whose list is on the phone, and the server's own time of that trainee's last enrolment change when it was asked for.
 * The phone's clock and time zone have no say in it.
 */
const LIST = 'courseList'

/** While the server answers with an empty list, the time when that began stands there. */
const listEmptySince = () => emptySince(/ empty since (\d+)/.exec(setting.get(LIST) ?? '')?.[1])

async function currentList(): Promise<string> {
  const UserId = session.userId()
  const { DateTime } = await server.GetEnrolledLastEnrollmentModification({ UserId })
  return `${UserId} ${toWireTime(DateTime)}`
}

/** In the place of that time, so that the list is asked for again at the next opening. */
const inDoubt = () => `${session.userId()} in doubt`

/** Where the service does not tell the time, the courses come all the same. */
async function listOrDoubt(): Promise<string> {
  const checkUser = session.watch()
  try {
    return await currentList()
  } catch (error) {
    passOnPlatformFailure(error)
    checkUser()
    if (!isOnline()) throw error
    log.error('GetEnrolledLastEnrollmentModification', error)
    return inDoubt()
  }
}

/**
 * Whether the courses on the phone are another user's. A list that an earlier version of the client stored bears no note;
 * it counts as the user's own.
 */
export function CourseListIsAnothers(): boolean {
  const list = setting.get(LIST)
  return list !== undefined && !list.startsWith(`${session.userId()} `)
}

/** Whether the user's own courses have never come onto the phone, so that nobody knows of any. */
export const IsCourseListMissing = () =>
  CourseListIsAnothers() || (setting.get(LIST) === undefined && !courseIds(sql`true`).length)

/**
 * Whether the list has to be refreshed: it is empty or another user's, or the server knows of a change since then. The
 * refresh asks for the time of that change itself, so only a list that may do is worth a call.
 */
export const CheckIfNewCourseEnrollment = async () =>
  !courseIds(sql`true`).length || CourseListIsAnothers() || (await currentList()) !== setting.get(LIST)
