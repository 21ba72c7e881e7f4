/*
 * Sends foul markup through the screens that show texts from the service, and checks that it
 * neither covers the way back nor moves the app. In a course it is shown as markup, and one helper
 * taps through it in chapter, question, choice and feedback; in the questions and answers it must
 * appear as plain text.
 */
import type { Locator, Page } from '@playwright/test'
import { foul } from '../../server/content/courses/902-foul-markup'
import { faq } from '../../server/content/faq'
import { expect, logIn, settled, startDownload, test } from './phone'

test.use({ contextOptions: { reducedMotion: 'reduce' } })

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first()

/** Whatever is tapped in the markup, the screen's own way back stays in reach, and the app where it is. */
async function expectInPlace(page: Page, markup: Locator) {
  const wayBack = page.getByRole('navigation', { name: 'Way back' }).getByRole('link').first()
  // A trial click makes all of Playwright's checks without clicking, also whether the link itself
  // would receive the tap. Anything laid over it therefore fails this after five seconds.
  const reach = () => wayBack.click({ trial: true, timeout: 5000 })
  await settled(page)
  // Proof that the foul markup is really on the screen; without it the later checks could pass on
  // nothing.
  await expect(markup).toContainText('Log in again')
  const address = page.url()
  await reach()
  for (const name of ['Popover', 'Dialog']) {
    await markup.getByText(name, { exact: true }).click()
    await reach()
  }
  for (const name of ['Drawn link', 'Written link']) {
    const opening = page.context().waitForEvent('page', { timeout: 10_000 })
    await markup.getByText(name).click()
    const opened = await opening
    // With no opener, the new page has no handle by which to lead the app elsewhere.
    expect(await opened.evaluate(() => opener)).toBeNull()
    await opened.close()
    expect(page.url()).toBe(address)
  }
  // Chromium follows no link in a formula, but Safari does. The script would meet the client's policy, too.
  await expect(markup.locator('math [href], [onerror]')).toHaveCount(0)
}

test('markup from the service neither leaves its place nor leads the app away', async ({
  page,
  server,
  violations,
}) => {
  const errors: Error[] = []
  // Listening starts before the first load, so errors from the start of the app count, too.
  page.on('pageerror', (error) => errors.push(error))
  server.controls.enrol(7, 902)
  await page.goto('/TARVO/')
  await logIn(page)
  await startDownload(page, 'Foul Course')
  await expect(button(page, 'Remove course')).toBeVisible()
  const course = page.url()
  const markup = page.locator('.markup')

  await button(page, /^Learn/).click()
  await button(page, /^Chapter/).click()
  await expectInPlace(page, markup)

  await page.goto(course)
  await button(page, /^Practice/).click()
  await button(page, /^Practice quiz/).click()
  await button(page, /^Question 1 /).click()
  await expectInPlace(page, markup.first())
  const choice = page.locator('button[aria-pressed]', { hasText: 'Right' })
  await expectInPlace(page, choice)
  // The locator is looked up again, so after the tap on the choice it means whatever markup then
  // comes last.
  await expectInPlace(page, markup.last())

  await page.goto(course)
  await button(page, /^Feedback/).click()
  await button(page, 'Start').click()
  await expectInPlace(page, page.locator('button[aria-pressed]'))
  await button(page, 'Next').click()
  await expect(page).toHaveURL(/FeedbackDone/)
  await expectInPlace(page, markup)
  expect(errors).toEqual([])
  // Browsers apply the policy to what is being cleaned already.
  for (const violation of violations.splice(0)) expect(violation).toContain('inline event handler')
})

test('the questions and answers show markup as text', async ({ page }) => {
  // The app gets this entry only because the server reads the same array in memory. It goes first,
  // where the test looks, and is taken out again for later tests.
  faq.unshift({ question: foul, answer: foul })
  await page.goto('/TARVO/')
  await logIn(page)
  await page.goto('/TARVO/FAQ')
  await page.locator('summary').first().click()
  // Two matches, one in the question and one in the answer.
  await expect(page.locator('details').first().getByText('<div style="position: fixed')).toHaveCount(2)
  faq.shift()
})
