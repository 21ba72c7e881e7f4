import { onMounted, ref } from 'vue'
import { engine } from '@/engine'
import { isOnline } from '@/platform/network'
import { SyncUnit } from '@/records/enumerations'
import type { TARVO_LocalUserCourse } from '@/records/tables'
import { isExpired } from './expiry'

interface CourseList {
  readonly rows: readonly TARVO_LocalUserCourse[]
  refresh(): Promise<void>
}

/** What the home list does each time it opens: online, it brings the phone's courses up to date. */
export function useStartUpWork(courses: CourseList) {
  const ISSyncing = ref(isOnline())
  const ShowExpiredPopup = ref(false)
  /** The stored courses are those of the trainee who used the phone before. */
  const isAnothersList = ref(false)

  async function bringUpToDate() {
    await engine.UpdateAvailability()
    if (!(await engine.CheckIfFaqLoaded())) await engine.TriggerOfflineDataSync({ SyncUnitId: SyncUnit.fAQ })
    if (await engine.CheckIfNewCourseEnrollment()) await engine.Sync_TARVO_LocalUserCourse()
    await engine.UpdateNextExpiry()
    await engine.FixUnfinishedCourses()
  }

  async function refreshAll() {
    if (!isOnline()) return
    try {
      isAnothersList.value = await engine.CourseListIsAnothers()
      await bringUpToDate()
    } finally {
      // Stored courses show also after a step that failed.
      isAnothersList.value = false
      ISSyncing.value = false
      await courses.refresh()
    }
    ShowExpiredPopup.value = courses.rows.some(isExpired) && !courses.rows.some((course) => course.IsDownloading)
  }

  onMounted(refreshAll)
  return { ISSyncing, ShowExpiredPopup, isAnothersList, refreshAll }
}
