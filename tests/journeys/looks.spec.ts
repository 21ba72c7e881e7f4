/*
 * Leads the app through its screens at two sizes and lets axe judge each state on the way, with
 * pop-ups, waiting buttons and running downloads among them. The tests in the loop are registered
 * once for each size, and each logs in for itself on a fresh page. Steps wait for a text or button
 * of the wanted state before a check, because axe sees only what is there at that moment, and
 * delays set on the server keep short states up long enough. The last test leaves axe aside and
 * follows the keyboard focus through login, pop-ups and menu.
 */
import { AxeBuilder } from '@axe-core/playwright'
import type { Page } from '@playwright/test'
import {
  courseNames,
  expect,
  fillIn,
  JOMAR,
  logIn,
  openMenu,
  readyForOffline,
  settled,
  startDownload,
  test,
} from './phone'

/** Everybody can use what is on the screen now. */
async function expectAccessible(page: Page) {
  await settled(page)
  // Something half faded in would be measured with the wrong contrast, so running animations are
  // awaited. The finished promise rejects when an animation is cancelled, and the catch keeps that
  // from failing the check; an endless animation would hold it up.
  await page.evaluate(() =>
    Promise.all(document.getAnimations().map((animation) => animation.finished.catch(() => {}))),
  )
  const { violations } = await new AxeBuilder({ page }).analyze()
  // Each violation becomes one string of its rule and the elements concerned, so a failed
  // comparison with the empty list tells directly what to mend.
  expect(violations.map(({ id, nodes }) => `${id}: ${nodes.map((node) => node.html).join(' ')}`)).toEqual([])
}

// The device's name goes into each title, as Playwright refuses two tests of the same title in one
// file.
for (const [device, viewport] of Object.entries({
  phone: { width: 390, height: 844 },
  tablet: { width: 820, height: 1180 },
})) {
  test(`splash, login, notice, list and menu are accessible on a ${device}`, async ({ page, context }) => {
    await page.setViewportSize(viewport)
    await page.goto('/TARVO/')
    await expect(page.getByLabel('Username')).toBeVisible()
    await expectAccessible(page)

    await readyForOffline(page)
    // The splash is checked in a second page of the same context, which shares storage with the
    // first. It is closed again, and the login goes on in the first page.
    const second = await context.newPage()
    await second.goto('/TARVO/')
    await expect(second.getByRole('status')).toBeVisible()
    await expectAccessible(second)
    await second.close()

    await logIn(page, JOMAR)
    await expect(page.getByRole('dialog')).toContainText('Course expired')
    await expectAccessible(page)
    await page.getByRole('button', { name: 'Ok' }).click()
    await expect(courseNames(page)).toHaveCount(4)
    await expectAccessible(page)
    await openMenu(page)
    await expect(page.getByText('Jomar Reyes')).toBeVisible()
    await expectAccessible(page)
  })

  test(`size warning, download, course page and removal are accessible on a ${device}`, async ({ page, server }) => {
    await page.setViewportSize(viewport)
    await page.goto('/TARVO/')
    await logIn(page)
    // The delay must be set before Yes starts the download; it keeps "Downloading Learn" on the
    // screen while axe works.
    server.controls.trouble('GetScormContent', { slowMs: 1500 })
    await page.getByRole('button', { name: 'Ramp Safety' }).click()
    await expect(page.getByRole('dialog')).toBeVisible()
    await expectAccessible(page)
    await page.getByRole('button', { name: 'Yes' }).click()
    await expect(page.getByText('Downloading Learn')).toBeVisible()
    await expectAccessible(page)
    const remove = page.getByRole('button', { name: 'Remove course' })
    // This button ends the wait for the download, so the next check sees the finished course page.
    await expect(remove).toBeVisible()
    await expectAccessible(page)
    await remove.click()
    await expectAccessible(page)
    await page.goto('/TARVO/Courses')
    await expect(page.getByRole('button', { name: 'Ramp Safety' })).toBeVisible()
    await expectAccessible(page)
  })

  test(`categories, chapters and the player are accessible on a ${device}`, async ({ page }) => {
    await page.setViewportSize(viewport)
    await page.goto('/TARVO/')
    await readyForOffline(page)
    await logIn(page)
    await startDownload(page, 'Loading and Weight')
    await expect(page.getByRole('button', { name: 'Remove course' })).toBeVisible()
    await page.getByRole('button', { name: /^Learn/ }).click()
    // This course has a level of categories between Learn and the chapters. "Overview" is a link
    // to one of them here, while the chapter "1. Overview" is a button on the next screen; the
    // role tells them apart.
    await expect(page.getByRole('link', { name: 'Overview' })).toBeVisible()
    await expectAccessible(page)
    await page.getByRole('link', { name: 'Overview' }).click()
    await expect(page.getByRole('button', { name: '1. Overview' })).toBeVisible()
    await expectAccessible(page)
    await page.getByRole('button', { name: '1. Overview' }).click()
    await page.getByRole('button', { name: 'I have finished this chapter' }).click()
    await expect(page.getByRole('heading', { name: 'You have finished this chapter.' })).toBeVisible()
    await expectAccessible(page)
    await page.getByRole('button', { name: 'Play' }).click()
    // axe looks into frames, too, so the package's page must have loaded before the check.
    await expect(page.frameLocator('iframe').getByText('1 of 3')).toBeVisible()
    await expectAccessible(page)
  })

  test(`question list, question, countdown, result and best scores are accessible on a ${device}`, async ({
    page,
    server,
  }) => {
    await page.setViewportSize(viewport)
    // Enrolling comes before the login so that the list loaded after it holds "Quiz Trials".
    server.controls.enrol(7, 901)
    await page.goto('/TARVO/')
    await logIn(page)
    await startDownload(page, 'Quiz Trials')
    await expect(page.getByRole('button', { name: 'Remove course' })).toBeVisible()
    await page.getByRole('button', { name: /^Practice/ }).click()
    await expect(page.getByRole('button', { name: 'Retest All Chapters' })).toBeVisible()
    await expectAccessible(page)
    await page.getByRole('button', { name: /^In a hurry/ }).click()
    await expect(page.getByText('2 questions')).toBeVisible()
    await expectAccessible(page)
    // The space after the 1 keeps the pattern from matching Question 10 and the like.
    await page.getByRole('button', { name: /^Question 1 / }).click()
    await page.getByRole('button', { name: 'Yes' }).click()
    // Only answer buttons carry aria-pressed here, and the exact match keeps a 9 within a longer
    // text from being tapped.
    await page.locator('button[aria-pressed]').getByText('9', { exact: true }).click()
    await expect(page.getByText('Explanation:')).toBeVisible()
    await expectAccessible(page)
    // The countdown runs on during the check above. What is left of it must fit into the time that
    // expect waits.
    await expect(page.getByRole('dialog')).toContainText('The time limit has run out')
    await expectAccessible(page)
    server.controls.trouble('GetQuizData', { slowMs: 1500 })
    await page.getByRole('dialog').getByRole('button', { name: 'View results' }).click()
    // The slow answer makes the button's waiting state visible: "View results" has become
    // "Loading" and must still hold the focus.
    await expect(page.getByRole('dialog').getByRole('button', { name: 'Loading' })).toBeFocused()
    await expect(page.getByText('Not passed')).toBeVisible()
    await expectAccessible(page)
    await page.getByRole('link', { name: 'View Top Scores' }).click()
    // No point out of two questions: none for the 9, and none for the second question, which was
    // never answered.
    await expect(page.getByRole('listitem').first()).toHaveText('0/2')
    await expectAccessible(page)
  })

  test(`questions with answers and a course's feedback are accessible on a ${device}`, async ({ page }) => {
    await page.setViewportSize(viewport)
    await page.goto('/TARVO/')
    await logIn(page)
    await startDownload(page, 'Ramp Safety')
    await expect(page.getByRole('button', { name: 'Remove course' })).toBeVisible()
    await page.getByRole('button', { name: /^Feedback/ }).click()
    await page.getByRole('button', { name: 'Start' }).click()
    // entries() counts from 0, so "Useful" at 0 belongs to "Question 1 of 3" and "Nothing" at 2 to
    // "Question 3 of 3".
    for (const [at, answer] of ['Useful', 'Engines', 'Nothing'].entries()) {
      await expect(page.getByText(`Question ${at + 1} of 3`)).toBeVisible()
      await expectAccessible(page)
      const text = page.getByRole('textbox')
      // isVisible answers at once without waiting, so the wait for the question's number must come
      // before it. A question with a text field gets the answer typed, the others get it tapped.
      if (await text.isVisible()) await text.fill(answer)
      else await page.getByRole('button', { name: answer, exact: true }).click()
      await page.getByRole('button', { name: 'Next' }).click()
    }
    await expect(page.getByRole('button', { name: 'Ok' })).toBeVisible()
    await expectAccessible(page)
    await page.goto('/TARVO/FAQ')
    await page.getByText('How do I get a course').click()
    await expectAccessible(page)
    await page.getByRole('button', { name: 'Enlarge the picture' }).click()
    await expectAccessible(page)
  })
}

test('the keyboard’s place is seen in any colours, and kept while a button waits and after the menu', async ({
  page,
  server,
}) => {
  // Set before the page loads. Forced colours drop box shadows, so the focus must be drawn as an
  // outline to be seen, and reduced motion is what the menu's durations are checked for at the
  // end.
  await page.emulateMedia({ forcedColors: 'active', reducedMotion: 'reduce' })
  await page.goto('/TARVO/')
  await fillIn(page, JOMAR)
  const eye = await page.getByRole('button', { name: 'Show password' }).boundingBox()
  // The shorter side counts: 48 by 40 would fail with 40. A missing box counts as 0, so it fails
  // here as a size and does not throw.
  expect(Math.min(eye?.width ?? 0, eye?.height ?? 0)).toBeGreaterThanOrEqual(44)

  await page.keyboard.press('Tab')
  const login = page.getByRole('button', { name: 'Login' })
  await expect(login).toBeFocused()
  await expect(login).toHaveCSS('outline-style', 'solid')
  // The failing answer takes a second, which leaves time to look at the waiting button and to
  // press Enter on it again.
  server.controls.trouble('DoLogin', { fail: true, slowMs: 1000 })
  await page.keyboard.press('Enter')
  const waiting = page.getByRole('button', { name: 'Logging in' })
  await expect(waiting).toBeDisabled()
  // The button must be disabled and focused together, so that keyboard users do not lose their
  // place. Playwright takes aria-disabled for disabled, too.
  await expect(waiting).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(page.locator('ion-toast')).toContainText('The server has a problem')
  await expect(login).toBeFocused()
  // Enter was pressed twice, but the press on the waiting button must not have sent a second
  // login.
  expect(server.controls.calls('DoLogin')).toHaveLength(1)
  // The trouble held for one call, so this press logs in, and from the button that got its focus
  // back.
  await page.keyboard.press('Enter')

  // Each of two pop-ups has its own name.
  await expect(page.getByRole('dialog', { name: 'Course expired' })).toBeVisible()
  // The open pop-up would keep an ordinary click from reaching the list, so the event is sent
  // straight to the button. That puts a second pop-up beside the first, and each is then found by
  // its name.
  await page.getByRole('button', { name: 'Passenger Assistance' }).dispatchEvent('click')
  await page.getByRole('dialog', { name: 'Download' }).getByRole('button', { name: 'No' }).click()
  await page.getByRole('button', { name: 'Ok' }).click()

  const menu = page.getByRole('button', { name: 'Menu' })
  await menu.press('Enter')
  await expect(page.getByText('Jomar Reyes')).toBeVisible()
  const moves = await page
    .locator('ion-menu')
    .evaluate(({ shadowRoot }) => shadowRoot?.getAnimations().map(({ effect }) => effect?.getTiming().duration))
  // Two animations in the menu's shadow tree, each lasting 0 ms. An empty list fails as well, so
  // the check cannot pass merely because nothing was found.
  expect(moves).toEqual([0, 0])
  await page.keyboard.press('Escape')
  await expect(menu).toBeFocused()
})
