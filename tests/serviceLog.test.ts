/*
 * Checks that a log request without an answer is aborted within ten seconds, and that an
 * unreadable value is logged with its table and column while the caller gets a general error. Both
 * tests replace the global fetch, so nothing reaches a network.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { log } from '@/platform/log'
import { server } from '@/service/server'

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

it('lines for the service’s log that it never answers are given up soon', () => {
  vi.useFakeTimers()
  // Fake timers do not move the native AbortSignal.timeout, so this one counts with the faked
  // setTimeout and advancing the clock can abort it.
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((milliseconds) => {
    const control = new AbortController()
    setTimeout(() => control.abort(), milliseconds)
    return control.signal
  })
  const send = vi.fn<typeof fetch>(() => new Promise(() => {}))
  vi.stubGlobal('fetch', send)
  log.server('download-scorm', 'scorm fetched')
  vi.advanceTimersByTime(10_000)
  // A single true also shows that just one request went out, with no second try in those ten
  // seconds.
  expect(send.mock.calls.map(([, init]) => init?.signal?.aborted)).toEqual([true])
})

it.each([
  [{ Validity: 1.5 }, 'TAVR_User_Course: Validity: Expected a whole number'],
  [{ NextExpiryDate: '' }, 'TAVR_User_Course: NextExpiryDate: Not a date and time'],
])('a value that cannot be read is told to the service’s people, by its name: %j', async (row, reason) => {
  const lines = vi.spyOn(log, 'server').mockImplementation(() => {})
  vi.stubGlobal('fetch', async () => Response.json({ TAVR_User_Course: [row] }))
  await expect(server.Sync_TAVR_User_Course({ Userid: 7 })).rejects.toThrow('The server has a problem')
  expect(lines.mock.calls).toEqual([
    [expect.stringContaining('ActionSync_TAVR_User_Course'), expect.stringContaining(reason)],
  ])
})
