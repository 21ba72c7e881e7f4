import { proxy, type Remote, wrap } from 'comlink'
import { shallowRef } from 'vue'
import { EngineEnded } from '../errors'
import type { Listener } from '../events'
import { isOnline, NETWORK_CHANGES, type NetworkChange } from '../network'
import { unlessSilent } from '../waits'
import { online } from './online'

/**
 * The page's line to the engine. Phones end workers when they please: then a new engine takes over, and answers what can
 * be asked twice, and what waited for the start. All else that was asked fails.
 */

interface Engine {
  /** Resolves with the names of the functions that can be asked twice. */
  start(): Promise<string[]>
  live(lock: string): Promise<void>
  listen(listener: Listener): void
  tellNetworkChange(change: NetworkChange): void
  /** The trainee has come back to the app. */
  resume(): Promise<void>
}
type Functions = Record<string, (...args: unknown[]) => Promise<unknown>>

interface Line {
  readonly remote: Remote<Engine>
  readonly started: Promise<string[]>
  readonly ended: Promise<never>
  end(): void
}

let script: string
let listener: Listener
let line: Line | undefined

/**
 * How often a new engine has taken over. It knows nothing of the background work of the one before, and nobody has heard of
 * what came meanwhile: whatever is open reads again, and asks again for what it waits for.
 */
export const takeovers = shallowRef(0)

/** A worker whose script does not come through never answers. */
const failureOf = (worker: Worker) =>
  new Promise<never>((_, reject) => {
    worker.addEventListener('error', () => reject(new Error('The engine could not be fetched')), { once: true })
  })

function open(): Line {
  const worker = new Worker(script, { type: 'module' })
  const remote = wrap<Engine>(worker)
  let interrupt = () => {}
  const ended = new Promise<never>((_, reject) => {
    interrupt = () => reject(new EngineEnded())
  })
  ended.catch(() => {})
  remote.listen(proxy(listener))
  const opened: Line = {
    remote,
    started: Promise.race([remote.start(), failureOf(worker), ended]),
    ended,
    end() {
      worker.terminate()
      interrupt()
    },
  }
  watchOver(opened).catch(() => {})
  return opened
}

function replace() {
  line = open()
  line.started.then(
    () => {
      takeovers.value++
    },
    () => {},
  )
}

const TICK_MS = 3000
const yes = () => true

/**
 * Only silence tells of an engine that has ended before it held its lock. Until its script is there, a living one is silent,
 * too: on a slow line, the page gets the script no sooner than the engine.
 */
async function isHeard(sign: Promise<unknown>): Promise<boolean> {
  const isInTime = () => unlessSilent(sign.then(yes, yes), TICK_MS).catch(() => false)
  if (await isInTime()) return true
  await fetch(script)
    .then((answer) => answer.blob())
    .catch(() => {})
  return isInTime()
}

/**
 * The engine holds a lock of its own for as long as it lives, so the page gets that lock when the engine is gone. One that
 * cannot start is not replaced: the trainee hears of it.
 */
async function watchOver(watched: Line) {
  const lock = `tarvo-engine-${crypto.randomUUID()}`
  const isAlive = await Promise.race([isHeard(watched.remote.live(lock)), watched.started.then(yes)])
  if (isAlive) await navigator.locks.request(lock, () => {})
  if (line !== watched) return
  watched.end()
  replace()
}

/** Starts the engine, whose script is at that address. Resolves once the database is open. */
export function connect(engine: string, onEvent: Listener): Promise<unknown> {
  script = engine
  listener = onEvent
  line = open()
  // A page that is put aside must let go of the database, for the next window.
  window.addEventListener('pagehide', () => {
    line?.end()
    line = undefined
  })
  window.addEventListener('pageshow', (event) => {
    if (event.persisted) replace()
  })
  document.addEventListener('visibilitychange', () => {
    if (!document.hidden) line?.remote.resume().catch(() => {})
  })
  for (const change of NETWORK_CHANGES) {
    addEventListener(change, () => {
      // The engine hears of it before the screens do, which ask it for more at once.
      line?.remote.tellNetworkChange(change)
      online.value = isOnline()
    })
  }
  return line.started
}

export async function ask(name: string, args: unknown[], isRepeated = false): Promise<unknown> {
  if (!line) throw new EngineEnded()
  const { remote, started, ended } = line
  // What has not been sent yet can go to any engine.
  let canRepeat = true
  try {
    canRepeat = (await started).includes(name)
    return await Promise.race([(remote as unknown as Functions)[name]?.(...args), ended])
  } catch (error) {
    const isEnded = error instanceof Error && error.name === 'EngineEnded'
    if (!isEnded || isRepeated || !canRepeat) throw error
    // An engine that ends by itself says so before it is gone.
    await ended.catch(() => {})
    return ask(name, args, true)
  }
}
