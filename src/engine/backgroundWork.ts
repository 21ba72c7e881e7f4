import { ResumeDownloads, startAfresh } from '@/download/allocator'
import { OfflineDataSync } from '@/download/dispatcher'
import { onNetworkChange } from '@/platform/network'
import { scheduler } from '@/platform/scheduler'

/** After the first screen: a start is not the moment for background work. */
const FIRST_WORK_AFTER_MS = 1000

export function startBackgroundWork() {
  scheduler.configure(OfflineDataSync, ResumeDownloads)
  onNetworkChange('online', startAfresh)
  setTimeout(startAfresh, FIRST_WORK_AFTER_MS)
}
