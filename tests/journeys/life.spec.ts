import { createHash } from 'node:crypto'
import { cp, readdir, readFile, writeFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { LAB_CLIENT } from '../lab/build'
import { CREDENTIALS } from '../support/credentials'
import { startTrainingServer } from '../support/trainingServer'
import { enterEngine } from './lab'
import {
  courseNames,
  expect,
  fillPhone,
  logIn,
  openMenu,
  readyForOffline,
  startDownload,
  tapLogin,
  test,
} from './phone'

async function change(file: string, what: RegExp, by: string) {
  const text = await readFile(file, 'utf8')
  expect(what.test(text)).toBe(true)
  await writeFile(file, text.replace(what, by))
}

/** A phone with a client that can change on its server. */
async function install(page: Page, client: string) {
  await cp(LAB_CLIENT, client, { recursive: true })
  const server = await startTrainingServer({ clientFolder: client })
  await page.goto(`${server.url}/TARVO/`)
  await readyForOffline(page)
  return server
}

/** The next version has another title, and another file with its styles. */
async function release(client: string) {
  const files = await readdir(`${client}/assets`)
  const styles = files.find((name) => /^screens.*css$/.test(name))
  await cp(`${client}/assets/${styles}`, `${client}/assets/next.css`)
  await change(`${client}/index.html`, /(?<=<title>)/, 'The next ')
  const checksum = createHash('sha256').update(await readFile(`${client}/index.html`))
  const entry = `sha256-${checksum.digest('base64')}","revision":"next`
  await change(`${client}/service-worker.js`, /sha256-[^"]+","revision":"[^"]+(?=","url":"index.html")/, entry)
  await change(`${client}/service-worker.js`, /screens-[^"]+css/, 'next.css')
}

/** What becomes of the new version that the browser finds. */
const update = (page: Page) =>
  page.evaluate(async () => {
    const registration = await navigator.serviceWorker.ready
    await registration.update()
    const { installing } = registration
    return new Promise((resolve) => installing?.addEventListener('statechange', () => resolve(installing.state)))
  })

test('a new version comes whole, waits for the next start, and then is there', async ({ page, context }, info) => {
  const client = info.outputPath('client')
  const server = await install(page, client)

  await release(client)
  const styles = await readFile(`${client}/assets/next.css`)
  await writeFile(`${client}/assets/next.css`, 'Of another version')
  expect(await update(page)).toBe('redundant')
  await writeFile(`${client}/assets/next.css`, styles)
  expect(await update(page)).toBe('installed')
  await page.reload()
  await expect(page).toHaveTitle('TARVO Mobile')

  await page.close()
  await expect(async () => {
    const next = await context.newPage()
    await next.goto(`${server.url}/TARVO/`)
    const title = await next.title()
    await next.close()
    expect(title).toBe('The next TARVO Mobile')
  }).toPass()
  await server.close()
})

test('a new version stays away as long as the phone has hardly any room', async ({ page, context }, info) => {
  const client = info.outputPath('client')
  const server = await install(page, client)
  await release(client)
  let isFetched = false
  context.on('request', (request) => {
    isFetched ||= request.url().endsWith('/index.html')
  })
  for (const left of [0, 2_000_000]) {
    const makeRoom = await fillPhone(page, left)
    expect(await update(page)).toBe('redundant')
    await makeRoom()
  }
  expect(isFetched).toBe(false)
  expect(await update(page)).toBe('installed')
  expect(isFetched).toBe(true)
  await server.close()
})

test('an engine does not take another one’s answer for a question about room', async ({ page }) => {
  await page.goto('/TARVO/')
  await readyForOffline(page)
  const heard = await page.evaluate(async () => {
    const line = new BroadcastChannel('tarvo-room')
    const answers: unknown[] = []
    const answered = new Promise((resolve) => {
      line.onmessage = ({ data }) => resolve(answers.push(data))
    })
    line.postMessage('Is there room?')
    await answered
    line.postMessage(true)
    await new Promise((resolve) => setTimeout(resolve, 1000))
    return answers
  })
  expect(heard).toEqual([true])
})

test('a new version stays away when the app closes before anybody can tell whether there is room', async ({
  page,
  context,
}, info) => {
  const client = info.outputPath('client')
  const server = await install(page, client)
  await release(client)
  // No engine is at work there.
  await page.goto(`${server.url}/TARVO/favicon.svg`)
  const found = context.waitForEvent('serviceworker')
  await page.evaluate(() => void navigator.serviceWorker.ready.then((registration) => registration.update()))
  const next = await found
  // Nor there, though the address is the same.
  await page.goto(`${server.url}/elsewhere`)
  const state = () => next.evaluate<string>('serviceWorker.state').catch(() => 'redundant')
  await expect.poll(state).not.toMatch(/parsed|installing/)
  expect(await state()).toBe('redundant')
  await server.close()
})

test('where a version cannot start, “Try again” takes the next one', async ({ page }, info) => {
  const client = info.outputPath('client')
  const server = await install(page, client)
  await release(client)
  expect(await update(page)).toBe('installed')
  await page.addInitScript(() => {
    globalThis.Worker = class extends Worker {
      constructor() {
        super('gone.js')
      }
    }
  })
  await page.reload()
  await expect(async () => {
    await page.getByRole('button', { name: 'Try again' }).click()
    await expect(page).toHaveTitle('The next TARVO Mobile', { timeout: 5000 })
  }).toPass()
  await server.close()
})

test('after a release during a first visit the page loads itself again, but only once', async ({ page, context }) => {
  await context.route('**/service-worker.js', (route) => route.abort())
  await page.goto('/TARVO/')
  const loads: string[] = []
  page.on('request', (request) => request.isNavigationRequest() && loads.push(request.url()))
  const gone = '**/assets/screens*'
  await page.route(gone, (route) => route.fulfill({ status: 404 }))
  await tapLogin(page)
  await expect(page.getByRole('heading', { name: 'The app could not start' })).toBeVisible()
  await page.unroute(gone)
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect(courseNames(page)).toHaveCount(8)
  expect(loads).toHaveLength(2)
})

/** Such a file stays on its way until the returned function says how that ends. */
async function holdBack(page: Page, file: string) {
  let end = (_how: 'continue' | 'abort') => {}
  const ended = new Promise<'continue' | 'abort'>((resolve) => {
    end = resolve
  })
  await page.route(file, async (route) => route[await ended](), { times: 1 })
  return end
}

test('a first visit takes a login while the engine is on its way, and fetches nothing for later before', async ({
  page,
}) => {
  const fetched: string[] = []
  page.on('request', (request) => fetched.push(request.url()))
  const isFetched = (part: string) => fetched.some((url) => url.includes(part))
  const end = await holdBack(page, '**/*.wasm')
  await page.goto('/TARVO/')
  await tapLogin(page)
  await expect(page.getByLabel('Logging in')).toBeVisible()
  await expect.poll(() => isFetched('.wasm')).toBe(true)
  expect(await page.evaluate(async () => (await navigator.serviceWorker.getRegistrations()).length)).toBe(0)
  expect(isFetched('/assets/screens')).toBe(false)
  end('continue')
  await expect(courseNames(page)).toHaveCount(8)
})

test('a first visit that the network cuts off says so and can be tried again', async ({ page }) => {
  const end = await holdBack(page, '**/assets/worker*')
  await page.goto('/TARVO/')
  await tapLogin(page)
  end('abort')
  await expect(page.getByRole('heading', { name: 'The app could not start' })).toBeVisible()
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect(page.getByLabel('Username')).toBeVisible()
})

test('the login form gives way to another window, and to the courses of somebody who is known after all', async ({
  page,
  context,
}) => {
  await context.route('**/service-worker.js', (route) => route.abort())
  const form = page.getByLabel('Username')
  const endFirst = await holdBack(page, '**/assets/worker*')
  await page.goto('/TARVO/')
  await expect(form).toBeVisible()
  const other = await context.newPage()
  await other.goto('/TARVO/')
  await logIn(other)
  await expect(courseNames(other)).toHaveCount(8)
  endFirst('continue')
  await expect(page.getByRole('status')).toContainText('open in another window')

  await other.close()
  await expect(courseNames(page)).toHaveCount(8)
  // As a package may do.
  await page.evaluate(() => localStorage.clear())
  const endNext = await holdBack(page, '**/*.wasm')
  await page.reload()
  await expect(form).toBeVisible()
  endNext('continue')
  await expect(courseNames(page)).toHaveCount(8)
})

test('a first visit on a poor line gets all that it needs offline, without another start', async ({
  page,
  context,
}) => {
  await page.clock.install()
  const failed: string[] = []
  for (const file of ['service-worker.js', 'index.html']) {
    await context.route(
      (url) => url.pathname === `/TARVO/${file}`,
      async (route) => {
        await route.abort()
        failed.push(file)
      },
      { times: 1 },
    )
  }
  await page.goto('/TARVO/')
  await expect(page.getByLabel('Username')).toBeVisible()
  const isReady = async () => {
    await page.clock.runFor(30_000)
    return page.evaluate(async () => Boolean((await navigator.serviceWorker.getRegistration())?.active))
  }
  await expect.poll(isReady).toBe(true)
  expect(failed).toEqual(['service-worker.js', 'index.html'])
  await context.setOffline(true)
  await page.reload()
  await expect(page.getByLabel('Username')).toBeVisible()
})

test('the browser is asked at each start to keep what is stored, since it may refuse that at the first login', async ({
  page,
}) => {
  await page.goto('/TARVO/')
  await logIn(page)
  let isAsked = false
  await page.exposeFunction('noteRequest', () => {
    isAsked = true
  })
  await page.addInitScript(`StorageManager.prototype.persist = async () => noteRequest()`)
  await page.reload()
  await expect.poll(() => isAsked).toBe(true)
})

test('an engine that the phone ends is replaced, with everything that was there', async ({ page }) => {
  await page.goto('/TARVO/')
  await logIn(page)
  await expect(courseNames(page)).toHaveCount(8)
  const [engine] = page.workers()
  await engine?.evaluate(() => close())
  await page.getByRole('button', { name: 'Menu' }).click()
  await expect(page.getByText('Elena Vidal')).toBeVisible()
})

/** The phone ends the engine as soon as it is asked for this, and so often the ones that follow. */
const endAt = (page: Page, call: string, engines = 1) =>
  page.evaluate(
    ([name, count]) => {
      let left = count
      const { postMessage } = Worker.prototype
      Worker.prototype.postMessage = function (message, ...others: unknown[]) {
        if (left === 0 || message.path?.[0] !== name) return postMessage.call(this, message, ...(others as []))
        left--
        this.terminate()
      }
    },
    [call, engines] as const,
  )

test('a new engine answers what can be asked twice, and nothing else that was asked of the one before', async ({
  page,
  server,
}) => {
  await enterEngine(page, server.url)
  await endAt(page, 'user')
  expect(await page.evaluate(() => engine.user())).toMatchObject({ id: 0 })
  await endAt(page, 'user', 2)
  await expect(page.evaluate(() => engine.user())).rejects.toThrow('The app was interrupted')
  await endAt(page, 'DoLogin')
  const logIn = page.evaluate((credentials) => engine.DoLogin(credentials), CREDENTIALS[7])
  await expect(logIn).rejects.toThrow('The app was interrupted')
  expect(server.controls.calls('DoLogin')).toEqual([])
})

test('open screens read again when a new engine has taken over, and an answer is kept', async ({ page }) => {
  /** Neither the engine nor the next one lives to answer the screen that opens. */
  async function open(name: string | RegExp, call: string) {
    await endAt(page, call, 2)
    await page.getByRole('button', { name }).click()
  }
  const back = (steps: number) => page.evaluate((by) => history.go(-by), steps)
  const removal = page.getByRole('button', { name: 'Remove course' })
  await page.goto('/TARVO/')
  await logIn(page)
  await startDownload(page, 'Ramp Safety')
  await expect(removal).toBeVisible()
  await back(1)
  await open('Ramp Safety', 'ReadCourse')
  await expect(removal).toBeVisible()
  await open(/^Learn/, 'ReadChapterList')
  await open(/Engines/, 'ReadChapterOverview')
  await expect(page.getByRole('button', { name: 'Play' })).toBeVisible()
  await back(2)
  await open(/^Feedback/, 'ReadFeedback')
  await expect(page.getByRole('button', { name: 'Start' })).toBeVisible()
  await back(1)
  await open(/^Practice/, 'ReadQuizList')
  await open(/^Moving about/, 'ReadQuiz')
  await open(/^Question 1 /, 'ReadQuestion')
  await endAt(page, 'AnswerQuestion')
  await page.locator('button.choice').first().click()
  await expect(page.getByText('Explanation:')).toBeVisible()
  await endAt(page, 'ReadQuizResult', 2)
  await page.getByRole('button', { name: 'View results' }).click()
  await page.getByRole('button', { name: 'Submit' }).click()
  await page.getByRole('button', { name: 'Submit answers' }).click()
  await expect(page.getByText('Your score has been submitted')).toBeVisible()
  await endAt(page, 'ReadTopScores', 2)
  await page.getByRole('link', { name: 'View Top Scores' }).click()
  await expect(page.getByRole('heading', { name: 'Top Scores' })).toBeVisible()
})

test('the place in a package is kept, though the phone ends the engine just then', async ({ page }) => {
  const frame = page.frameLocator('iframe')
  const play = page.getByRole('button', { name: 'Play' })
  await page.goto('/TARVO/')
  await readyForOffline(page)
  await logIn(page)
  await startDownload(page, 'Ground Power')
  await page.getByRole('button', { name: /^Learn/ }).click()
  await page.getByRole('button', { name: '1. Connecting' }).click()
  await play.click()
  await expect(frame.locator('#place')).toHaveText('1 of 3')
  await endAt(page, 'KeepPackageState')
  await frame.locator('body').evaluate((body) => {
    const press = (name: string) => [...body.querySelectorAll('button')].find((b) => b.textContent === name)?.click()
    press('Next')
    press('Exit lesson')
  })
  await expect(page.locator('iframe')).toHaveCount(0)
  await play.click()
  await expect(frame.locator('#place')).toHaveText('2 of 3')
})

test('Back closes what lies over a screen, and leads nobody who is logged in to the login form', async ({ page }) => {
  await page.goto('/TARVO/')
  await logIn(page)
  await startDownload(page, 'De-icing Check')
  const remove = page.getByRole('button', { name: 'Remove course' })
  await remove.click()
  await expect(page.getByRole('dialog')).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(remove).toBeFocused()
  await openMenu(page)
  await expect(page.getByText('Logout')).toBeVisible()
  await page.goBack()
  await expect(page.getByText('Logout')).toBeHidden()
  // As on a phone that shows everything at twice its size.
  await page.setViewportSize({ width: 195, height: 422 })
  await openMenu(page)
  await expect(page.locator('ion-menu')).toBeFocused()
  await page.touchscreen.tap(185, 300)
  await expect(page.getByText('Logout')).toBeHidden()
  await expect(page).toHaveTitle('De-icing Check – TARVO Mobile')
  await page.goBack()
  await expect(courseNames(page)).toHaveCount(8)
  await page.goto('/TARVO/Login')
  await expect(courseNames(page)).toHaveCount(8)
})

test('an entry that is tapped while the menu is still coming in closes it, and leaves the next screen within reach', async ({
  page,
}) => {
  async function tapEarly(name: string) {
    const entry = await page.locator('ion-item', { hasText: name }).elementHandle()
    await page.evaluate((item) => {
      addEventListener('ionWillOpen', () => (item as HTMLElement).click(), { once: true })
    }, entry)
    await openMenu(page)
  }
  await page.goto('/TARVO/')
  await logIn(page)
  await tapEarly('FAQ')
  await expect(page).toHaveTitle(/^Frequently Asked Questions/)
  await expect(page.getByText('Logout')).toBeHidden()
  await tapEarly('Logout')
  await logIn(page)
  await expect(courseNames(page)).toHaveCount(8)
})

test('when the server has ended the session, the login form says so, and everything goes on', async ({
  page,
  server,
}) => {
  await page.goto('/TARVO/')
  await logIn(page)
  await expect(courseNames(page)).toHaveCount(8)
  server.controls.reset()
  await page.reload()
  await expect(page.getByRole('status')).toContainText('Your session has ended')
  await logIn(page)
  await expect(courseNames(page)).toHaveCount(8)

  server.controls.trouble('GetScormContent', { slowMs: 1000 })
  await page.getByRole('button', { name: 'Ramp Safety' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await expect.poll(() => server.controls.calls('GetScormContent').length).toBe(1)
  server.controls.reset()
  await expect(page.getByText('Your session has ended')).toBeVisible()
  await expect(page.getByRole('dialog')).toBeHidden()
  await logIn(page)
  await expect.poll(() => server.controls.calls('GetScormContent').length, { timeout: 15_000 }).toBeGreaterThan(0)
})

test('a browser that keeps nothing is told from an app that cannot start', async ({ server, startPhone }) => {
  const phone = await startPhone('--host-resolver-rules=MAP phone.test 127.0.0.1')
  const page = await phone.newPage()
  await page.goto(`http://phone.test:${new URL(server.url).port}/TARVO/`)
  await expect(page.getByText('This browser keeps nothing on the phone')).toBeVisible()
  await phone.close()
})

test('a phone without one free byte says so, though its browser names another reason', async ({ page }) => {
  const shut = `StorageManager.prototype.getDirectory = async () => {
    throw new DOMException('The state had changed since it was read from disk', 'InvalidStateError')
  };`
  await page.addInitScript(shut)
  await page.route('**/assets/worker*', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: shut + (await response.text()) })
  })
  await page.goto('/TARVO/')
  await expect(page.getByText('The phone’s storage is full. Please remove files')).toBeVisible()
})

test('the browser lets neither a slipped-in script run nor another site in, also after a start from the phone', async ({
  page,
  context,
  violations,
}) => {
  await page.goto('/TARVO/')
  await readyForOffline(page)
  await context.setOffline(true)
  await page.reload()
  await expect(page.getByRole('button', { name: 'Login' })).toBeVisible()
  await page.evaluate(() => {
    const place = document.createElement('div')
    place.innerHTML = '<b onclick="document.title = 0"></b><iframe src="https://elsewhere.test/"></iframe>'
    document.body.append(place)
    place.querySelector('b')?.click()
  })
  await expect.poll(() => violations).toHaveLength(2)
  expect(violations.splice(0).join()).toMatch(/script-src 'self'.*frame-src 'self'/s)
  await expect(page).not.toHaveTitle('0')
})
