/*
 * Measures first visits over one slow line, each in a browser context of its own. A round opens
 * the app, notes when its login form can be tapped and which script the page names, then loads
 * that script alone over the same line as the yardstick.
 */
import type { Bench, Comparison } from './run'
import { slowLineTo } from './slowLine'

const ROUNDS = 3

/** Opens the address on a phone that has never been there. */
async function visit<T>(bench: Bench, url: string, measure: (page: Bench['page']) => Promise<T>): Promise<T> {
  const newPhone = await bench.phone.browser()?.newContext({ viewport: bench.page.viewportSize() })
  if (!newPhone) throw new Error('The browser has no room for another phone')
  const page = await newPhone.newPage()
  // Going on at the commit lets the measuring begin while the page still loads; after the load
  // event an earlier moment would be missed.
  await page.goto(url, { waitUntil: 'commit' })
  const result = await measure(page)
  await newPhone.close()
  return result
}

/** From the address until a finger would meet the username field and the button, in the page's own time. */
async function untilForm(page: Bench['page']) {
  const time = await page.waitForFunction(() => {
    const button = [...document.querySelectorAll('ion-button')].find(
      ({ textContent }) => textContent?.trim() === 'Login',
    )
    // The topmost element at the middle of each target has to lie within it, so a cover over the
    // form counts as not ready. A missing target gives undefined and keeps the wait going.
    const canBeTapped = [document.querySelector('input[autocomplete="username"]'), button].every((target) => {
      const { x, y, width, height } = target?.getBoundingClientRect() ?? new DOMRect()
      return target?.contains(document.elementFromPoint(x + width / 2, y + height / 2))
    })
    return canBeTapped && performance.now()
  })
  const script = await page.locator('script[src]').getAttribute('src')
  return { time: Number(await time.jsonValue()), script: script ?? '' }
}

async function untilLoaded(page: Bench['page']) {
  await page.waitForLoadState()
  return page.evaluate(() => performance.getEntriesByType('navigation')[0]?.duration ?? Number.NaN)
}

export async function measureFirstVisit(bench: Bench): Promise<Comparison[]> {
  const line = await slowLineTo(bench.server.url)
  const measured: number[] = []
  const against: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    const { time, script } = await visit(bench, `${line.url}/TARVO/`, untilForm)
    measured.push(time)
    // The script's attribute is joined to the address as it stands, so it has to begin with a
    // slash.
    against.push(await visit(bench, line.url + script, untilLoaded))
  }
  line.close()
  const what = 'a first visit on a slow line until the login form can be tapped, against its script’s way alone'
  return [{ what, unit: 'ms', measured, against, limit: 1.5 }]
}
