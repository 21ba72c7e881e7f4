import { TARVO_LocalUserCourse_createorUpdateALL, TARVO_LocalUserCourse_Delete } from '@/localdb/courses'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { orNull, type Sql, sql } from '@/records/sql'
import { TARVO_LocalUserCourse, TARVO_SystemInfo } from '@/records/tables'
import { NULL_DATE_TIME } from '@/records/time'
import { activitiesOf } from './activities'
import { server } from './server'
import { systemInfo, TARVO_SystemInfo_LastCourseSync } from './systemInfo'
import { UpdateNextExpiry } from './validity'

/** Replaces the phone's courses with the logged-in user's enrolments. What is on the phone of each course stays known. */
export async function Sync_TARVO_LocalUserCourse(IsTest = false) {
  const ask = IsTest ? server.Sync_TAVR_Test : server.Sync_TAVR_User_Course
  const { TAVR_User_Course: courses } = await ask({ Userid: session.userId() })
  store.atomically(() => {
    const refreshed = courses.map((course) => ({ ...course, ...downloadState(course.Moodle_Course_Id) }))
    TARVO_LocalUserCourse_Delete()
    TARVO_LocalUserCourse_createorUpdateALL(refreshed)
    UpdateNextExpiry()
    if (courses.length) TARVO_SystemInfo_LastCourseSync()
  })
}

function downloadState(courseId: number) {
  const stored = store.first(
    TARVO_LocalUserCourse,
    sql`where Moodle_Course_Id = ${courseId} order by IsDownloading, IsDownloaded`,
  )
  if (!stored) return stateOfParts(courseId)
  return { IsDownloading: stored.IsDownloading, IsDownloaded: stored.IsDownloaded }
}

/** A course can be on the phone while another trainee's list does not name it. */
function stateOfParts(courseId: number) {
  const exists = (condition: Sql) => store.exists(sql`select 1 from ${activitiesOf(courseId)} where ${condition}`)
  const isMissing = exists(sql`not IsDownloaded`)
  return {
    IsDownloading: isMissing && systemInfo().Down_Moodle_Course === courseId,
    IsDownloaded: !isMissing && exists(sql`IsDownloaded`),
  }
}

const firstSync = (rows: ReturnType<typeof sql>) =>
  store.first(TARVO_SystemInfo, rows)?.LastCourseSync ?? NULL_DATE_TIME

/** Whether somebody else's refresh was the last one, so that the courses on the phone are not the logged-in user's. */
export function CourseListIsAnothers(): boolean {
  const others = sql`where UserId is not ${orNull(session.userId())} order by LastCourseSync desc`
  return firstSync(others) >= systemInfo().LastCourseSync
}

/** Whether the list has to be refreshed: the server knows of a change since then, or the list is another user's. */
export async function CheckIfNewCourseEnrollment(): Promise<boolean> {
  const { DateTime } = await server.GetEnrolledLastEnrollmentModification({ UserId: session.userId() })
  return DateTime > firstSync(sql`order by LastCourseSync`) || CourseListIsAnothers()
}
