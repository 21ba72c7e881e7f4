/*
 * Follows the FAQ screen through searching, reading on, losing the network, failed or interrupted
 * refreshes and the touch that hides its title. The counts rest on the 25 questions in `faq`, of
 * which the screen shows 20 until its end is reached. The training server answers from that same
 * array, so a test can change it while the app runs and has to put it back afterwards. `trouble`
 * decides which of the refreshes fails or is late, so tests wait for one call before they cause
 * the next.
 */
import { faq } from '../../server/content/faq'
import { expect, logIn, openMenu, readyForOffline, test } from './phone'

test('the questions can be searched and read to the end, with their pictures, also without a network', async ({
  page,
  context,
  server,
}) => {
  const questions = page.locator('summary')
  await page.goto('/TARVO/')
  await logIn(page)
  await openMenu(page)
  await page.getByText('FAQ').click()
  await expect(questions).toHaveCount(20)
  await readyForOffline(page)
  await context.setOffline(true)
  await page.reload()
  await expect(page.getByRole('img', { name: 'Offline' })).toBeVisible()
  await expect(questions).toHaveCount(20)
  await questions.last().scrollIntoViewIfNeeded()
  // The remaining 5 of 25 come from the phone, as the network is off.
  await expect(questions).toHaveCount(25)

  // With the question at the lower edge its answer would open out of sight, so the screen has to
  // scroll for the whole paragraph to be in view.
  await questions.nth(10).evaluate((question) => question.scrollIntoView({ block: 'end' }))
  await questions.nth(10).click()
  await expect(page.locator('details[open] p')).toBeInViewport({ ratio: 1 })

  const search = page.getByRole('searchbox')
  // Keyboards add the blank.
  await search.fill('CODE ')
  await expect(questions).toHaveCount(3)
  // The list had been scrolled down to the eleventh question; a search has to begin at the top
  // again.
  await expect(questions.first()).toBeInViewport({ ratio: 1 })
  await questions.filter({ hasText: 'Where do I find' }).click()
  await expect(page.getByText('In the authenticator app')).toBeVisible()
  await page.getByRole('button', { name: 'Enlarge the picture' }).click()
  const picture = page.getByRole('dialog').locator('img')
  // An image that could not be loaded has a natural width of 0, so this shows that the picture is
  // there offline.
  expect(await picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(100)
  await page.goBack()
  await expect(picture).toBeHidden()
  await search.fill('no such words')
  await expect(page.getByText('No question contains these words')).toBeVisible()
  expect(server.controls.calls('Sync_TARVO_FAQ').length).toBeGreaterThan(0)
})

test('a refresh that fails neither hides the stored questions nor leaves a spinner', async ({ page, server }) => {
  // Two failures, one for the refresh after the login and one for the opening of the FAQ. The
  // first must have reached the server before the page is left, or the second would not meet the
  // right call.
  server.controls.trouble('Sync_TARVO_FAQ', { fail: true }, 2)
  await page.goto('/TARVO/')
  await logIn(page)
  await expect.poll(() => server.controls.calls('Sync_TARVO_FAQ').length).toBe(1)
  await page.goto('/TARVO/FAQ')
  await expect(page.getByText('No questions yet. Please look again later.')).toBeVisible()
  server.controls.trouble('Sync_TARVO_FAQ', { slowMs: 500 })
  await page.reload()
  await expect(page.getByText('Loading...')).toBeVisible()
  await expect(page.locator('summary')).toHaveCount(20)
  // This answer is held back for a minute, so the 20 questions come from what the reload before
  // has stored.
  server.controls.trouble('Sync_TARVO_FAQ', { slowMs: 60_000 })
  await page.reload()
  await expect(page.locator('summary')).toHaveCount(20)
})

test('questions that were on their way when the phone ended the engine are asked for again', async ({
  page,
  server,
}) => {
  server.controls.trouble('Sync_TARVO_FAQ', { slowMs: 60_000 })
  await page.goto('/TARVO/')
  await logIn(page)
  await expect.poll(() => server.controls.calls('Sync_TARVO_FAQ').length).toBe(1)
  await openMenu(page)
  await page.getByText('FAQ').click()
  await expect(page.getByText('Loading...')).toBeVisible()
  // Ends the engine while its request is still open. The delay was used up by that request, so the
  // repeated one is answered at once.
  await page
    .workers()
    .at(-1)
    ?.evaluate(() => close())
  await expect(page.locator('summary')).toHaveCount(20)
})

test('questions that read alike come and go with a search, and an open one stays open when the list comes anew', async ({
  page,
  context,
}) => {
  const twin = { question: 'What is the code for?', answer: 'For your course.' }
  // Three questions already contain "code"; with the two twins the search finds 5.
  faq.splice(5, 0, twin, twin)
  const questions = page.locator('summary')
  await page.goto('/TARVO/')
  await logIn(page)
  await page.goto('/TARVO/FAQ')
  const search = page.getByRole('searchbox')
  // Going from 5 to 20 and back makes the twins leave and return. Entries told apart by their text
  // alone would collide here.
  for (const [words, count] of [
    ['CODE', 5],
    ['', 20],
    ['CODE', 5],
  ] as const) {
    await search.fill(words)
    await expect(questions).toHaveCount(count)
  }
  await questions.nth(2).click()
  faq.push(twin)
  // Coming back online makes the screen fetch the questions again, which brings the third twin and
  // so the sixth hit.
  await context.setOffline(true)
  await expect(page.getByRole('img', { name: 'Offline' })).toBeVisible()
  await context.setOffline(false)
  await expect(questions).toHaveCount(6)
  await expect(page.locator('details[open]')).toHaveCount(1)
  // Takes out the two twins at index 5 and the one at the end, since other tests in this process
  // use the same array.
  faq.splice(5, 2)
  faq.pop()
})

test('a finger that pushes the questions up takes the title away, not the search, and a long pull brings it back', async ({
  page,
}) => {
  await page.goto('/TARVO/')
  await logIn(page)
  await page.goto('/TARVO/FAQ')
  await expect(page.locator('summary')).toHaveCount(20)
  /** A finger that is put down at the first height and comes past the others. */
  const draw = (...heights: number[]) =>
    page.locator('.content').evaluate((content, [start = 0, ...others]) => {
      const touch = (type: string, clientY: number) => {
        // `pageY` is given too, because a Touch made by a script has 0 there otherwise.
        const touches = [new Touch({ identifier: 1, target: content, clientX: 200, clientY, pageY: clientY })]
        content.dispatchEvent(new TouchEvent(type, { touches }))
      }
      touch('touchstart', start)
      for (const height of others) touch('touchmove', height)
    }, heights)
  const title = page.locator('ion-toolbar').first()
  const height = async () => (await title.boundingBox())?.height
  const whole = await height()

  await draw(500, 499, 498)
  await expect.poll(height).toBe(0)
  await expect(page.getByRole('searchbox')).toBeInViewport()
  // A pull of 60 from where the finger was put down is not enough, one of 61 is. Each `draw`
  // begins with a new touch, so the distances do not add up.
  await draw(400, 460, 460)
  await expect(page.locator('.header-on-scroll')).toHaveCount(1)
  await draw(400, 461)
  await expect.poll(height).toBe(whole)
})
