/*
 * Fetches packages of two sizes, each in a new page, and records two things at once: how far the
 * browser's memory rises, and how long small calls made meanwhile have to wait. The waits from
 * both sizes go into one comparison.
 */
import { benchmarkId } from '../server/packages/benchmark'
import { enterLab } from '../tests/journeys/lab'
import { CREDENTIALS } from '../tests/support/credentials'
import { memoryFor } from './memory'
import type { Bench, Comparison } from './run'
import { compareTaps } from './taps'

/** In MiB. Both take the same memory. */
const SIZES = [100, 200]

/** Brings the package onto the phone while a trainee taps on and on. */
const fetchPackage = (page: Bench['page'], id: number) =>
  page.evaluate(async (id) => {
    const taps: number[] = []
    let isOver = false
    // The flag is set on failure too, so the loop ends and the await below passes the error on.
    const fetched = lab.fetchPackage(id).finally(() => {
      isOver = true
    })
    while (!isOver) {
      const tap = performance.now()
      await lab.rows()
      await new Promise(requestAnimationFrame)
      taps.push(performance.now() - tap)
    }
    if (!(await fetched)) throw new Error(`Package ${id} has not come`)
    return taps
  }, id)

export async function measureLargePackages({ phone, server }: Bench): Promise<Comparison[]> {
  const taps: number[] = []
  const comparisons: Comparison[] = []
  for (const size of SIZES) {
    // With a process of its own.
    const page = await phone.newPage()
    await enterLab(page, server.url)
    await page.evaluate(() => lab.openDatabase())
    await page.evaluate((credentials) => lab.logIn(credentials), CREDENTIALS[7])
    const taken = await memoryFor(phone, async () => taps.push(...(await fetchPackage(page, benchmarkId(size)))))
    await page.close()
    const what = `memory for fetching, storing and unpacking ${size} MiB, against 100 MiB`
    // The bound is 0.5 × 100 = 50 MiB for both sizes, so a package twice as large may not take
    // more.
    comparisons.push({ what, unit: 'MiB', measured: [taken], against: [100], limit: 0.5 })
  }
  return [...comparisons, compareTaps('meanwhile', taps)]
}
