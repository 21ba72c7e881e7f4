import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { TARVO_LocalUserCourse } from '@/records/tables'
import { activitiesOf } from '@/stored/activities'
import { systemInfo } from '@/stored/systemInfo'
import { isResting } from './patience'

interface DownloadStatus {
  /** What is being fetched, in words. */
  readonly Event: string
  /** Bytes of the course that are on the phone, and of all of it. */
  readonly Numerator: number
  readonly Denominator: number
}

const RESTING = 'Some of this course could not be fetched. It is tried again later.'
const PREPARING = 'Preparing resources. Depending on your network speed, this may take some time. Please be patient'

export function getdownloadStatus(Moodle_CourseId: number): DownloadStatus {
  const activities = activitiesOf(Moodle_CourseId)
  return {
    Event: isResting() ? RESTING : (currentOf(Moodle_CourseId) ?? waitingFor(Moodle_CourseId) ?? PREPARING),
    Numerator: store.number(sql`select sum(Size) from ${activities} where IsDownloaded`),
    Denominator: store.number(sql`select sum(Size) from ${activities}`),
  }
}

/** What is being fetched of the course. A quiz that is both practice and test is named as the test. */
function currentOf(courseId: number): string | undefined {
  const { Down_Moodle_Course, Down_Moodle_Activity, Down_Moodle_ActivityType } = systemInfo()
  if (Down_Moodle_Course !== courseId) return undefined
  const [current] = store.rows(
    sql`select Title, Name from ${activitiesOf(courseId)} where Size > 0 and Kind = ${Down_Moodle_ActivityType}
        and Activity = ${Down_Moodle_Activity} order by Title desc`,
  )
  return current && `Downloading ${current[0]}: ${current[1]}`
}

/** Courses come one after another. */
function waitingFor(courseId: number): string | undefined {
  const { Down_Moodle_Course } = systemInfo()
  const [other] = store.rows(
    sql`select CourseName from ${TARVO_LocalUserCourse}
        where Moodle_Course_Id = ${Down_Moodle_Course} and Moodle_Course_Id <> ${courseId} and IsDownloading`,
  )
  return other && `Waiting for “${other[0]}”, which is being downloaded`
}
