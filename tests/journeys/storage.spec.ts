import type { Page } from '@playwright/test'
import { strToU8, zipSync } from 'fflate'
import { enterLab } from './lab'
import { courseNames, expect, fillPhone, kill, logIn, readyForOffline, startDownload, test } from './phone'

test('no confirmed row is lost when the browser is killed again and again', async ({ server, startPhone }) => {
  let confirmed = 0
  for (let round = 0; round < 12; round++) {
    const phone = await startPhone()
    const page = phone.pages()[0] ?? (await phone.newPage())
    await enterLab(page, server.url)
    await page.evaluate(() => lab.openDatabase())
    expect(await page.evaluate(() => lab.soundness())).toBe('ok')
    expect(await page.evaluate(() => lab.lastRow())).toBeGreaterThanOrEqual(confirmed)
    expect(await page.evaluate(() => lab.rows())).toBe(await page.evaluate(() => lab.lastRow()))

    await page.exposeFunction('confirm', (last: number) => {
      confirmed = last
    })
    const writing = page.evaluate(async () => {
      for (let last = await lab.lastRow(); ; last += 50) {
        await lab.write(last + 1, 50)
        await (globalThis as unknown as { confirm(last: number): Promise<void> }).confirm(last + 50)
      }
    })
    writing.catch(() => {})
    const enough = confirmed + 100
    await expect.poll(() => confirmed, { intervals: [10] }).toBeGreaterThanOrEqual(enough)
    await new Promise((resolve) => setTimeout(resolve, Math.random() * 150))
    await kill(phone)
  }
})

test('small writes take hardly any room beside what they store', async ({ page, server }) => {
  await enterLab(page, server.url)
  await page.evaluate(() => lab.openDatabase())
  const used = () => page.evaluate(async () => (await navigator.storage.estimate()).usage ?? 0)
  const before = await used()
  await page.evaluate(async () => {
    for (let row = 0; row < 300; row++) await lab.write(row, 1)
  })
  expect((await used()) - before).toBeLessThan(2_000_000)
})

test('an unpacked package opens in a frame without a network, with its scripts and pictures', async ({
  page,
  server,
}) => {
  await page.goto('/TARVO/')
  await readyForOffline(page)
  await enterLab(page, server.url)
  const archive = zipSync({
    'index.html': strToU8('<script src="js/show.js"></script><p></p><img src="img/a.svg" onload="loaded(this)">'),
    'js/show.js': strToU8('function loaded(img) { document.querySelector("p").textContent = "width " + img.width }'),
    'img/a.svg': strToU8('<svg xmlns="http://www.w3.org/2000/svg" width="37" height="10"/>'),
  })
  const address = await page.evaluate(
    async (bytes) => lab.install(new Uint8Array(bytes), 'TARVO/SCORM/one/'),
    [...archive],
  )
  await server.close()
  await page.context().setOffline(true)
  await page.goto('/TARVO/')
  await page.evaluate((src) => document.body.append(Object.assign(document.createElement('iframe'), { src })), address)
  await expect(page.frameLocator('iframe').getByText('width 37')).toBeAttached()
})

test('an archive cannot write outside its folder', async ({ page, server }) => {
  await enterLab(page, server.url)
  const installed = page.evaluate(
    async (bytes) => lab.install(new Uint8Array(bytes), 'TARVO/SCORM/two/'),
    [...zipSync({ 'index.html': strToU8('fine'), '../../x': strToU8('out') })],
  )
  await expect(installed).rejects.toThrow()
})

/**
 * On a full phone, the database still writes over what it does not need any more. From now on, there is nothing such.
 */
async function fillDatabase(page: Page, url: string, prepare = async () => {}) {
  await enterLab(page, url)
  await page.evaluate(() => lab.openDatabase())
  await page.evaluate(prepare)
  for (const rows of [1000, 50, 1]) {
    const writing = page.evaluate(async (count) => {
      for (;;) await lab.writeAttempts(count)
    }, rows)
    await expect(writing).rejects.toThrow('SQLITE_')
  }
}

test('a full phone takes hundreds of answers, also after a restart with an update that needs a new column', async ({
  server,
  startPhone,
}) => {
  // A window that keeps nothing, as other journeys have, gives its files room byte by byte; a lasting one does not.
  const start = async () => {
    const phone = await startPhone()
    const page = phone.pages()[0] ?? (await phone.newPage())
    await enterLab(page, server.url)
    return { phone, page }
  }
  const before = await start()
  await before.page.evaluate(async () => {
    await lab.openDatabase()
    await lab.forgetColumn()
  })
  await kill(before.phone)

  const { page } = await start()
  await fillPhone(page)
  await page.evaluate(async () => {
    await lab.openDatabase()
    for (let row = 0; row < 300; row++) await lab.write(row, 1)
  })
  expect(await page.evaluate(() => lab.rows())).toBe(300)
  expect(await page.evaluate(() => lab.soundness())).toBe('ok')
})

test('a phone that can store nothing more starts with an update that needs a new column, and begins a test once a course is removed', async ({
  server,
  startPhone,
}) => {
  const phone = await startPhone()
  const page = phone.pages()[0] ?? (await phone.newPage())
  await page.goto(`${server.url}/TARVO/`)
  await logIn(page)
  for (const course of ['De-icing Check', 'Ground Power']) {
    await page.goto(`${server.url}/TARVO/Courses2`)
    await startDownload(page, course)
    await expect(page.getByText('Remove course')).toBeVisible()
  }
  await fillPhone(page)
  await fillDatabase(page, server.url, () => lab.forgetColumn())

  const beginTest = async () => {
    await page.goto(`${server.url}/TARVO/Courses2`)
    await page.getByRole('button', { name: 'De-icing Check' }).click()
    await page.getByRole('button', { name: /^Test/ }).click()
    await page
      .getByRole('listitem')
      .getByRole('button', { name: /^De-icing Check/ })
      .click()
  }
  await beginTest()
  await expect(page.locator('ion-toast')).toContainText('The phone’s storage is full. Remove a course or other files')
  await page.goto(`${server.url}/TARVO/Courses2`)
  const card = page.getByRole('listitem').filter({ hasText: 'Ground Power' })
  // It has given up no package.
  await expect(card).toContainText(/\d On this phone/)
  await page.getByRole('button', { name: 'Ground Power' }).click()
  await page.getByText('Remove course').click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await expect(courseNames(page)).toHaveCount(8)
  await expect(card).not.toContainText('this phone')
  await beginTest()
  await expect(page.getByRole('button', { name: /^Question 1 / })).toBeVisible()
})

test('a full phone opens its chapters, at the trainee’s newest place and for the first time', async ({ page }) => {
  const place = page.frameLocator('iframe').locator('#place')
  const press = (name: string) => page.frameLocator('iframe').getByRole('button', { name }).click()
  await page.goto('/TARVO/')
  await readyForOffline(page)
  await logIn(page)
  await startDownload(page, 'Ground Power')
  // What is still coming would find no room, either.
  await expect(page.getByText('Remove course')).toBeVisible()
  await page.getByRole('button', { name: /^Learn/ }).click()
  await page.getByRole('button', { name: '1. Connecting' }).click()
  await page.getByRole('button', { name: 'Play' }).click()
  await press('Next')
  await expect(place).toHaveText('2 of 3')
  await fillPhone(page)
  await press('Exit lesson')
  await page.getByRole('button', { name: 'Play' }).click()
  await expect(place).toHaveText('2 of 3')
  await press('Exit lesson')
  await page.getByRole('button', { name: 'Next' }).click()
  await expect(page).toHaveTitle(/^2. Starting/)
  await page.getByRole('button', { name: 'Play' }).click()
  await expect(place).toHaveText('1 of 3')
  await expect(page.getByText('storage is full')).toHaveCount(0)
})

test('a full phone opens the app, though its browser has lost one of the app’s own files', async ({ page }) => {
  await page.goto('/TARVO/')
  await readyForOffline(page)
  await page.evaluate(async () => {
    const script = document.querySelector<HTMLScriptElement>('script[src*=index]')?.src ?? ''
    for (const name of await caches.keys()) await (await caches.open(name)).delete(script)
  })
  await fillPhone(page)
  await page.reload()
  await expect(page.getByLabel('Username')).toBeVisible()
})

test('a full phone opens the app, also after a package was cut off, and gets room by removing a course', async ({
  page,
  server,
}) => {
  await page.goto('/TARVO/')
  await logIn(page)
  await startDownload(page, 'De-icing Check')
  await expect(page.getByText('Remove course')).toBeVisible()
  await page.getByRole('link', { name: 'My Courses' }).click()
  server.controls.trouble('GetScormContent', { slowMs: 60_000 })
  await startDownload(page, 'Ramp Safety')
  await expect.poll(() => server.controls.calls('GetScormContent').at(-1)?.inputs.Moodle_ScormId).toBe(50101)

  await fillPhone(page)
  await fillDatabase(page, server.url)
  await page.goto('/TARVO/Courses2')
  const notice = page.getByRole('dialog', { name: 'The phone’s storage is full' })
  await expect(notice).toContainText('no room for “Ramp Safety”')
  await notice.getByRole('button', { name: 'Ok' }).click()
  await page.getByRole('button', { name: 'De-icing Check' }).click()
  await page.getByText('Remove course').click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await expect(courseNames(page)).toHaveCount(8)
  const card = page.getByRole('listitem').filter({ hasText: 'De-icing Check' })
  await expect(card).not.toContainText('this phone')
})

test('a phone that can store nothing more says so when a download is to start, and takes the course once there is room', async ({
  page,
  server,
}) => {
  await page.goto('/TARVO/')
  await logIn(page)
  await expect(courseNames(page)).toHaveCount(8)
  const makeRoom = await fillPhone(page)
  await fillDatabase(page, server.url)
  await page.goto('/TARVO/Courses2')
  await page.getByRole('button', { name: 'Ground Power' }).click()
  await page.getByLabel("Don't ask me again").check()
  await page.getByRole('button', { name: 'Yes' }).click()
  await page.getByRole('dialog', { name: 'The phone’s storage is full' }).getByRole('button', { name: 'Ok' }).click()
  await page.getByRole('link', { name: 'My Courses' }).click()
  const card = page.getByRole('listitem').filter({ hasText: 'Ground Power' })
  await expect(card.getByRole('img', { name: 'Loading' })).toBeHidden()

  await makeRoom()
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await page.getByRole('button', { name: 'Ground Power' }).click()
  await page.getByText('Download all').click()
  await expect(page.getByText('Download all')).toBeHidden()
  await expect(page.getByText('All done')).toBeVisible()
})

test.describe('on an iPhone', () => {
  test.use({ serviceWorkers: 'block' })

  test('an app that has lost its open files in the background goes on, and does not call the phone full', async ({
    page,
    server,
  }) => {
    await page.route('**/assets/worker*', async (route) => {
      const response = await route.fetch()
      await route.fulfill({ response, body: `(${noteOpenFiles})();${await response.text()}` })
    })
    const loseFiles = () => page.workers()[0]?.evaluate(() => dispatchEvent(new Event('loseFiles')))
    await page.goto('/TARVO/')
    await logIn(page)
    await expect(courseNames(page)).toHaveCount(8)

    let nextEngine = page.waitForEvent('worker')
    await loseFiles()
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
    await nextEngine
    await startDownload(page, 'De-icing Check')
    await expect(page.getByText('Remove course')).toBeVisible()

    nextEngine = page.waitForEvent('worker')
    await loseFiles()
    await page.getByText('Remove course').click()
    await page.getByRole('button', { name: 'Yes' }).click()
    await expect(page.getByText('The app was interrupted. Please try again.')).toBeVisible()
    await nextEngine
    await page.getByText('Remove course').click()
    await page.getByRole('button', { name: 'Yes' }).click()
    await expect(courseNames(page)).toHaveCount(8)

    server.controls.trouble('GetScormContent', { slowMs: 1000 })
    await startDownload(page, 'Ground Power')
    await expect.poll(() => server.controls.calls('GetScormContent').length).toBe(1)
    await loseFiles()
    await expect(page.getByText('Remove course')).toBeVisible()
    await expect(page.getByRole('dialog')).toBeHidden()
  })
})

/** Runs in the engine before its own script, so that all its open files can be closed behind its back. */
function noteOpenFiles() {
  const open = FileSystemFileHandle.prototype.createSyncAccessHandle
  FileSystemFileHandle.prototype.createSyncAccessHandle = async function () {
    const access = await open.call(this)
    addEventListener('loseFiles', () => access.close())
    return access
  }
}
