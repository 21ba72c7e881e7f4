/*
 * Checks that one failed step does not block what comes after it: the next toast, a page change,
 * or a call that waits for a worker. For the workers, the globals Worker, fetch and navigator are
 * replaced. `engines` lists how each coming worker starts, and `createWorker` takes one entry per
 * worker. A call made while the first engine fails must be answered by the second.
 */
import { expose } from 'comlink'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { Router, RouterHistory } from 'vue-router'
import { guardFirstPage } from '@/shell/firstPage'
import { showMessage } from '@/shell/messages'

/**
 * Vitest moves `vi.mock` above the imports, so what its factory uses has to be hoisted too.
 */
const toastController = vi.hoisted(() => ({ getTop: async () => undefined, create: vi.fn() }))
vi.mock('@ionic/vue', () => ({ toastController }))

it('a message that cannot be shown does not keep the next one back', async () => {
  vi.stubGlobal('document', { querySelectorAll: () => [] })
  const present = vi.fn()
  toastController.create.mockRejectedValueOnce(new Error('No toast')).mockResolvedValue({ present })
  showMessage('You are disconnected')
  showMessage('Feedback sent')
  await vi.waitFor(() => expect(present).toHaveBeenCalled())
  expect(toastController.create).toHaveBeenLastCalledWith(expect.objectContaining({ message: 'Feedback sent' }))
})

it('a step through the history that the browser refuses does not keep the trainee on the page', async () => {
  const go = vi.fn(() => {
    throw new DOMException('The page is not active', 'SecurityError')
  })
  const history = { state: { back: '/Courses2', current: '/Courses2' }, go }
  const router = { currentRoute: { value: { fullPath: '/Courses2' } }, afterEach: vi.fn(), beforeResolve: vi.fn() }
  guardFirstPage(router as unknown as Router, history as unknown as RouterHistory)
  router.afterEach.mock.lastCall?.[0]()
  // The hook must settle although `go` threw; resolving to undefined lets the router carry on with
  // the navigation.
  await expect(router.beforeResolve.mock.lastCall?.[0]()).resolves.toBeUndefined()
  expect(go).toHaveBeenCalled()
})

describe('what waits for an engine is answered by the next one', () => {
  const request = vi.fn()
  const engines: ((() => unknown) | undefined)[] = []
  let fetched = () => {}

  function createWorker() {
    const { port1, port2 } = new MessageChannel()
    // An `undefined` entry gives a worker that exposes nothing and so never answers.
    const start = engines.shift()
    if (start) {
      expose({ start, live() {}, listen() {}, StartCourseDownload: (id: number) => `${id} begun` }, port2)
    }
    return Object.assign(port1, { terminate: () => port1.close() })
  }

  beforeEach(() => {
    // Makes the import in `start` load the connection module afresh, after the globals have been
    // replaced.
    vi.resetModules()
    engines.length = 0
    // A lock request that stays open means that the engine lives; a test ends the engine by
    // resolving it.
    request.mockReset().mockReturnValue(new Promise(() => {}))
    vi.stubGlobal('navigator', { onLine: true, locks: { request } })
    for (const name of ['window', 'document']) vi.stubGlobal(name, new EventTarget())
    vi.stubGlobal('addEventListener', () => {})
    vi.stubGlobal('fetch', () => new Promise((resolve) => (fetched = () => resolve(new Response()))))
    vi.stubGlobal('Worker', new Proxy(class {}, { construct: createWorker }))
  })
  afterEach(() => vi.useRealTimers())

  async function start() {
    const { ask, connect } = await import('@/platform/page/connection')
    // Not awaited, because the first engine never finishes starting in these tests.
    connect('worker.js', () => {}).catch(() => {})
    return ask
  }

  it('when it ends while it starts', async () => {
    let endFirst = () => {}
    request.mockReturnValueOnce(new Promise<void>((resolve) => (endFirst = resolve)))
    engines.push(
      () => new Promise(() => {}),
      async () => [],
    )
    const ask = await start()
    const asked = ask('StartCourseDownload', [501])
    await vi.waitFor(() => expect(request).toHaveBeenCalled())
    endFirst()
    expect(await asked).toBe('501 begun')
  })

  it('when it ends before it can do anything, and not while its script is still on its way', async () => {
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
    engines.push(undefined, async () => [])
    const ask = await start()
    const asked = ask('StartCourseDownload', [501])
    // Five minutes of ticks pass without an answer, yet the second entry is not taken while the
    // script's fetch is open.
    await vi.advanceTimersByTimeAsync(300_000)
    expect(engines).toHaveLength(1)
    fetched()
    // Each try moves the clock on by a second, until the silence after the script's arrival brings
    // the second engine.
    await vi.waitFor(() => {
      vi.advanceTimersByTime(1000)
      expect(engines).toEqual([])
    })
    expect(await asked).toBe('501 begun')
  })
})
