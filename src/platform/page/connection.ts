import { proxy, type Remote, wrap } from 'comlink'
import { EngineEnded } from '../errors'
import type { Listener } from '../events'
import { isOnline, NETWORK_CHANGES, type NetworkChange } from '../network'
import { online } from './online'

/**
 * The page's line to the engine. Phones end workers when they please: then what was asked fails, and a new engine
 * takes over.
 */

interface Engine {
  start(): Promise<void>
  live(lock: string): Promise<void>
  listen(listener: Listener): void
  tellNetworkChange(change: NetworkChange): void
  /** The trainee has come back to the app. */
  resume(): Promise<void>
}
type Functions = Record<string, (...args: unknown[]) => Promise<unknown>>

interface Line {
  readonly remote: Remote<Engine>
  readonly started: Promise<void>
  readonly ended: Promise<never>
  end(): void
}

let createWorker: () => Worker
let listener: Listener
let line: Line | undefined

/** A worker whose script does not come through never answers. */
const failureOf = (worker: Worker) =>
  new Promise<never>((_, reject) => {
    worker.addEventListener('error', () => reject(new Error('The engine could not be fetched')), { once: true })
  })

function open(): Line {
  const worker = createWorker()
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
  watchOver(opened)
  return opened
}

/** The engine holds a lock of its own for as long as it lives, so the page gets that lock when the engine is gone. */
async function watchOver(watched: Line) {
  const lock = `tarvo-engine-${crypto.randomUUID()}`
  await Promise.race([watched.remote.live(lock), watched.ended])
  await navigator.locks.request(lock, () => {})
  if (line !== watched) return
  watched.end()
  line = open()
}

/** Starts the engine. Resolves once the database is open. */
export function connect(create: typeof createWorker, onEvent: Listener): Promise<void> {
  createWorker = create
  listener = onEvent
  line = open()
  // A page that is put aside must let go of the database, for the next window.
  window.addEventListener('pagehide', () => {
    line?.end()
    line = undefined
  })
  window.addEventListener('pageshow', (event) => {
    if (event.persisted) line = open()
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

export async function ask(name: string, args: unknown[]): Promise<unknown> {
  if (!line) throw new EngineEnded()
  const { remote, started, ended } = line
  await started
  return Promise.race([(remote as unknown as Functions)[name]?.(...args), ended])
}
