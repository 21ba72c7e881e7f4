import { expose } from 'comlink'
import { expect, it, vi } from 'vitest'
import type { Router, RouterHistory } from 'vue-router'
import { guardFirstPage } from '@/shell/firstPage'
import { showMessage } from '@/shell/messages'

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
  await expect(router.beforeResolve.mock.lastCall?.[0]()).resolves.toBeUndefined()
  expect(go).toHaveBeenCalled()
})

it('what waits for an engine that ends while it starts is answered by the next one', async () => {
  let endFirst = () => {}
  const request = vi.fn(() => new Promise<void>(() => {}))
  request.mockReturnValueOnce(new Promise((resolve) => (endFirst = resolve)))
  vi.stubGlobal('navigator', { onLine: true, locks: { request } })
  for (const name of ['window', 'document']) vi.stubGlobal(name, new EventTarget())
  vi.stubGlobal('addEventListener', () => {})
  const { ask, connect } = await import('@/platform/page/connection')

  const starts = [() => new Promise(() => {}), async () => []]
  const createWorker = () => {
    const { port1, port2 } = new MessageChannel()
    expose({ start: starts.shift(), live() {}, listen() {}, StartCourseDownload: (id: number) => `${id} begun` }, port2)
    return Object.assign(port1, { terminate: () => port1.close() }) as unknown as Worker
  }
  connect(createWorker, () => {}).catch(() => {})
  const asked = ask('StartCourseDownload', [501])
  await vi.waitFor(() => expect(request).toHaveBeenCalled())
  endFirst()
  expect(await asked).toBe('501 begun')
})
