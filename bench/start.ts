/*
 * Times the app's start without a network until the course list is drawn, against a lab page that
 * only opens the database. One visit with a login comes first, so that the list and the client are
 * on the phone before the network goes.
 */
import { enterLab } from '../tests/journeys/lab'
import { courseNames, logIn, readyForOffline } from '../tests/journeys/phone'
import type { Bench, Comparison } from './run'

const ROUNDS = 9

/** From the opening of the address to the drawn list, in the page's own time. */
async function start(page: Bench['page'], url: string) {
  await page.goto(`${url}/TARVO/`)
  // The page's clock starts with the navigation, so the time holds the loading too.
  const drawn = await page.waitForFunction(() => document.querySelector('li h2') && performance.now())
  return (await drawn.jsonValue()) ?? Number.NaN
}

async function openDatabaseOnly(page: Bench['page'], url: string) {
  await enterLab(page, url)
  await page.evaluate(() => lab.openDatabase())
  return page.evaluate(() => performance.now())
}

export async function measureStart({ phone, page, server: { url } }: Bench): Promise<Comparison[]> {
  await page.goto(`${url}/TARVO/`)
  await logIn(page)
  await courseNames(page).first().waitFor()
  await readyForOffline(page)
  const measured: number[] = []
  const against: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    against.push(await openDatabaseOnly(page, url))
    await phone.setOffline(true)
    measured.push(await start(page, url))
    // The next round enters the lab with the network on.
    await phone.setOffline(false)
  }
  const what = 'from the address to the course list, against opening the database alone'
  return [{ what, unit: 'ms', measured, against, limit: 2 }]
}
