import { ResumeDownloads, startAfresh } from '@/download/allocator'
import { OfflineDataSync } from '@/download/dispatcher'
import { UploadProgress } from '@/download/syncUnits'
import { onNetworkChange } from '@/platform/network'
import { scheduler } from '@/platform/scheduler'
import { OfflineDataSyncConfiguration } from '@/platform/syncConfiguration'

/** After the first screen: a start is not the moment for background work. */
const FIRST_WORK_AFTER_MS = 1000

/** The trainee's own work goes first, since a lost phone would take it along. */
function goOn() {
  UploadProgress()
  return startAfresh()
}

/** The network is back: what waited for it goes on, too. */
function takeUp() {
  scheduler.run()
  return goOn()
}

export function startBackgroundWork() {
  scheduler.configure(OfflineDataSync, ResumeDownloads)
  if (OfflineDataSyncConfiguration.SyncOnOnline) onNetworkChange('online', takeUp)
  setTimeout(goOn, FIRST_WORK_AFTER_MS)
}
