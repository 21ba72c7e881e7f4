import { scheduler } from '@/platform/scheduler'
import { hasUnsentWork } from '@/progress/upload'
import { SyncUnit } from '@/records/enumerations'
import { readSyncUnit, SyncUnitStruc } from '@/records/syncUnit'

/** Queues background work and returns at once. Fields that are not given keep their defaults. */
export function TriggerOfflineDataSync(unit: Partial<SyncUnitStruc>) {
  scheduler.queue(JSON.stringify({ ...SyncUnitStruc.initial, ...unit }))
}

/** Whether a unit of the course waits or runs. */
export const isUnderWay = (courseId: number) =>
  scheduler.units().some((unit) => readSyncUnit(unit).MoodleCourseId === courseId)

/** Has the trainee's unsent work uploaded in the background; false when there is none. */
export function UploadProgress(): boolean {
  if (!hasUnsentWork()) return false
  const isQueued = scheduler.units().some((unit) => readSyncUnit(unit).SyncUnitId === SyncUnit.progress)
  if (!isQueued) TriggerOfflineDataSync({ SyncUnitId: SyncUnit.progress })
  return true
}
