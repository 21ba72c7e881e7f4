import { DoLogin, DoLogout } from '@/coreservices/account'
import { CheckIfNewCourseEnrollment, CourseListIsAnothers, Sync_TARVO_LocalUserCourse } from '@/coreservices/courseList'
import { TARVO_SystemInfo_ServerPath } from '@/coreservices/systemInfo'
import { Sync_TARVO_UserExtension } from '@/coreservices/user'
import { UpdateNextExpiry } from '@/coreservices/validity'
import { session } from '@/platform/session'
import { store } from '@/platform/store'

/** Everything that the page can ask of the engine. */
export const api = {
  user: session.user,
  rows: store.rows,
  DoLogin,
  DoLogout,
  Sync_TARVO_UserExtension,
  TARVO_SystemInfo_ServerPath,
  CheckIfNewCourseEnrollment,
  CourseListIsAnothers,
  Sync_TARVO_LocalUserCourse,
  UpdateNextExpiry,
}
export type Api = typeof api
