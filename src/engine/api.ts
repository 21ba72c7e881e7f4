import { DoLogin, DoLogout } from '@/coreservices/account'
import { UpdateAvailability } from '@/coreservices/availability'
import { CheckIfNewCourseEnrollment, CourseListIsAnothers, Sync_TARVO_LocalUserCourse } from '@/coreservices/courseList'
import { systemInfo, TARVO_SystemInfo_ServerPath } from '@/coreservices/systemInfo'
import { Sync_TARVO_UserExtension } from '@/coreservices/user'
import { UpdateNextExpiry } from '@/coreservices/validity'
import { CancelCourseDownload, FixUnfinishedCourses, ResumeDownloads, StartCourseDownload } from '@/download/allocator'
import { GetDownloadSpeed } from '@/download/gate'
import { CheckIfFaqLoaded } from '@/download/presence'
import { getdownloadStatus } from '@/download/progress'
import { TriggerOfflineDataSync } from '@/download/syncUnits'
import { CheckifComplete } from '@/download/verify'
import { session } from '@/platform/session'
import { store } from '@/platform/store'

/** Everything that the page can ask of the engine. */
export const api = {
  user: session.user,
  rows: store.rows,
  systemInfo,
  DoLogin,
  DoLogout,
  Sync_TARVO_UserExtension,
  TARVO_SystemInfo_ServerPath,
  UpdateAvailability,
  CheckIfFaqLoaded,
  CheckIfNewCourseEnrollment,
  CourseListIsAnothers,
  Sync_TARVO_LocalUserCourse,
  UpdateNextExpiry,
  TriggerOfflineDataSync,
  ResumeDownloads,
  FixUnfinishedCourses,
  StartCourseDownload,
  CancelCourseDownload,
  CheckifComplete,
  GetDownloadSpeed,
  getdownloadStatus,
}
export type Api = typeof api
