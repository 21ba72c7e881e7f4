import { FixUnfinishedCourses } from '@/download/courses'
import { CoursesPartlyThere, coursesWithParts } from '@/download/presence'
import { TriggerOfflineDataSync, UploadProgress } from '@/download/syncUnits'
import { orLog } from '@/platform/log'
import { isOnline } from '@/platform/network'
import { store } from '@/platform/store'
import { boolean, dateTime, integer, long, record, text } from '@/records/columns'
import { SyncUnit } from '@/records/enumerations'
import { sql } from '@/records/sql'
import type { RowOf } from '@/records/table'
import { TARVO_LocalUserCourse } from '@/records/tables'
import { now } from '@/records/time'
import { UpdateAvailability } from '@/service/availability'
import {
  CheckIfNewCourseEnrollment,
  CourseListIsAnothers,
  IsCourseListMissing,
  Sync_TARVO_LocalUserCourse,
} from '@/service/enrolments'
import { CheckIfFaqLoaded } from '@/service/faq'
import { RefreshProfile } from '@/service/user'
import { isCourseDownloading } from '@/stored/downloadState'
import { systemInfo } from '@/stored/systemInfo'
import { UpdateNextExpiry } from '@/stored/validity'

/** Without its picture: the list is read anew at each step of a download. */
const ListedCourse = record({
  Moodle_Course_Id: long,
  CourseName: text(),
  IsDownloading: boolean,
  IsDownloaded: boolean,
  Type: text(),
  Size: long,
  NextExpiryDate: dateTime,
  Validity: integer,
})
export type ListedCourse = RowOf<typeof ListedCourse>

/** What the list of courses shows. */
export interface CourseList {
  /** The trainee's own courses have yet to come. Any that are stored are another's, and nobody else's to see. */
  readonly IsMissing: boolean
  readonly courses: readonly ListedCourse[]
  /** The course that is being fetched. Others that are marked as downloading wait for it. */
  readonly current: number
  readonly partlyThere: readonly number[]
}

const listed = sql`
  select Moodle_Course_Id, CourseName, IsDownloading, IsDownloaded, Type, Size, NextExpiryDate, Validity from ${TARVO_LocalUserCourse}
  order by CourseName = '', CourseName`

const asItIs = (course: ListedCourse): ListedCourse => ({
  ...course,
  IsDownloading: course.IsDownloading && isCourseDownloading(course.Moodle_Course_Id),
})

export function ReadCourseList(): CourseList {
  const IsMissing = IsCourseListMissing()
  return {
    IsMissing,
    courses: IsMissing ? [] : store.all(ListedCourse, listed).map(asItIs),
    current: systemInfo().Down_Moodle_Course,
    partlyThere: CoursesPartlyThere(),
  }
}

/** Whether the list lets the trainee into the course, once it has opened. */
export function IsCourseOpen(courseId: number): boolean {
  if (CourseListIsAnothers()) return false
  const isValid = () =>
    store.exists(
      sql`select 1 from ${TARVO_LocalUserCourse} where Moodle_Course_Id = ${courseId} and NextExpiryDate > ${now()}`,
    )
  if (isValid()) return true
  UpdateNextExpiry()
  return isValid()
}

/**
 * What the list of courses asks the server for when it opens. Only a failure of the list itself is the trainee's to know:
 * all else is asked for again the next time, and holds up nothing.
 */
export async function RefreshCourseList() {
  if (!isOnline()) return
  UploadProgress()
  // Whoever comes back after weeks offline goes on at once, whatever the server says to the rest.
  UpdateNextExpiry()
  if (!CheckIfFaqLoaded()) TriggerOfflineDataSync({ SyncUnitId: SyncUnit.fAQ })
  await Promise.all([refreshCourses(), orLog('RefreshProfile', RefreshProfile())])
}

async function refreshCourses() {
  try {
    if (await CheckIfNewCourseEnrollment()) await Sync_TARVO_LocalUserCourse()
  } finally {
    // An old list is as good for that, unless it is the trainee's before.
    if (!CourseListIsAnothers()) await Promise.all([refreshRules(), FixUnfinishedCourses()])
  }
}

/** What a new rule waits for may be new, too. A download asks for the rules itself, before its lists. */
async function refreshRules() {
  const withParts = coursesWithParts().filter((id) => !isCourseDownloading(id))
  if (await UpdateAvailability(withParts)) await FixUnfinishedCourses()
}
