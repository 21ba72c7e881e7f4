import { useQuery } from '@/platform/page/query'
import { bytes, record } from '@/records/columns'
import { sql } from '@/records/sql'
import { TARVO_LocalUserCourse } from '@/records/tables'

export const useCoursePicture = (courseId: () => number) =>
  useQuery(
    record({ CourseImage: bytes }),
    () => sql`select CourseImage from ${TARVO_LocalUserCourse} where Moodle_Course_Id = ${courseId()}`,
  )
