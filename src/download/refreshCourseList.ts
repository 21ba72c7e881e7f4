import { orLog } from '@/platform/log'
import { isOnline } from '@/platform/network'
import { SyncUnit } from '@/records/enumerations'
import { UpdateAvailability } from '@/service/availability'
import { CheckIfNewCourseEnrollment, CourseListIsAnothers, Sync_TARVO_LocalUserCourse } from '@/service/enrolments'
import { CheckIfFaqLoaded } from '@/service/faq'
import { RefreshProfile } from '@/service/user'
import { isCourseDownloading } from '@/stored/downloadState'
import { UpdateNextExpiry } from '@/stored/validity'
import { FixUnfinishedCourses } from './courses'
import { coursesWithParts } from './presence'
import { TriggerOfflineDataSync, UploadProgress } from './syncUnits'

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
