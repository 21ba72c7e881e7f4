import { ref, watch } from 'vue'
import { engine } from '@/engine'
import { isOnline } from '@/platform/network'
import { online } from '@/platform/page/online'
import { SyncUnit } from '@/records/enumerations'
import { readSyncUnit } from '@/records/syncUnit'
import type { TARVO_LocalUserCourse } from '@/records/tables'
import { onSync } from '@/shell/engineEvents'
import { useIsHere } from '@/shell/here'
import { showMessage } from '@/shell/messages'
import { showNotice } from '@/shell/notices'
import { isExpired } from './expiry'

interface CourseList {
  readonly rows: readonly TARVO_LocalUserCourse[]
  refresh(): Promise<void>
}

/** Offline, after a login on a phone that another trainee used before. */
export const NOT_YOURS = 'Your courses are not on this phone yet. They come as soon as there is a network.'

/** Once a start is enough. */
let isToldOfExpiry = false

/** What the home list does when it opens and when the network returns: it brings the phone's courses up to date. */
export function useStartUpWork(courses: CourseList) {
  const isHere = useIsHere()
  const ISSyncing = ref(false)
  /** The stored courses are those of the trainee who used the phone before. */
  const isAnothersList = ref<boolean>()
  const judgeList = async () => {
    isAnothersList.value = await engine.CourseListIsAnothers()
  }

  async function bringUpToDate() {
    // The list comes first: until then the courses can be those of the trainee before.
    if (await engine.CheckIfNewCourseEnrollment()) await engine.Sync_TARVO_LocalUserCourse()
    await engine.UpdateAvailability()
    if (!(await engine.CheckIfFaqLoaded())) await engine.TriggerOfflineDataSync({ SyncUnitId: SyncUnit.fAQ })
    await engine.UpdateNextExpiry()
    await engine.FixUnfinishedCourses()
  }

  async function refreshAll() {
    ISSyncing.value = isOnline()
    await judgeList()
    if (!isOnline()) return
    await engine.UploadProgress()
    try {
      await bringUpToDate()
    } finally {
      // Stored courses show also after a step that failed.
      await judgeList()
      ISSyncing.value = false
      await courses.refresh()
    }
    if (isToldOfExpiry || !isHere() || courses.rows.some((course) => course.IsDownloading)) return
    if (!courses.rows.some(isExpired)) return
    isToldOfExpiry = true
    showNotice('Course expired', 'There are courses that are expired. Please connect to the internet.')
  }

  watch(online, refreshAll, { immediate: true })
  return { ISSyncing, isAnothersList, refreshAll }
}

/** Tells of uploads of the trainee's work, whoever queued them, and of their end only when nothing is left to send. */
export function useUploadMessages() {
  const isUpload = (unit: string) => readSyncUnit(unit).SyncUnitId === SyncUnit.progress
  onSync('syncStart', ({ unit }) => {
    if (isUpload(unit)) showMessage('Syncing Progress')
  })
  onSync('syncComplete', async ({ unit }) => {
    if (isUpload(unit) && !(await engine.hasUnsentWork())) showMessage('Syncing progress done')
  })
}
