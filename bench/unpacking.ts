import { benchmarkId } from '../server/packages/benchmark'
import { enterLab } from '../tests/journeys/lab'
import { CREDENTIALS } from '../tests/support/credentials'
import { memoryFor } from './memory'
import type { Bench, Comparison } from './run'

const ROUNDS = 5
const MIB = 1024 * 1024

/** A package of 100 MiB in 2,000 files, which is unpacked to where a frame can open it. */
export async function measureUnpacking({ phone, page, server }: Bench): Promise<Comparison[]> {
  await enterLab(page, server.url)
  await page.evaluate(() => lab.openDatabase())
  await page.evaluate((credentials) => lab.logIn(credentials), CREDENTIALS[7])
  const size = await page.evaluate((id) => lab.storePackage(id), benchmarkId(100))
  // What the download has taken would hide what unpacking takes: a new page has a process of its own.
  await page.close()
  const next = await phone.newPage()
  await enterLab(next, server.url)
  await next.evaluate(() => lab.copyPackage())
  const taken = await memoryFor(phone, () => next.evaluate(() => lab.unpackPackage()))

  const measured: number[] = []
  const against: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    measured.push(await next.evaluate(() => lab.unpackPackage()))
    against.push(await next.evaluate(() => lab.copyPackage()))
  }
  const what = 'unpacking 100 MiB in 2,000 files'
  return [
    { what: `${what}, against copying them as one`, unit: 'ms', measured, against, limit: 12 },
    { what: `memory for ${what}, against their size`, unit: 'MiB', measured: [taken], against: [size / MIB], limit: 1 },
  ]
}
