import { scheduler } from '@/platform/scheduler'
import { readSyncUnit, SyncUnitStruc } from '@/records/syncUnit'

/** Queues background work and returns at once. Fields that are not given keep their defaults. */
export function TriggerOfflineDataSync(SyncUnit: Partial<SyncUnitStruc>) {
  scheduler.queue(JSON.stringify({ ...SyncUnitStruc.initial, ...SyncUnit }))
}

/** Whether a unit of the course waits or runs. */
export const isUnderWay = (courseId: number) =>
  scheduler.units().some((unit) => readSyncUnit(unit).MoodleCourseId === courseId)
