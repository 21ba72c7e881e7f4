import type { Page } from '@playwright/test'
import { SyncUnit } from '@/records/enumerations'
import { enterEngine, enterLab } from '../tests/journeys/lab'
import { CREDENTIALS } from '../tests/support/credentials'
import type { Bench, Comparison } from './run'
import { compareTaps } from './taps'

const ATTEMPTS = 200
/** An upload that never ends is measured, too. */
const LONGEST_MS = 20_000

/**
 * Playwright has the browser copy each text that goes out, and the engine waits for that: with this upload longer than for
 * the sending. No phone does so. Blobs are not copied, and take as long to send as texts do where nobody watches.
 */
async function sendUnwatched(page: Page) {
  for (const worker of page.workers()) {
    await worker.evaluate(() => {
      const send = fetch
      globalThis.fetch = (address, init) =>
        send(address, typeof init?.body === 'string' ? { ...init, body: new Blob([init.body]) } : init)
    })
  }
}

/** A trainee who has been offline for weeks goes on while the results go up. */
export async function measureUpload({ page, server: { url } }: Bench): Promise<Comparison[]> {
  await enterLab(page, url)
  await page.evaluate(() => lab.openDatabase())
  await page.evaluate((credentials) => lab.storeCourses(credentials, 1, 1), CREDENTIALS[7])
  await page.evaluate((count) => lab.storeUnsentAttempts(count), ATTEMPTS)
  await enterEngine(page, url)
  await sendUnwatched(page)
  const taps = await page.evaluate(
    async ([SyncUnitId, longest]) => {
      const waits: number[] = []
      const start = performance.now()
      await engine.TriggerOfflineDataSync({ SyncUnitId })
      for (let isUnsent = true; isUnsent && performance.now() - start < longest; ) {
        const tap = performance.now()
        isUnsent = await engine.hasUnsentWork()
        waits.push(performance.now() - tap)
      }
      return waits
    },
    [SyncUnit.progress, LONGEST_MS] as const,
  )
  return [compareTaps(`while ${ATTEMPTS} results go up`, taps)]
}
