import { messageOf, NotLoggedIn } from './errors'
import { tell } from './events'
import { log } from './log'
import { isOnline, onNetworkChange } from './network'
import { session } from './session'
import { OfflineDataSyncConfiguration as settings } from './syncConfiguration'

/**
 * Background work, one unit after another, while the phone is online. A unit is a text that only its worker reads.
 * What waits is lost with the engine: whoever queues work can tell from the tables what is still missing.
 */

interface Queued {
  readonly unit: string
  readonly userId: number
  /** Ends the work in the middle. The signal's reason tells why. */
  readonly control: AbortController
}

let work: (unit: string, signal: AbortSignal) => Promise<unknown> = async () => {}
let whenIdle: () => Promise<unknown> = async () => {}
let waiting: Queued[] = []
let running: Queued | undefined

async function run() {
  if (running) return
  for (let next = take(); next; next = take()) {
    running = next
    await runOne(next)
    running = undefined
  }
  if (isOnline()) await whenIdle()
}

/** A unit is work for the user who was logged in when it was queued, and for nobody else. */
function take(): Queued | undefined {
  if (!isOnline()) return undefined
  waiting = waiting.filter(({ userId }) => userId === session.userId())
  return waiting.shift()
}

async function runOne({ unit, userId, control: { signal } }: Queued) {
  tell('syncStart', { unit })
  try {
    await work(unit, signal)
    tell('syncComplete', { unit })
  } catch (error) {
    log.error('OfflineDataSync', error)
    if (signal.aborted) return tell('syncComplete', { unit })
    tell('syncError', { unit, message: messageOf(error), isSessionEnded: error instanceof NotLoggedIn })
    if (settings.RetryOnError) setTimeout(() => add(unit, userId), settings.RetryIntervalInSeconds * 1000)
  }
}

/** What waits already is not done twice. */
function add(unit: string, userId: number) {
  const isWaiting = waiting.some((other) => other.unit === unit && other.userId === userId)
  if (!isWaiting) waiting.push({ unit, userId, control: new AbortController() })
  queueMicrotask(run)
}

export const scheduler = {
  /** `idle` runs when nothing waits any more. */
  configure(worker: typeof work, idle: typeof whenIdle) {
    work = worker
    whenIdle = idle
    onNetworkChange('offline', () => running?.control.abort(new Error('The connection was lost')))
  },
  /** Returns at once. A unit that is to be alone takes the place of all that waits; what runs goes on to its end. */
  queue(unit: string, isAlone = false) {
    const userId = session.userId()
    if (isAlone) waiting = []
    add(unit, userId)
    // What the trainee before was waiting for must not hold up the next one.
    if (running && running.userId !== userId) running.control.abort(new Error('Another user has logged in meanwhile'))
  },
  /** Goes on with what waits, as when the network returns. */
  run,
  /** The trainee has come back to the app. */
  resume: () => settings.SyncOnResume && run(),
  /** What runs and what waits for the logged-in user. */
  units: () =>
    [...(running ? [running] : []), ...waiting]
      .filter(({ userId }) => userId === session.userId())
      .map(({ unit }) => unit),
  /** Ends what runs, too. */
  drop(isDropped: (unit: string) => boolean) {
    waiting = waiting.filter(({ unit }) => !isDropped(unit))
    if (running && isDropped(running.unit)) running.control.abort(new Error('The work was cancelled'))
  },
}
