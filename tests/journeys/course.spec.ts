/*
 * Drives the app in a browser through the life of a course: download, cancel, resume, offline use
 * and removal. Each test begins on the course list with a trainee logged in. Most then prepare
 * slow, failing or refused answers per server call, or intercept requests in the page, before the
 * tap that causes those calls. The outcome is read from what the screen shows and from how many
 * calls the server has counted.
 */
import type { Page } from '@playwright/test'
import { expect, JOMAR, logIn, logOut, openMenu, readyForOffline, settled, test } from './phone'

const back = (page: Page) => page.getByRole('link', { name: 'My Courses' })
/**
 * The name is matched from its start only, because these buttons carry their state behind the
 * title, such as a size in Mb or “Not open now”. The title goes into the pattern as it is, so
 * characters with a meaning in regular expressions would act as such.
 */
const entry = (page: Page, title: string) => page.getByRole('button', { name: new RegExp(`^${title}`) })

async function tap(page: Page, course: string) {
  await page.getByRole('button', { name: course }).click()
}

/** From the list to the course page, with the download begun. */
async function begin(page: Page, course: string) {
  await tap(page, course)
  // The pattern wants a digit and then “b of data”, so it accepts kb and Mb alike but fails on a
  // size that is missing.
  await expect(page.getByRole('dialog')).toContainText(/You are about to download \d.*b of data/)
  await page.getByRole('button', { name: 'Yes' }).click()
}

test.beforeEach(async ({ page }) => {
  await page.goto('/TARVO/')
  await logIn(page)
})

test('a tap leads over the download, which can be followed, to the open parts of a course', async ({
  page,
  context,
  server,
}) => {
  // Prepared answers are used up in order, one per call. The two empty ones let the first two
  // packages through untouched, so that the third is the one that hangs for three seconds and
  // gives the page time to be looked at.
  server.controls.trouble('GetScormContent', {})
  server.controls.trouble('GetScormContent', {})
  server.controls.trouble('GetScormContent', { slowMs: 3000 })
  await begin(page, 'Ramp Safety')
  await expect(page.getByText('Downloading Learn: 3. Engines')).toBeVisible()
  const bar = page.getByRole('progressbar')
  // The bar runs on a scale where 0.3 is already passed while the third package loads. The
  // attribute is text, hence the conversion.
  expect(Number(await bar.getAttribute('aria-valuenow'))).toBeGreaterThan(0.3)
  const marks = (name: string) => page.getByRole('listitem').getByRole('img', { name })
  await entry(page, 'Learn').click()
  await expect(marks('Loading')).toBeVisible()
  await expect(marks('Waiting')).toBeVisible()
  await page.goBack()
  await entry(page, 'Practice').click()
  await expect(marks('Waiting')).toHaveCount(2)
  await page.goBack()
  await expect(entry(page, 'Learn')).toBeEnabled()
  await expect(entry(page, 'Practice')).toBeEnabled()
  await expect(entry(page, 'Test')).toBeDisabled()
  await expect(entry(page, 'Test')).toContainText('Not open now')

  await readyForOffline(page)
  // The network goes only after everything is stored, so the pages that follow have to come from
  // the phone. Ramp Safety opens, while Fire Extinguishers, which was never fetched, can only
  // report the missing network.
  await context.setOffline(true)
  await back(page).click()
  await tap(page, 'Ramp Safety')
  await expect(entry(page, 'Learn')).toContainText('Mb')
  await back(page).click()
  await tap(page, 'Fire Extinguishers')
  await expect(page.getByText('Network not available')).toBeVisible()
  // The long delay keeps the chapter call of the second course open until the network is cut again
  // further down.
  server.controls.trouble('Sync_TAVR_Chapter_ALL', { slowMs: 60_000 })
  await context.setOffline(false)
  await expect(page.getByText('This course is not on your phone yet.')).toBeVisible()
  await expect(page.getByRole('button', { name: /^Download all \([1-9]/ })).toBeVisible()
  // The first call belonged to the download of Ramp Safety, the second to this page. Waiting for
  // it makes sure that a call is really under way when the connection ends.
  await expect.poll(() => server.controls.calls('Sync_TAVR_Chapter_ALL').length).toBe(2)
  // Not awaited here: the listener has to be in place before the toast appears, and the toast
  // comes only with the next step. Ionic gives the role “timeout” to a toast that has run its full
  // time, so another message that replaced it would show up as a different role.
  const end = page.evaluate(
    () =>
      new Promise((resolve) =>
        addEventListener('ionToastDidDismiss', (event) => resolve((event as CustomEvent).detail.role)),
      ),
  )
  await context.setOffline(true)
  await expect(page.locator('ion-toast')).toContainText('You are disconnected')
  // The call that has ended with the connection has no message of its own.
  expect(await end).toBe('timeout')
})

test('a course comes also when the app is closed at once and the network goes', async ({ page, context, server }) => {
  // The chapter list takes a minute, so the app is loaded anew while the very first step of the
  // download is still open. Nothing but a stored wish for the course can bring the download back
  // after that.
  server.controls.trouble('Sync_TAVR_Chapter_ALL', { slowMs: 60_000 })
  server.controls.trouble('GetScormContent', { slowMs: 3000 })
  await begin(page, 'Passenger Assistance')
  await expect(page.getByRole('button', { name: 'Cancel download' })).toBeVisible()
  await page.goto('/TARVO/')
  await expect(page.getByText('Downloading', { exact: true })).toBeVisible()
  await tap(page, 'Passenger Assistance')
  await expect(page.getByText('Downloading Learn')).toBeVisible()
  await context.setOffline(true)
  await expect(page.getByText('The download goes on as soon as there is a network.')).toBeVisible()
  // No tap follows the return of the network. The course has to finish by itself.
  await context.setOffline(false)
  await expect(entry(page, 'Learn')).toBeEnabled()
})

test('a course without anything says so, also without a network', async ({ page, context, server }) => {
  server.controls.enrol(7, 904)
  // The list was loaded before the enrolment was added, so it has to be loaded again to offer the
  // course.
  await page.reload()
  await begin(page, 'Nothing Yet')
  await expect(page.getByText('There is nothing in this course yet')).toBeVisible()
  await context.setOffline(true)
  await expect(page.getByRole('img', { name: 'Offline' })).toBeVisible()
  await expect(page.getByText('There is nothing in this course yet')).toBeVisible()
})

test('a second tap reaches nothing on the screen that is coming in', async ({ page }) => {
  await begin(page, 'Ramp Safety')
  await expect(page.getByRole('button', { name: 'Remove course' })).toBeVisible()
  await settled(page)
  // The promise is kept and awaited after the tap, since the transition it listens for is started
  // by that tap. Awaiting it here would wait for ever.
  const met = page.evaluate(
    () =>
      new Promise((resolve) =>
        document.addEventListener('transitionrun', ({ target, propertyName }) => {
          const screen = target as HTMLElement
          // Transitions bubble up to the document from everywhere. Only a direct child of the
          // screens container that moves by its transform is a screen coming in. Buttons that
          // change colour, for instance, are passed over.
          if (screen.parentElement?.id !== 'screens' || propertyName !== 'transform') return
          // Jumping to 200 ms measures the same moment of the slide on a fast and on a slow
          // machine.
          for (const animation of screen.getAnimations()) animation.currentTime = 200
          const { x = 0, y = 0 } = screen.querySelector('nav a')?.getBoundingClientRect() ?? {}
          // The point lies 5 pixels inside the link of the new screen. If the hit is the screen
          // itself and not the link, a tap there reaches nothing that could act on it.
          resolve(document.elementFromPoint(x + 5, y + 5) === screen)
        }),
      ),
  )
  await entry(page, 'Learn').click()
  expect(await met).toBe(true)
  // Once the screen has arrived, its buttons have to work again, so a block that is never lifted
  // would fail here.
  await page.getByRole('button', { name: /^1\. / }).click()
  await expect(page.getByRole('button', { name: 'Play' })).toBeVisible()
})

test('further taps do not answer the question that has come under the finger', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await tap(page, 'Ramp Safety')
  const no = page.getByRole('button', { name: 'No', exact: true })
  const isWithinReach = await no.evaluate((button) => {
    const animations = button.closest('dialog')?.getAnimations({ subtree: true }) ?? []
    const { x, y } = button.getBoundingClientRect()
    const under = () => document.elementFromPoint(x + 5, y + 5)
    for (const animation of animations) animation.currentTime = 350
    under()?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
    // The press at 350 ms has to start the waiting time again. An animation that ignores it would
    // now stand at 700 ms, while one that was set back to 0 stands at 350 and still keeps the
    // button out of reach.
    for (const animation of animations) animation.currentTime = Number(animation.currentTime) + 350
    return under() === button
  })
  expect(isWithinReach).toBe(false)
  // Playwright waits until the button can be hit, so this also proves that the protection ends.
  await no.click()
  await expect(page.getByRole('dialog')).toBeHidden()
})

test('a second tap on “Yes” opens no course underneath', async ({ page, server }) => {
  server.controls.trouble('GetScormContent', { slowMs: 60_000 }, 2)
  await begin(page, 'Passenger Assistance')
  await expect(page.getByRole('button', { name: 'Cancel download' })).toBeVisible()
  await back(page).click()
  await tap(page, 'Ramp Safety')
  // The open question hides the list from the accessibility tree, so the card is found only with
  // hidden elements included. The handle is fetched beforehand because both buttons are needed
  // within one call in the page.
  const underneath = await page
    .getByRole('button', { name: 'Passenger Assistance', includeHidden: true })
    .elementHandle()
  await page.getByRole('button', { name: 'Yes' }).evaluate((yes, card) => {
    // Both clicks happen in one piece of script, with no chance for the page to finish work in
    // between. A click made this way also ignores what covers the card, so the app itself has to
    // turn the second one down.
    for (const button of [yes, card]) (button as HTMLElement).click()
  }, underneath)
  await expect(page).toHaveTitle(/^Ramp Safety/)
  // The slow packages of the first course still hold the line, so the second course has to queue
  // behind it by name.
  await expect(page.getByText('Waiting for “Passenger Assistance”')).toBeVisible()
})

test('a cancelled download leads back to the list, and another course can be had', async ({ page, server }) => {
  server.controls.trouble('Sync_TAVR_Chapter_ALL', { slowMs: 60_000 })
  await begin(page, 'Ramp Safety')
  await page.getByRole('button', { name: 'Cancel download' }).click()
  await begin(page, 'Passenger Assistance')
  await expect(entry(page, 'Learn')).toBeEnabled()
  await expect(entry(page, 'Feedback')).toContainText('Nothing in this course')
  await back(page).click()
  await tap(page, 'Ramp Safety')
  await expect(page.getByRole('dialog')).toBeVisible()
})

test('after a cancel the practices can be had alone, and done offline', async ({ page, context, server }) => {
  // A function and not a number, so that each poll reads the count anew.
  const packages = () => server.controls.calls('GetScormContent').length
  server.controls.trouble('GetScormContent', { slowMs: 60_000 })
  await begin(page, 'Ramp Safety')
  // The one package call is made before the cancel. The same count of 1 at the end shows that
  // fetching the practices alone asked for no package.
  await expect.poll(packages).toBe(1)
  await page.getByRole('button', { name: 'Cancel download' }).click()
  await expect(page.getByRole('heading', { name: 'My Courses' })).toBeVisible()
  await settled(page)
  await page.goBack()
  const practices = page.getByRole('region', { name: 'Practice' })
  const download = async () => {
    await practices.getByRole('button', { name: 'Download' }).click()
    // Here the size has to be in kb, as the practices alone are small. An offer in Mb would mean
    // that the packages had been counted in.
    await expect(page.getByRole('dialog')).toContainText(/You are about to download \d.*kb of data/)
    await page.getByRole('button', { name: 'Yes' }).click()
  }
  server.controls.trouble('Sync_TAVR_Question_Practice_ALL', { fail: true }, 2)
  await download()
  await expect(page.getByText('The server has a problem')).toBeVisible()
  server.controls.trouble('Sync_TAVR_Question_Practice_ALL', { slowMs: 2000 })
  await download()
  await expect(practices.getByRole('img', { name: 'Loading' })).toBeVisible()
  // While the answer is delayed by two seconds, the part must not yet claim to be on the phone.
  await expect(practices).not.toContainText('on this phone')

  await readyForOffline(page)
  await context.setOffline(true)
  await back(page).click()
  await expect(page.getByText('Partly on this phone')).toBeVisible()
  await tap(page, 'Ramp Safety')
  await entry(page, 'Practice').click()
  await tap(page, 'Moving about on the ramp')
  await page.getByRole('button', { name: /^Question 1 / }).click()
  await expect(page.getByRole('heading', { name: 'Question 1 of' })).toBeVisible()
  expect(packages()).toBe(1)
})

test('a part that is on its way alone can be found again from the list, and ended', async ({ page, server }) => {
  server.controls.trouble('GetScormContent', { slowMs: 60_000 })
  await expect(page.getByRole('button', { name: 'Ramp Safety' })).toBeVisible()
  await page.goto('/TARVO/CourseDetail?CourseTitle=Ramp&Moodle_CourseId=501')
  const learn = page.getByRole('region', { name: 'Learn' })
  await learn.getByRole('button', { name: 'Download' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await expect(learn.getByRole('img', { name: 'Loading' })).toBeVisible()
  await back(page).click()
  await tap(page, 'Ramp Safety')
  // The tap went straight to the course page without a question about downloading, because a
  // single part under way already counts as a download of this course.
  await expect(learn.getByRole('img', { name: 'Loading' })).toBeVisible()
  await page.getByRole('button', { name: 'Remove course' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await tap(page, 'Ramp Safety')
  // The question comes back only if the removal has also ended the pending part.
  await expect(page.getByRole('dialog')).toContainText('You are about to download')
})

test('what an unfinished download has left on the phone can be opened offline, and removed', async ({
  page,
  context,
  server,
}) => {
  server.controls.trouble('GetScormContent', {})
  server.controls.trouble('GetScormContent', { slowMs: 60_000 }, 2)
  await begin(page, 'Ramp Safety')
  // The second package is asked for once the first is done, so from here on one chapter can be
  // opened while the next hangs.
  await expect.poll(() => server.controls.calls('GetScormContent').length).toBe(2)
  await context.setOffline(true)
  await back(page).click()
  await expect(page.getByText('Partly on this phone', { exact: true })).toBeVisible()
  await tap(page, 'Ramp Safety')
  await expect(entry(page, 'Learn')).toBeEnabled()
  await context.setOffline(false)
  await page.getByRole('button', { name: 'Cancel download' }).click()
  await expect(page.getByText('Partly on this phone')).toBeVisible()
  await tap(page, 'Ramp Safety')
  await page.getByRole('button', { name: 'Remove course' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await expect(page.getByRole('heading', { name: 'My Courses' })).toBeVisible()
  await expect(page.getByText('Partly on this phone')).toBeHidden()
})

test('a course that was removed or cancelled comes again only by a tap, however often its page is opened', async ({
  page,
  server,
}) => {
  const packages = () => server.controls.calls('GetScormContent').length
  const offer = page.getByRole('button', { name: /^Download all/ })
  const list = page.getByRole('heading', { name: 'My Courses' })
  // A bare tap instead of the usual helper, because the box has to be ticked before “Yes” closes
  // the dialog.
  await tap(page, 'Passenger Assistance')
  await page.getByLabel("Don't ask me again").check()
  await page.evaluate(() => {
    const { postMessage } = Worker.prototype
    Worker.prototype.postMessage = function (message, ...others: unknown[]) {
      // Each message to the worker leaves its path in an attribute of the body, in the order sent.
      // The text starts with “undefined”, as the attribute is not set before, which the search
      // below does not mind.
      document.body.dataset.asked += ` ${message.path}`
      return postMessage.call(this, message, ...(others as []))
    }
  })
  await page.getByRole('button', { name: 'Yes' }).click()
  // The order matters: the wish not to be asked again has to be sent before the download starts.
  await expect(page.locator('body')).toHaveAttribute('data-asked', /WarnUponDownload .*StartCourseDownload/)
  const remove = page.getByRole('button', { name: 'Remove course' })
  await expect(remove).toBeVisible()
  await back(page).click()
  await tap(page, 'Passenger Assistance')
  await remove.click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await expect(list).toBeVisible()
  const before = packages()
  // The course page was opened twice, so the history holds list, course, list, course, list. Each
  // round goes back over one of the two copies, and neither may start a download.
  for (let copy = 0; copy < 2; copy++) {
    await settled(page)
    await page.goBack()
    await expect(page.getByText('This course is not on your phone yet.')).toBeVisible()
    await expect(offer).toBeVisible()
    await page.goBack()
    await expect(list).toBeVisible()
  }
  expect(packages()).toBe(before)

  server.controls.trouble('GetScormContent', { slowMs: 60_000 })
  // No “Yes” is needed now, since the ticked box has been remembered, and this tap alone begins
  // the download. The count therefore rises by exactly one.
  await tap(page, 'Passenger Assistance')
  await expect.poll(packages).toBe(before + 1)
  await page.getByRole('button', { name: 'Cancel download' }).click()
  await expect(list).toBeVisible()
  await page.goBack()
  await expect(offer).toBeVisible()
  // A fresh start of the app must not take up the cancelled download either.
  await page.reload()
  await expect(offer).toBeVisible()
  expect(packages()).toBe(before + 1)
})

test('a chapter that the server cannot give out closes nothing but itself, not even a timed test', async ({
  page,
  server,
}) => {
  await page.route('**/ActionCheckifAbletoDownload', async (route) => {
    const response = await route.fetch()
    // The server's own answer is kept and one field is overridden. It stands last, so it wins over
    // the value spread in before it.
    await route.fulfill({ response, json: { ...(await response.json()), CanDownload: true } })
  })
  // Failures enough for the repeated tries as well, so that no package gets through during the
  // test.
  server.controls.trouble('GetScormContent', { fail: true }, 100)
  await begin(page, 'Dangerous Goods')
  await expect(page.getByText('Some of this course could not be fetched. It is tried again later.')).toBeVisible()
  await entry(page, 'Test').click()
  await page.getByRole('button', { name: 'Dangerous goods test' }).click()
  await page.getByRole('button', { name: /^Question 1 / }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await expect(page.getByRole('heading', { name: 'Question 1 of' })).toBeVisible()
  await expect(page).toHaveURL(/IsTestEnabled=True&IsFeedbackEnabled=True/)
})

test('what another trainee has left on the phone can be opened while the server does not answer', async ({
  page,
  server,
}) => {
  await begin(page, 'Passenger Assistance')
  await expect(page.getByRole('button', { name: 'Remove course' })).toBeVisible()
  await logOut(page)
  // Ten minutes is far longer than the test may take, so what opens for the second trainee can
  // only come from the phone.
  server.controls.trouble('Sync_TAVR_Chapter_ALL', { slowMs: 600_000 }, 5)
  await logIn(page, JOMAR)
  await page.getByRole('button', { name: 'Ok' }).click()
  await tap(page, 'Passenger Assistance')
  await expect(entry(page, 'Learn')).toBeEnabled()
})

test('a course that the server refuses stays where it is', async ({ page, server }) => {
  server.controls.trouble('CheckifAbletoDownload', { refuse: 'Not now' })
  await tap(page, 'Ramp Safety')
  await expect(page.getByRole('dialog')).toContainText('This course cannot be downloaded now.')
  await page.getByRole('button', { name: 'Ok' }).click()
  // The refusal has to stop everything before the first package. It was prepared for one call
  // only, so the second try below is let through.
  expect(server.controls.calls('GetScormContent')).toEqual([])
  await begin(page, 'Ramp Safety')
  await expect(entry(page, 'Learn')).toBeEnabled()
})

test('a server that fails while the page loads is told of once, and the download goes on', async ({ page }) => {
  await page.route(
    /Sync_TAVR_Chapter_Practice_ALL/,
    async (route) => {
      // The download has asked first. From now on the page waits for the same answer.
      await expect(page.getByRole('button', { name: 'Cancel download' })).toBeVisible()
      await route.fulfill({ status: 500, json: {} })
    },
    { times: 1 },
  )
  await begin(page, 'Ramp Safety')
  await expect(page.getByText('The server has a problem')).toBeVisible()
  await expect(entry(page, 'Learn')).toBeEnabled()
})

test('a course that is one test shows that test, and can be removed', async ({ page }) => {
  await begin(page, 'De-icing Check')
  await expect(entry(page, 'Test')).toContainText('Not passed yet')
  await expect(entry(page, 'Learn')).toBeHidden()
  const remove = page.getByRole('button', { name: 'Remove course' })
  await remove.click()
  await page.getByRole('button', { name: 'No', exact: true }).click()
  await expect(entry(page, 'Test')).toBeEnabled()
  for (let time = 0; time < 3; time++) {
    await remove.click()
    await expect(page.getByRole('dialog')).toBeVisible()
    // Escape closes a dialog without either button being pressed. If the page missed that, it
    // would still take the question for open and the next round would show none.
    await page.keyboard.press('Escape')
    await expect(page.getByRole('dialog')).toBeHidden()
  }
  await remove.click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await tap(page, 'De-icing Check')
  await expect(page.getByRole('dialog')).toContainText('You are about to download')
})

test('a download that brings nothing at all leads back to the list, which shows that it goes on', async ({
  page,
  server,
}) => {
  server.controls.trouble('Sync_TAVR_Chapter_ALL', { fail: true }, 100)
  await begin(page, 'Ramp Safety')
  // The app tries more than once before it gives up, which takes longer than the usual limit.
  await expect(page.getByRole('dialog')).toContainText('The download has stopped', { timeout: 60_000 })
  await page.getByRole('button', { name: 'Ok' }).click()
  const card = page.getByRole('listitem').filter({ hasText: 'Ramp Safety' })
  await expect(card.getByRole('img', { name: 'Loading' })).toBeVisible()
  await expect(card).toContainText('Will be tried again later')
})

test('with the list open, a download goes on when the network is back', async ({ page, context, server }) => {
  server.controls.trouble('GetScormContent', {})
  server.controls.trouble('GetScormContent', { slowMs: 60_000 })
  await begin(page, 'Ramp Safety')
  await expect.poll(() => server.controls.calls('GetScormContent').length).toBe(2)
  await back(page).click()
  await expect(page.getByRole('listitem').first()).toBeVisible()
  // Going offline breaks the hanging request for the second package. What is left has to be taken
  // up by the return of the network, with the list open and no course page to help.
  await context.setOffline(true)
  await context.setOffline(false)
  // The feedback questions are asked for near the end, so this call shows that the download has
  // got past the package that hung.
  await expect.poll(() => server.controls.calls('Sync_FeedBack_Question').length).toBe(1)
  const card = page.getByRole('listitem').filter({ hasText: 'Ramp Safety' })
  await expect(card.getByRole('img', { name: 'Loading' })).toBeHidden()
})

test('a complete course that gets a new chapter moves nothing on its page, and closes no question', async ({
  page,
  server,
}) => {
  let add = () => {}
  // A promise runs its function at once, so the resolver is already in place when the routes below
  // are set up, and the test can release the held answer whenever it likes.
  const isAdded = new Promise<void>((resolve) => {
    add = resolve
  })
  let isChanged = false
  await page.route(/Sync_TAVR_Chapter_ALL/, async (route) => {
    const response = await route.fetch()
    const { Moodle_ChapterList } = await response.json()
    // At first the list lacks its first chapter, and the course is complete without it. Once the
    // flag is set, the whole list is given and that chapter is new.
    await route.fulfill({ response, json: { Moodle_ChapterList: Moodle_ChapterList.slice(isChanged ? 0 : 1) } })
  })
  await begin(page, 'Ramp Safety')
  const remove = page.getByRole('button', { name: 'Remove course' })
  await expect(remove).toBeVisible()
  isChanged = true
  await page.route(/Sync_Availability/, async (route) => {
    const response = await route.fetch()
    const { ModuleAvailabilityList } = await response.json()
    // The answer is held until the question about removal is open, so the change reaches the page
    // underneath an open dialog. That is the moment at which a redraw could close it.
    await isAdded
    const changed = ModuleAvailabilityList.map((rule: object) => ({ ...rule, Availability: '' }))
    await route.fulfill({ response, json: { ModuleAvailabilityList: changed } })
  })
  await back(page).click()
  await tap(page, 'Ramp Safety')
  await remove.click()
  server.controls.trouble('GetScormContent', { slowMs: 60_000 })
  add()
  // The mark lies behind the dialog and outside the accessibility tree, so hidden elements are
  // included. It proves that the new chapter is loading while the question still stands.
  await expect(page.getByRole('img', { name: 'Loading', includeHidden: true })).toBeVisible()
  await expect(page.getByRole('dialog')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Cancel download', includeHidden: true })).toHaveCount(0)
})

test('whoever goes on while the server is asked about a course stays undisturbed', async ({
  page,
  context,
  server,
}) => {
  server.controls.trouble('CheckifAbletoDownload', { slowMs: 60_000 })
  await tap(page, 'Ramp Safety')
  await openMenu(page)
  await page.getByText('FAQ').click()
  await expect(page.locator('summary')).toHaveCount(20)
  // This ends the call.
  await context.setOffline(true)
  // The typed search is the state that would be lost if the ended call led to another screen or a
  // message.
  await page.getByRole('searchbox').fill('CODE')
  await expect(page.locator('summary')).toHaveCount(3)
  await expect(page.getByRole('dialog')).toBeHidden()
})

test('whoever has left the list when it hears that the session has ended stays undisturbed', async ({ page }) => {
  const calls = /GetEnrolledLastEnrollmentModification|CheckifAbletoDownload/
  const last = /CheckifAbletoDownload/
  let refuse = () => {}
  const isLate = new Promise<void>((resolve) => {
    refuse = resolve
  })
  await expect(page.getByRole('button', { name: 'Ramp Safety' })).toBeVisible()
  // Both calls are held back and then answered with 401, one for the list and one for the tap.
  // After these two the route steps aside, so the list works again at the end.
  await page.route(calls, (route) => isLate.then(() => route.fulfill({ status: 401, json: {} })), { times: 2 })
  // The wait is set up before the reload and the tap, or a quick request could be missed. Awaiting
  // it later makes sure that the question is out before the list is left.
  const question = page.waitForRequest(last)
  await page.reload()
  await tap(page, 'Ramp Safety')
  await question
  await openMenu(page)
  await page.getByText('FAQ').click()
  await expect(page.locator('summary')).toHaveCount(20)
  const answer = page.waitForResponse(last)
  refuse()
  await answer
  // Typing begins after the refusal has arrived, so a late jump to another screen would make the
  // count of 3 fail.
  await page.getByRole('searchbox').fill('CODE')
  await expect(page.locator('summary')).toHaveCount(3)
  await openMenu(page)
  await page.getByText('My Courses').click()
  await expect(page.getByRole('button', { name: 'Ramp Safety' })).toBeVisible()
})

test('whoever goes on while a course is being removed stays undisturbed', async ({ page }) => {
  await begin(page, 'Ramp Safety')
  await expect(page.getByRole('button', { name: 'Remove course' })).toBeVisible()
  const engine = page.workers()[0]
  await engine?.evaluate(() => {
    const { removeEntry } = FileSystemDirectoryHandle.prototype
    // Inside the worker, each removal of a file or directory now waits for its own “release”
    // event. That holds the removal open for as long as the test needs to walk away from the page.
    FileSystemDirectoryHandle.prototype.removeEntry = async function (...entry) {
      await new Promise((resolve) => addEventListener('release', resolve, { once: true }))
      return removeEntry.apply(this, entry)
    }
  })
  await page.getByRole('button', { name: 'Remove course' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await openMenu(page)
  await page.getByText('FAQ').click()
  await expect(page.locator('summary')).toHaveCount(20)
  await engine?.evaluate(async () => {
    // One event frees only the removals waiting at that moment, and the next may start only after
    // the previous one. Twenty events with 50 ms between them cover such a chain in about a
    // second.
    for (let step = 0; step < 20; step++) {
      dispatchEvent(new Event('release'))
      await new Promise((resolve) => setTimeout(resolve, 50))
    }
  })
  await expect(page.locator('summary')).toHaveCount(20)
})

test('a download that is cancelled before the server has allowed it does not begin', async ({ page, server }) => {
  server.controls.trouble('CheckifAbletoDownload', { slowMs: 3000 })
  const sample = page.waitForResponse(/GetSampleImage/)
  await expect(page.getByRole('button', { name: 'Ramp Safety' })).toBeVisible()
  await page.goto('/TARVO/CourseDetail?CourseTitle=Ramp&Moodle_CourseId=501')
  // The helper takes the name of any button, so here it presses the offer on the course page,
  // which was opened by its address and not from the list.
  await begin(page, 'Download all')
  await page.getByRole('button', { name: 'Cancel download' }).click()
  await sample
  await openMenu(page)
  await page.getByText('FAQ').click()
  await expect(page.locator('summary')).toHaveCount(20)
  // The server allows the download three seconds late, after the cancel. That late answer must not
  // start the packages.
  expect(server.controls.calls('GetScormContent')).toEqual([])
})

test('of two taps the last one counts, also while the server is asked about the first', async ({ page, server }) => {
  // Only the first question is slow, so the answer for Ramp Safety comes in after the second tap
  // has been dealt with. It must not replace the dialog or the page of the course tapped last.
  server.controls.trouble('CheckifAbletoDownload', { slowMs: 2000 })
  await tap(page, 'Ramp Safety')
  await begin(page, 'Passenger Assistance')
  await expect(page.getByRole('heading', { name: 'Passenger Assistance', level: 1 })).toBeVisible()
  await expect(entry(page, 'Learn')).toBeEnabled()
})
