import { isResting } from '@/download/patience'
import { CoursesPartlyThere } from '@/download/presence'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { part, type RowOf } from '@/records/table'
import { TARVO_LocalUserCourse } from '@/records/tables'
import { now } from '@/records/time'
import { CourseListIsAnothers, IsCourseListMissing } from '@/service/enrolments'
import { isCourseDownloading } from '@/stored/downloadState'
import { systemInfo } from '@/stored/systemInfo'
import { UpdateNextExpiry } from '@/stored/validity'

/** Without its picture: the list is read anew at each step of a download. */
const ListedCourse = part(
  TARVO_LocalUserCourse,
  'Moodle_Course_Id',
  'CourseName',
  'IsDownloading',
  'IsDownloaded',
  'Type',
  'Size',
  'NextExpiryDate',
  'Validity',
)
export type ListedCourse = RowOf<typeof ListedCourse>

/** What the list of courses shows. */
export interface CourseList {
  /** The trainee's own courses have yet to come. Any that are stored are another's, and nobody else's to see. */
  readonly IsMissing: boolean
  readonly courses: readonly ListedCourse[]
  /** The course that is being fetched. Others that are marked as downloading wait for it. */
  readonly current: number
  /** What could not be fetched waits to be tried again. */
  readonly IsResting: boolean
  readonly partlyThere: readonly number[]
}

const asItIs = (course: ListedCourse): ListedCourse => ({
  ...course,
  IsDownloading: course.IsDownloading && isCourseDownloading(course.Moodle_Course_Id),
})

export function ReadCourseList(): CourseList {
  const IsMissing = IsCourseListMissing()
  return {
    IsMissing,
    courses: IsMissing ? [] : store.all(ListedCourse, sql`order by CourseName = '', CourseName`).map(asItIs),
    current: systemInfo().Down_Moodle_Course,
    IsResting: isResting(),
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
