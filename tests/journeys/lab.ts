import type { Page } from '@playwright/test'
import type { openEngine, openLab } from '../lab/lab'

declare global {
  var lab: ReturnType<typeof openLab>
  var engine: Awaited<ReturnType<typeof openEngine>>['engine']
}

const LAB = '/TARVO/lab/lab.js'

/** The lab runs on a page of the client's address that leaves the database alone. */
const openEmptyPage = (page: Page, url: string) => page.goto(`${url}/TARVO/favicon.svg`)

export async function enterLab(page: Page, url: string) {
  await openEmptyPage(page, url)
  await page.evaluate(async (address) => {
    globalThis.lab = (await import(address)).openLab()
  }, LAB)
}

export async function enterEngine(page: Page, url: string) {
  await openEmptyPage(page, url)
  await page.evaluate(async (address) => {
    globalThis.engine = (await (await import(address)).openEngine()).engine
  }, LAB)
}
