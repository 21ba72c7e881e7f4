import { computed, ref, shallowRef, watch } from 'vue'
import { type CourseList, engine } from '@/engine'
import { isOnline } from '@/platform/network'
import { takeovers } from '@/platform/page/connection'
import { online } from '@/platform/page/online'
import { SyncUnit } from '@/records/enumerations'
import { readSyncUnit } from '@/records/syncUnit'
import { onSync, onWork } from '@/shell/engineEvents'
import { handleError } from '@/shell/errors'
import { useIsHere } from '@/shell/here'
import { showMessage } from '@/shell/messages'
import { userId } from '@/shell/navigation'
import { showNotice } from '@/shell/notices'
import { isExpired } from './expiry'

/** After a login that could not bring the trainee's own courses. */
export const notYours = computed(
  () =>
    `Your courses are not on this phone yet. ${online.value ? 'Please close the app and open it again later.' : 'They come as soon as there is a network.'}`,
)

/**
 * How many cards the home list draws: more each time that the trainee comes to the end. They are still there when the list
 * opens again at the place where it was left.
 */
export const MaxRecords = shallowRef(100)

/** The expired courses that the trainee has been told of: once a login is enough. */
const toldOf = new Set<number>()
watch(userId, () => toldOf.clear(), { flush: 'sync' })

/** What is still expired online has no validity that could start anew. */
const EXPIRED =
  'Courses marked “Expired” cannot be opened any more. If you still need one, ask your training department.'

/** The phone's courses, which are brought up to date when the list opens and when the network returns. */
export function useCourseList(expiryNotice = EXPIRED) {
  const isHere = useIsHere()
  const ISSyncing = ref(false)
  const list = shallowRef<CourseList>()

  async function show() {
    list.value = await engine.ReadCourseList()
  }
  for (const event of ['refreshed', 'courseDownloaded'] as const) onSync(event, show)
  onWork(show)

  async function refreshAll() {
    ISSyncing.value = isOnline()
    // It begins by renewing what has expired offline, so the list is read after it.
    const refreshed = engine.RefreshCourseList()
    const isDownloading = show().then(() => list.value?.courses.some((course) => course.IsDownloading))
    try {
      await Promise.all([refreshed, isDownloading])
    } catch (error) {
      // Whoever has gone on is not called away: the next thing that needs the service says so.
      if (isHere()) await handleError(error)
      return
    } finally {
      ISSyncing.value = false
      await show()
    }
    // Not before: the service may have renewed a course.
    if (!(await isDownloading)) tellOfExpiry(list.value?.courses ?? [])
  }

  function tellOfExpiry(courses: CourseList['courses']) {
    if (!isOnline() || !isHere()) return
    const expired = courses.filter((course) => course.CourseName && isExpired(course))
    if (expired.every((course) => toldOf.has(course.Moodle_Course_Id))) return
    for (const { Moodle_Course_Id } of expired) toldOf.add(Moodle_Course_Id)
    showNotice('Course expired', expiryNotice)
  }

  watch([online, takeovers], refreshAll, { immediate: true })
  return { list, ISSyncing, show, refreshAll }
}

/**
 * Tells of uploads of the trainee's work, whoever queued them, and of their end only when nothing is left to send. What the
 * server has refused before is tried without a word.
 */
export function useUploadMessages() {
  const isUpload = (unit: string) => readSyncUnit(unit).SyncUnitId === SyncUnit.progress
  onSync('syncStart', async ({ unit }) => {
    if (isUpload(unit) && (await engine.hasNewWork())) showMessage('Syncing Progress')
  })
  onSync('syncComplete', async ({ unit }) => {
    if (isUpload(unit) && !(await engine.hasUnsentWork())) showMessage('Syncing progress done')
  })
}
