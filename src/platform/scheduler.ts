import { messageOf } from './errors'
import { tell } from './events'
import { log } from './log'
import { isOnline } from './network'
import { session } from './session'

/**
 * Background work, one unit after another, while the phone is online. A unit is a text that only its worker reads.
 * What waits is lost with the engine: whoever queues work can tell from the tables what is still missing.
 */

interface Waiting {
  readonly unit: string
  readonly userId: number
}

let work: (unit: string) => Promise<unknown> = async () => {}
let whenIdle: () => Promise<unknown> = async () => {}
let waiting: Waiting[] = []
let current: string | undefined

async function run() {
  if (current !== undefined) return
  for (let next = take(); next; next = take()) {
    current = next.unit
    await runOne(next.unit)
    current = undefined
  }
  if (isOnline()) await whenIdle()
}

/** A unit is work for the user who was logged in when it was queued, and for nobody else. */
function take(): Waiting | undefined {
  if (!isOnline()) return undefined
  waiting = waiting.filter(({ userId }) => userId === session.userId())
  return waiting.shift()
}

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
  /** `idle` runs when nothing waits any more, and when the phone comes back online. */
  configure(worker: typeof work, idle: typeof whenIdle) {
    work = worker
    whenIdle = idle
    addEventListener('online', run)
  },
  /** Returns at once. `dropWaiting` first drops what waits; the unit that runs goes on to its end. */
  queue(unit: string, dropWaiting = false) {
    if (dropWaiting) waiting = []
    waiting.push({ unit, userId: session.userId() })
    queueMicrotask(run)
  },
  /** What runs and what waits. */
  units: () => [...(current === undefined ? [] : [current]), ...waiting.map(({ unit }) => unit)],
  drop(isDropped: (unit: string) => boolean) {
    waiting = waiting.filter(({ unit }) => !isDropped(unit))
  },
}
