import { expose } from 'comlink'
import { FailInterruptedChapters } from '@/coreservices/downloadState'
import { type Listener, listen, tell } from '@/platform/events'
import { api } from './api'
import { startBackgroundWork } from './backgroundWork'
import { openDatabase } from './database'

const DATABASE = 'tarvo-database'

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
  startBackgroundWork()
}

expose({
  ...api,
  start,
  live: hold,
  listen(listener: Listener) {
    listen(listener)
  },
})
