import { afterEach, expect, it, vi } from 'vitest'
import { log } from '@/platform/log'

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

it('lines for the service’s log that it never answers are given up soon', () => {
  vi.useFakeTimers()
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((milliseconds) => {
    const control = new AbortController()
    setTimeout(() => control.abort(), milliseconds)
    return control.signal
  })
  const send = vi.fn<typeof fetch>(() => new Promise(() => {}))
  vi.stubGlobal('fetch', send)
  log.server('download-scorm', 'scorm fetched')
  vi.advanceTimersByTime(10_000)
  expect(send.mock.calls.map(([, init]) => init?.signal?.aborted)).toEqual([true])
})
