import { CourseLists, TARVO_LocalCourseStatus, TARVO_LocalUserCourse } from '@/records/tables/courses'
import { change, clear, put, putAll, remove } from './makers'

/** Nobody calls it yet. */
export const TARVO_LocalUserCourse_createorUpdate = put(TARVO_LocalUserCourse)
export const TARVO_LocalUserCourse_createorUpdateALL = putAll(TARVO_LocalUserCourse)
export const TARVO_LocalUserCourse_change = change(TARVO_LocalUserCourse)
export const TARVO_LocalUserCourse_Delete = clear(TARVO_LocalUserCourse)

export const TARVO_LocalUserCourse_StatuscreateorUpdate = put(TARVO_LocalCourseStatus)

export const CourseLists_createorUpdate = put(CourseLists)
export const CourseLists_change = change(CourseLists)
export const CourseLists_Delete = remove(CourseLists)
