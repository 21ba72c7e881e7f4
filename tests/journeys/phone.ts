import { type BrowserContext, test as base, chromium, expect, type Page } from '@playwright/test'
import type { TrainingServer } from '../../server/app'
import { LAB_CLIENT } from '../lab/build'
import { startTrainingServer } from '../support/trainingServer'

export { expect } from '@playwright/test'

export const ELENA = { username: 'elena.vidal', password: 'Runway-27L', code: '012345' }
export const JOMAR = { username: 'jomar.reyes', password: 'Taxiway-Bravo', code: '680024' }
export const INGRID = { username: 'ingrid.solberg', password: 'Visitor-Pass', code: '555012' }

interface Journey {
  /** What the browser has refused because of the client's policy. A journey that leaves any here fails. */
  violations: string[]
  /** A browser of the journey's own, which finds again what the one before has stored. */
  startPhone: (...args: string[]) => Promise<BrowserContext>
}

const watch = (phone: BrowserContext, violations: string[]) =>
  phone.on('console', (message) => {
    if (message.text().includes('Content Security Policy')) violations.push(message.text())
  })

/** Each journey has a server of its own, whose clients are phones that have never been there. */
export const test = base.extend<Journey & { server: TrainingServer }>({
  // biome-ignore lint/correctness/noEmptyPattern: the runner reads the first parameter's names
  server: async ({}, use) => {
    const server = await startTrainingServer({ clientFolder: LAB_CLIENT })
    await use(server)
    await server.close()
  },
  baseURL: async ({ server }, use) => use(server.url),
  // biome-ignore lint/correctness/noEmptyPattern: as above
  violations: async ({}, use) => {
    const violations: string[] = []
    await use(violations)
    expect(violations).toEqual([])
  },
  context: async ({ context, violations }, use) => {
    watch(context, violations)
    await use(context)
  },
  startPhone: async ({ launchOptions, violations }, use, info) =>
    use(async (...args) => {
      const options = { ...launchOptions, args: [...(launchOptions.args ?? []), ...args] }
      const phone = await chromium.launchPersistentContext(info.outputPath('phone'), options)
      watch(phone, violations)
      return phone
    }),
})

export async function fillIn(page: Page, trainee: typeof ELENA) {
  await page.getByLabel('Username').fill(trainee.username)
  await page.getByLabel('Password', { exact: true }).fill(trainee.password)
  await page.getByLabel('Google Authenticator Code').fill(trainee.code)
}

export async function tapLogin(page: Page, trainee = ELENA) {
  await fillIn(page, trainee)
  await page.getByRole('button', { name: 'Login' }).click()
}

/** Waits for what comes of it: on a first visit, the engine may still be on its way. */
export async function logIn(page: Page, trainee = ELENA) {
  await tapLogin(page, trainee)
  await expect(page.getByLabel('Logging in')).toBeHidden()
}

export const courseNames = (page: Page) => page.getByRole('listitem').getByRole('heading')

export async function openMenu(page: Page) {
  await page.getByRole('button', { name: 'Menu' }).click()
}

export async function logOut(page: Page) {
  await openMenu(page)
  await page.getByText('Logout').click()
}

/** Opens a course that is not on the phone yet, and agrees to its download. */
export async function startDownload(page: Page, course: string) {
  await page.getByRole('button', { name: course }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
}

/** The screen before has gone. On a busy machine it is still there for a moment, and would be read or tapped. */
export const settled = (page: Page) => expect(page.locator('#screens > *')).toHaveCount(1)

/** A real finger, which the browser follows, too. It waits until the screen has come to rest. */
export async function swipe(page: Page, from: number, to: number) {
  await settled(page)
  const line = await page.context().newCDPSession(page)
  const at = (x: number) => [{ x, y: 600 }]
  await line.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: at(from) })
  await line.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: at(to) })
  await line.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}

/** The browser's own Back, which passes over entries that a page has made without a tap. */
export async function pressBack(page: Page) {
  const line = await page.context().newCDPSession(page)
  await line.send('Input.dispatchMouseEvent', { type: 'mouseReleased', button: 'back', x: 0, y: 0 })
}

/** The client's own files are on the phone once its service worker is at work. */
export const readyForOffline = (page: Page) => page.evaluate(async () => void (await navigator.serviceWorker.ready))

/** From now on, the phone has room for no more than so many bytes. Gives a step that makes some. */
export async function fillPhone(page: Page, left = 0) {
  const line = await page.context().newCDPSession(page)
  const { origin } = new URL(page.url())
  const { usage } = await line.send('Storage.getUsageAndQuota', { origin })
  await line.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: usage + left })
  return () => line.send('Storage.overrideQuotaForOrigin', { origin })
}

/** As when the phone ends the browser, or loses its power. */
export async function kill(phone: BrowserContext) {
  const line = await phone.browser()?.newBrowserCDPSession()
  const { processInfo = [] } = (await line?.send('SystemInfo.getProcessInfo')) ?? {}
  for (const { id, type } of processInfo) if (type === 'browser') process.kill(id, 'SIGKILL')
  await phone.close().catch(() => {})
}
