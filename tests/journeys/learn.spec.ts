import type { Page } from '@playwright/test'
import { ActivityType } from '@/records/enumerations'
import {
  ELENA,
  expect,
  JOMAR,
  kill,
  logIn,
  logOut,
  openMenu,
  readyForOffline,
  startDownload,
  swipe,
  test,
} from './phone'

const listed = (page: Page, chapter: string) => page.getByRole('button', { name: chapter })
const heart = (page: Page, chapter: string) => listed(page, chapter).getByRole('img', { name: 'Finished' })
const finished = (page: Page) => page.getByRole('heading', { name: 'You have finished this chapter.' })

async function accept(page: Page) {
  await page.getByRole('button', { name: 'Yes' }).click()
}

/** From the course list to the chapters of a course that is not on the phone yet. */
async function download(page: Page, course: string) {
  await startDownload(page, course)
  await expect(page.getByRole('button', { name: 'Remove course' })).toBeVisible()
  await page.getByRole('button', { name: /^Learn/ }).click()
}

/** The package in its frame. */
function packageOn(page: Page) {
  const frame = page.frameLocator('iframe')
  const play = page.getByRole('button', { name: 'Play' })
  return {
    async open() {
      // The chapter before may still be on its way out.
      await expect(play).toHaveCount(1)
      await play.click()
    },
    press: (name: string) => frame.getByRole('button', { name, exact: true }).click(),
    place: frame.locator('#place'),
    run: (step: () => void) => frame.locator('body').evaluate(step),
  }
}

test.beforeEach(async ({ page }) => {
  await page.goto('/TARVO/')
  await readyForOffline(page)
  await logIn(page)
})

for (const { kind, chapter, leave } of [
  { kind: 'pages', chapter: '1. Connecting ground power', leave: 'Exit lesson' },
  { kind: 'slides', chapter: '2. Starting with air', leave: 'Save progress' },
]) {
  test(`a chapter of ${kind} goes on where it was left, without a network, until it is finished`, async ({ page }) => {
    const { open, press, place, run } = packageOn(page)
    await download(page, 'Ground Power')
    await page.context().setOffline(true)
    await listed(page, chapter).click()
    await open()
    await press('Next')
    await run(() => location.reload())
    await expect(place).toHaveText('2 of 3')
    await run(() => location.assign('assets/look.css'))
    await expect(place).toBeHidden()
    await run(() => history.back())
    await expect(place).toHaveText('2 of 3')
    await press(leave)
    await expect(finished(page)).toBeHidden()
    await open()
    await expect(place).toHaveText('2 of 3')

    await page.goBack()
    await expect(place).toBeHidden()
    await open()
    await expect(place).toHaveText('2 of 3')
    await press('Next')
    await press('Finish')
    await expect(finished(page)).toBeVisible()
    await page.goBack()
    await expect(heart(page, chapter)).toBeVisible()
    await expect(page.getByRole('img', { name: 'Finished' })).toHaveCount(1)
  })
}

test('trainees who share a phone each have a place of their own', async ({ page }) => {
  const { open, press, place } = packageOn(page)
  const notice = page.getByRole('button', { name: 'Ok' })
  await page.addLocatorHandler(notice, () => notice.click())
  const toChapter = async () => {
    await page.getByRole('button', { name: 'Passenger Assistance' }).click()
    await page.getByRole('button', { name: /^Learn/ }).click()
    await listed(page, '1. Ask before').click()
  }
  await download(page, 'Passenger Assistance')
  await listed(page, '1. Ask before').click()
  // The course's own picture, not the one for courses without any.
  await expect(page.locator('.play img').first()).toHaveAttribute('src', /^blob:/)
  await open()
  await press('Next')
  /** What the package keeps beside the place that it hands over. */
  const own = () => page.evaluate(() => [localStorage.getItem('own'), sessionStorage.getItem('own')])
  await page
    .frameLocator('iframe')
    .locator('body')
    .evaluate(() => {
      localStorage.setItem('own', 'Elena')
      sessionStorage.setItem('own', 'Elena')
    })
  await press('Exit lesson')
  await page.goto('/TARVO/')
  await logOut(page)
  await logIn(page, ELENA)
  await expect(page).toHaveURL(/Courses2/)
  expect(await own()).toEqual(['Elena', 'Elena'])
  await logOut(page)
  await expect(page).toHaveURL(/Login/)
  await page.reload()

  await logIn(page, JOMAR)
  await toChapter()
  expect(await own()).toEqual([null, null])
  await open()
  await expect(place).toHaveText('1 of 3')
  await press('Next')
  await press('Next')
  await press('Finish')
  await expect(finished(page)).toBeVisible()
  await page.goto('/TARVO/')
  await logOut(page)

  await logIn(page, ELENA)
  await toChapter()
  await expect(finished(page)).toBeHidden()
  await open()
  await expect(place).toHaveText('2 of 3')
})

test('a browser that is killed at the first opening costs neither the package nor the place', async ({
  server,
  startPhone,
}) => {
  const phone = await startPhone()
  const page = await phone.newPage()
  await page.goto(`${server.url}/TARVO/`)
  await readyForOffline(page)
  await logIn(page)
  await download(page, 'Ground Power')
  await listed(page, '1. Connecting').click()
  const before = packageOn(page)
  await before.open()
  await before.press('Next')
  await expect(before.place).toHaveText('2 of 3')
  await kill(phone)

  const again = await startPhone()
  const next = await again.newPage()
  await next.goto(`${server.url}/TARVO/Course_Learn_Single?Moodle_CourseId=507`)
  await listed(next, '1. Connecting').click()
  const { open, press, place } = packageOn(next)
  await open()
  await expect(place).toHaveText('2 of 3')
  await press('Exit lesson')
  await expect(next.getByRole('button', { name: 'Play' })).toBeVisible()
  await again.close()
})

test('Back after two returns leads to the list, and brings no old place back', async ({ page }) => {
  const { open, press, place, run } = packageOn(page)
  await download(page, 'Ground Power')
  await listed(page, '1. Connecting').click()
  for (const there of ['2 of 3', '3 of 3']) {
    await open()
    await press('Next')
    await expect(place).toHaveText(there)
    await press('Exit lesson')
    await expect(page.locator('iframe')).toHaveCount(0)
    await expect(page).not.toHaveURL(/html=|done=/)
  }
  await page.goBack()
  await expect(page).toHaveURL(/Course_Learn_Single/)
  await listed(page, '1. Connecting').click()
  await expect(page).toHaveURL(/Course_Learn_Chapter/)
  await page.reload()
  await open()
  await expect(place).toHaveText('3 of 3')
  await run(() => parent.postMessage({ leave: '?html=a place that only an older edition can read' }, location.origin))
  await open()
  await expect(place).toHaveText('1 of 3')
})

test('a course may have any title, and the server’s log tells which slides were viewed', async ({ page, server }) => {
  const CourseTitle = "L'été: 100% & <Plus> #1+2"
  await page.route(/Sync_TAVR_User_Course/, async (route) => {
    const response = await route.fetch()
    const courses = await response.text()
    await route.fulfill({ response, body: courses.replace('Ground Power and Air Start', CourseTitle) })
  })
  server.controls.unenrol(7, 501)
  await page.reload()
  await download(page, CourseTitle)
  const { open, press, place } = packageOn(page)
  for (const [chapter, leave] of [
    ['1. Connecting', 'Exit lesson'],
    ['2. Starting', 'Save progress'],
  ] as const) {
    await listed(page, chapter).click()
    await open()
    await press('Next')
    await press(leave)
    await expect(page.getByRole('link', { name: CourseTitle, exact: true })).toBeVisible()
    await open()
    await expect(place).toHaveText('2 of 3')
    await press(leave)
    await page.getByRole('link', { name: 'Learn' }).click()
  }
  const logged = (module: string) => server.controls.log().findLast((line) => line.module === module)?.text
  await expect
    .poll(() => ['html', 'current', 'viewed', 'course'].map(logged))
    .toEqual(['s1,s2|s2', 's1', 's1,s2', 's2'])
})

test('a swipe leads to the next chapter, and from the last one to the list', async ({ page }) => {
  const title = page.getByRole('heading', { level: 1 })
  await download(page, 'Ground Power')
  await listed(page, '1. Connecting').click()
  await expect(title).toHaveText(['1. Connecting ground power'])
  await swipe(page, 350, 50)
  await expect(title).toHaveText(['2. Starting with air'])
  await swipe(page, 350, 50)
  await expect(title).toHaveText(['Ground Power and Air Start'])
  await listed(page, '2. Starting').click()
  await expect(title).toHaveText(['2. Starting with air'])
  await swipe(page, 50, 350)
  await expect(title).toHaveText(['1. Connecting ground power'])
})

const uploads = (server: { controls: { calls(action: 'SyncAllProgress'): { inputs: Record<string, unknown> }[] } }) =>
  server.controls
    .calls('SyncAllProgress')
    .map(({ inputs }) => (inputs.LearnList as { MoodleScromId: number }[]).map(({ MoodleScromId }) => MoodleScromId))

test('what was finished offline goes up once, and of several only what was refused goes up again', async ({
  page,
  server,
}) => {
  await download(page, 'Ramp Safety')
  await listed(page, '1. The ramp').click()
  await page.context().setOffline(true)
  for (const name of ['1. The ramp', '2. What you', '3. Engines']) {
    await expect(page.getByRole('heading', { level: 1 })).toHaveText([new RegExp(name)])
    await page.getByRole('button', { name: 'I have finished this chapter' }).click()
    await expect(finished(page)).toBeVisible()
    await page.getByRole('button', { name: 'Next' }).click()
  }
  await page.reload()
  server.controls.close(ActivityType.scorm, [50102])
  const answer = page.waitForResponse(/SyncAllProgress/)
  await page.context().setOffline(false)
  await (await answer).finished()
  expect(uploads(server)).toEqual([[50101, 50102, 50103]])
  server.controls.close(ActivityType.scorm, [])
  // Whoever closes the app before the answer is noted has all of it sent again.
  await openMenu(page)
  await page.getByText('My Courses').last().click()
  await expect.poll(() => uploads(server)).toEqual([[50101, 50102, 50103], [50102]])
  await page.getByRole('button', { name: 'Ramp Safety' }).click()
  await expect(page.getByRole('button', { name: /^Learn/ })).toBeVisible()
  await page.reload()
  await expect(page.getByRole('button', { name: /^Learn/ })).toBeVisible()
  expect(uploads(server)).toHaveLength(2)
})

test('a list of chapters that was opened without a network shows what comes once it is back', async ({
  page,
  server,
}) => {
  const packages = () => server.controls.calls('GetScormContent').length
  server.controls.trouble('GetScormContent', {})
  server.controls.trouble('GetScormContent', { slowMs: 60_000 }, 2)
  await startDownload(page, 'Ramp Safety')
  await expect.poll(packages).toBe(2)
  await page.context().setOffline(true)
  await page.goto('/TARVO/Course_Learn_Single?Moodle_CourseId=501')
  await expect(page.getByText('Not on this phone')).toHaveCount(3)
  await page.context().setOffline(false)
  await expect.poll(packages).toBe(3)
  await expect(page.getByRole('img', { name: /Loading|Waiting/ })).toHaveCount(3)
})

test('the chapters of a category can be had alone, and so can one of them', async ({ page, server }) => {
  server.controls.trouble('GetScormContent', { slowMs: 60_000 })
  await page.getByRole('button', { name: 'Loading and Weight' }).click()
  await accept(page)
  await expect(page.getByText('Downloading Learn')).toBeVisible()
  await page.getByRole('button', { name: 'Cancel download' }).click()
  await expect(page.getByRole('heading', { name: 'My Courses' })).toBeVisible()

  const offers = page.getByRole('button', { name: /^Download/ })
  await page.goto('/TARVO/CourseLearn?CourseTitle=Balance&Moodle_CourseId=135')
  await expect(offers).toHaveCount(2)
  await offers.first().click()
  await page.getByLabel("Don't ask me again").check()
  await accept(page)
  await page.getByRole('link', { name: 'Overview' }).click()
  await expect(page.getByRole('button', { name: /Overview: / })).toHaveCount(2)
  await expect(page.getByRole('img', { name: /Loading|Waiting/ })).toHaveCount(0)
  await expect(offers).toHaveCount(0)

  await page.getByRole('link', { name: 'Learn' }).click()
  await page.getByRole('link', { name: 'Procedure' }).click()
  await expect(offers).toHaveCount(2)
  await listed(page, '3. Procedure').click()
  await page.getByRole('button', { name: /^Download File/ }).click()
  await listed(page, '3. Procedure').click()
  await packageOn(page).open()
  await expect(packageOn(page).place).toHaveText('1 of 4')
})

test('on Wi-Fi a chapter comes without a question about its size, unless the session has ended', async ({
  page,
  server,
}) => {
  await page.addInitScript(() => Object.defineProperty(navigator, 'connection', { value: { type: 'wifi' } }))
  await page.reload()
  server.controls.trouble('GetScormContent', { slowMs: 60_000 })
  await startDownload(page, 'Ramp Safety')
  await expect.poll(() => server.controls.calls('GetScormContent').length).toBe(1)
  await page.getByRole('button', { name: 'Cancel download' }).click()
  await expect(page.getByRole('heading', { name: 'My Courses' })).toBeVisible()
  await page.goto('/TARVO/Course_Learn_Single?Moodle_CourseId=501')
  const offers = page.getByRole('button', { name: /^Download/ })
  await expect(offers).toHaveCount(4)
  await offers.first().click()
  await expect(offers).toHaveCount(3)
  await expect(page.getByRole('img', { name: /Loading|Waiting/ })).toHaveCount(0)
  server.controls.reset()
  await offers.first().click()
  await expect(page.getByText('Your session has ended')).toBeVisible()
})
