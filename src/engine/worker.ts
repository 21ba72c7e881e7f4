import { expose } from 'comlink'
import { FailInterruptedChapters } from '@/coreservices/downloadState'
import { ResumeDownloads, startAfresh } from '@/download/allocator'
import { OfflineDataSync } from '@/download/dispatcher'
import { type Listener, listen, tell } from '@/platform/events'
import { scheduler } from '@/platform/scheduler'
import { api } from './api'
import { openDatabase } from './database'

const DATABASE = 'tarvo-database'
const BACKGROUND_WORK_AFTER_MS = 1000

/** Resolves once the lock is held, which is until this engine ends; false where it was not to be had at once. */
const hold = (lock: string, options: LockOptions = {}) =>
  new Promise<boolean>((resolve) => {
    navigator.locks.request(lock, options, (granted) => {
      resolve(granted !== null)
      return granted && new Promise(() => {})
    })
  })

/** Only one window can hold the database: the others wait here until it closes. */
async function start() {
  if (!(await hold(DATABASE, { ifAvailable: true }))) {
    tell('elsewhere', {})
    await hold(DATABASE)
  }
  await openDatabase()
  FailInterruptedChapters()
  scheduler.configure(OfflineDataSync, ResumeDownloads)
  addEventListener('online', startAfresh)
  // After the first screen: a start is not the moment for background work.
  setTimeout(startAfresh, BACKGROUND_WORK_AFTER_MS)
}

expose({
  ...api,
  start,
  live: hold,
  listen(listener: Listener) {
    listen(listener)
  },
})
