import { expose } from 'comlink'
import { ContinueParts } from '@/download/parts'
import { type Listener, listen, tell } from '@/platform/events'
import { log } from '@/platform/log'
import { tellNetworkChange } from '@/platform/network'
import { answerForRoom } from '@/platform/room'
import { scheduler } from '@/platform/scheduler'
import { store } from '@/platform/store'
import { DoubtEmptyProfile } from '@/service/user'
import { DeleteStrayPackages } from '@/stored/packageFolder'
import { api, repeatable } from './api'
import { startBackgroundWork } from './backgroundWork'
import { checkFiles, checkStorage, openDatabase } from './database'

const DATABASE = 'tarvo-database'

/** Resolves once the lock is held, which is until this engine ends; false where it was not to be had at once. */
const hold = (lock: string, options: LockOptions = {}) =>
  new Promise<boolean>((resolve) => {
    navigator.locks.request(lock, options, (granted) => {
      resolve(granted !== null)
      return granted && new Promise(() => {})
    })
  })

/**
 * Only one window can hold the database: the others wait here until it closes. Resolves with the names of the functions that
 * can be asked twice.
 */
async function start() {
  await checkStorage()
  if (!(await hold(DATABASE, { ifAvailable: true }))) {
    tell('elsewhere', {})
    await hold(DATABASE)
  }
  await openDatabase()
  await tidyUp().catch((error) => log.error('tidyUp', error))
  startBackgroundWork()
  try {
    ContinueParts()
  } catch (error) {
    log.error('ContinueParts', error)
  }
  return Object.keys(repeatable)
}

/** What the run before left behind or lacked. The files go first: a full phone takes no row before. */
async function tidyUp() {
  await DeleteStrayPackages()
  DoubtEmptyProfile()
}

answerForRoom()
expose({
  ...api,
  start,
  live: hold,
  tellNetworkChange,
  resume() {
    checkFiles()
    scheduler.resume()
    // The trainee may have made room outside the app.
    store.keepReserve()
  },
  listen(listener: Listener) {
    listen(listener)
  },
})
