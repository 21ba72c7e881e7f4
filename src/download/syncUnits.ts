import { passOnPlatformFailure } from '@/platform/errors'
import { tell } from '@/platform/events'
import { log } from '@/platform/log'
import { scheduler } from '@/platform/scheduler'
import { hasUnsentWork } from '@/progress/upload'
import { SyncUnit } from '@/records/enumerations'
import { readSyncUnit, SyncUnitStruc } from '@/records/syncUnit'
import { courseOf } from '@/stored/currentDownload'
import { systemInfo } from '@/stored/systemInfo'

/**
 * Queues background work and returns at once. Fields that are not given keep their defaults. Whoever discards what waits
 * gives up the trainee's other wishes with it.
 */
export function TriggerOfflineDataSync(unit: Partial<SyncUnitStruc> = {}, DiscardPendingSyncUnits = false) {
  try {
    scheduler.queue(JSON.stringify({ ...SyncUnitStruc.initial, ...unit }), DiscardPendingSyncUnits)
  } catch (error) {
    passOnPlatformFailure(error)
    log.error('TriggerOfflineDataSync', error)
    tell('message', { text: 'sync failed', style: 'info' })
  }
}

/** Whether a unit is for the course that is being downloaded as a whole. The FAQ belongs to none, and always counts. */
export const DetermineCourse = (unit: SyncUnitStruc) =>
  unit.SyncUnitId === SyncUnit.fAQ || courseOf(unit) === systemInfo().Down_Moodle_Course

/** Whether a unit of the course waits or runs. */
export const isUnderWay = (courseId: number) =>
  scheduler.units().some((unit) => courseOf(readSyncUnit(unit)) === courseId)

/** Has the trainee's unsent work uploaded in the background; false when there is none. */
export function UploadProgress(): boolean {
  if (!hasUnsentWork()) return false
  const isQueued = scheduler.units().some((unit) => readSyncUnit(unit).SyncUnitId === SyncUnit.progress)
  if (!isQueued) TriggerOfflineDataSync({ SyncUnitId: SyncUnit.progress })
  return true
}
