import type { Page } from '@playwright/test'
import type { openLab } from '../lab/lab'

declare global {
  var lab: ReturnType<typeof openLab>
}

/** The lab runs on a page of the client's address that leaves the database alone. */
export async function enterLab(page: Page, url: string) {
  await page.goto(`${url}/TARVO/favicon.svg`)
  await page.evaluate(async () => {
    const { openLab } = await import(`${'/TARVO/lab/lab.js'}`)
    globalThis.lab = openLab()
  })
}
