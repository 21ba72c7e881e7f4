/*
 * Stores the same number of rows in two ways by turns, in one page whose database is opened once.
 * A limit of 1 means that the way through the entity actions may take no longer than the bare
 * statement.
 */
import { enterLab } from '../tests/journeys/lab'
import type { Bench, Comparison } from './run'

const ROWS = 10_000
const ROUNDS = 9

export async function measureStoring({ page, server }: Bench): Promise<Comparison[]> {
  await enterLab(page, server.url)
  await page.evaluate(() => lab.openDatabase())
  const measured: number[] = []
  const against: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    measured.push(await page.evaluate((rows) => lab.storeChoices(rows), ROWS))
    against.push(await page.evaluate((rows) => lab.storeChoicesBare(rows), ROWS))
  }
  const what = '10,000 choices through the entity actions, against a bare statement'
  return [{ what, unit: 'ms', measured, against, limit: 1 }]
}
