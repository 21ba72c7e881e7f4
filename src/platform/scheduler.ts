import { messageOf } from './errors'
import { tell } from './events'
import { log } from './log'
import { isOnline } from './network'

/**
 * Background work, one unit after another, while the phone is online. A unit is a text that only its worker reads.
 * What waits is lost with the engine: whoever queues work can tell from the tables what is still missing.
 */

let work: (unit: string) => Promise<unknown> = async () => {}
let waiting: string[] = []
let running = false

async function run() {
  if (running) return
  running = true
  for (let unit = next(); unit !== undefined; unit = next()) await runOne(unit)
  running = false
}

const next = () => (isOnline() ? waiting.shift() : undefined)

async function runOne(unit: string) {
  tell('syncStart', { unit })
  try {
    await work(unit)
    tell('syncComplete', { unit })
  } catch (error) {
    log.error('OfflineDataSync', error)
    tell('syncError', { unit, message: messageOf(error) })
  }
}

export const scheduler = {
  configure(worker: typeof work) {
    work = worker
    globalThis.addEventListener?.('online', run)
  },
  /** Returns at once. `dropWaiting` first drops what waits; the unit that runs goes on to its end. */
  queue(unit: string, dropWaiting = false) {
    if (dropWaiting) waiting = []
    waiting.push(unit)
    queueMicrotask(run)
  },
}
