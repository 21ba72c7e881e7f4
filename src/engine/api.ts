import { DoLogin, DoLogout } from '@/coreservices/account'
import { UpdateAvailability } from '@/coreservices/availability'
import { CheckAvailability, DeleteTestsOfNobody, GetMdlCourseModules } from '@/coreservices/debug'
import { CheckIfNewCourseEnrollment, CourseListIsAnothers, Sync_TARVO_LocalUserCourse } from '@/coreservices/enrolments'
import { RemoveCourse } from '@/coreservices/removeCourse'
import { systemInfo, TARVO_SystemInfo_ServerPath, TARVO_SystemInfo_WarnUponDownload } from '@/coreservices/systemInfo'
import { Sync_TARVO_UserExtension } from '@/coreservices/user'
import { UpdateNextExpiry } from '@/coreservices/validity'
import { CancelCourseDownload, FixUnfinishedCourses, ResumeDownloads, StartCourseDownload } from '@/download/allocator'
import { GetDownloadSpeed } from '@/download/gate'
import { CheckIfFaqLoaded } from '@/download/presence'
import { getdownloadStatus } from '@/download/progress'
import { TriggerOfflineDataSync } from '@/download/syncUnits'
import { CheckifComplete } from '@/download/verify'
import { ChapterAvailability_DeleteAll } from '@/localdb/availability'
import { ReadCourse, RefreshCourse } from '@/pages/course'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { CheckIfLearnIsEnabled, CheckIfTestDone } from '@/rules/courseCompletion'

/** Everything that the page can ask of the engine. */
export const api = {
  user: session.user,
  rows: store.rows,
  systemInfo,
  DoLogin,
  DoLogout,
  Sync_TARVO_UserExtension,
  TARVO_SystemInfo_ServerPath,
  TARVO_SystemInfo_WarnUponDownload,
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
  RemoveCourse,
  CheckifComplete,
  CheckIfLearnIsEnabled,
  CheckIfTestDone,
  RefreshCourse,
  ReadCourse,
  GetDownloadSpeed,
  getdownloadStatus,
  GetMdlCourseModules,
  CheckAvailability,
  ChapterAvailability_DeleteAll,
  DeleteTestsOfNobody,
}
export type Api = typeof api
