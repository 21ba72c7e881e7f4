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
