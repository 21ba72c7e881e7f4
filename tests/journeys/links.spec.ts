/*
 * Tries the ways into the app's screens other than tapping through them: made-up addresses, the
 * browser's history, and pages that frame the app's content or open the app. Before each test the
 * app is loaded and the usual trainee logged in, so a test about another trainee logs out first.
 * Addresses are loaded with a full page load, so what shows afterwards comes from the address, the
 * server and what was kept, not from the memory of the former page.
 */
import type { Page } from '@playwright/test'
import { courseNames, expect, JOMAR, logIn, logOut, openMenu, pressBack, startDownload, test } from './phone'

const COURSE = 'Ground Power and Air Start'
/**
 * These ids belong to the course above and its first chapter: opened by them, the chapter screen
 * shows a link with the course's name and the title "1. Connect...".
 */
const CHAPTER = { Moodle_CourseId: '507', Moodle_scormId: '50701', ISFromSingle: 'True' }

/**
 * URLSearchParams escapes spaces and signs in the values. With CourseDetail and Moodle_CourseId
 * 501 this gives /TARVO/CourseDetail?Moodle_CourseId=501, which goto resolves against the base
 * URL.
 */
const link = (screen: string, parameters: Record<string, string>) =>
  `/TARVO/${screen}?${new URLSearchParams(parameters)}`

const play = (page: Page) => page.getByRole('button', { name: 'Play' }).click()
/**
 * A frame locator is looked up anew at each use, so it still works after a reload or after the
 * player was closed and opened again.
 */
const inPackage = (page: Page) => page.frameLocator('iframe')
/**
 * This button stands for a chapter not yet finished; the tests take its being visible as proof
 * that nothing has finished the chapter.
 */
const unfinished = (page: Page) => page.getByRole('button', { name: 'I have finished this chapter' })

test.beforeEach(async ({ page }) => {
  await page.goto('/TARVO/')
  await logIn(page)
})

test('a link can neither finish a chapter, nor move its place, nor speak for the firm', async ({ page, server }) => {
  await startDownload(page, COURSE)
  // Learn has to be usable before the page load below replaces the page that started the download.
  await expect(page.getByRole('button', { name: /^Learn/ })).toBeEnabled()
  // Parameter names are case-sensitive, so ChNo and Chno are two different ones and both carry the
  // foreign text.
  const words = { CourseTitle: 'You have won', ChNo: 'Call this number', Chno: 'Call this number' }
  const foreignWords = page.getByText(/You have won|Call this/)
  await page.goto(link('Course_Learn_Chapter', { ...CHAPTER, ...words, html: 'x', done: 'true' }))
  await expect(unfinished(page)).toBeVisible()
  await expect(page.getByRole('link', { name: COURSE })).toBeVisible()
  await expect(page.getByText('1. Connect...')).toBeVisible()
  // A count of 0 passes at once on a page still empty, so this check must follow those that wait
  // for the screen's own texts.
  await expect(foreignWords).toHaveCount(0)
  await play(page)
  await expect(inPackage(page).locator('#place')).toHaveText('1 of 3')
  // The calls are read once, without retrying. By now the package is running, so progress sent
  // because of done=true would already be counted.
  expect(server.controls.calls('SyncProgress')).toEqual([])

  await page.goto(link('Course_Practice_TopScores', { ...CHAPTER, ...words, MoodleQuizId: '50701' }))
  await expect(page.getByRole('heading', { name: 'Top Scores' })).toBeVisible()
  // With an array, toHaveText checks the number and order of the links, too: exactly these two,
  // under their own names and not those from the address.
  await expect(page.getByRole('link')).toHaveText(['Practice', 'Cables and...'])
  await expect(foreignWords).toHaveCount(0)

  // The later key wins over the spread one, so course 507 is asked for a chapter numbered 50101.
  // The screen that comes up is the course's page, known by its Remove course button.
  await page.goto(link('Course_Learn_Chapter', { ...CHAPTER, ...words, Moodle_scormId: '50101' }))
  await expect(page.getByRole('button', { name: 'Remove course' })).toBeVisible()
  // No number, a course of others, and a page for those without access.
  for (const [screen, Moodle_CourseId] of [
    ['CourseDetail', 'none'],
    ['Course_Practice', '506'],
    ['InvalidPermissions', ''],
  ] as const) {
    await page.goto(link(screen, { ...words, Moodle_CourseId }))
    await expect(page.getByRole('heading', { name: 'My Courses' })).toBeVisible()
  }
  await page.goto(link('FeedbackStart', { ...CHAPTER, MoodleFeedbackId: '50701' }))
  await expect(page.getByText('This form is not open to you now.')).toBeVisible()
  await logOut(page)
  await expect(page).toHaveURL(/Login$/)
  await page.goto(link('Login', { IsSessionEnded: 'True' }))
  // The login form must have appeared before the next line, since toBeHidden also passes while
  // nothing is drawn yet.
  await expect(page.getByLabel('Username')).toBeVisible()
  await expect(page.getByText('Your session has ended')).toBeHidden()
})

test('a foreign page that a package shows is not heard', async ({ page }) => {
  await startDownload(page, COURSE)
  await page.getByRole('button', { name: /^Learn/ }).click()
  await page.getByRole('button', { name: '1. Connecting' }).click()
  await play(page)
  // The function runs inside the package's frame: document and addEventListener are the package's
  // own there, and top is the app's window.
  await inPackage(page)
    .locator('body')
    .evaluate(async () => {
      // One message goes to the app and then one to the package. If the app obeyed the first, the
      // chapter would be left, finished or put at another place, which the checks after the reload
      // would show.
      const script = `top.postMessage({ keep: 'x', leave: 'https://x.test/TARVO/Courses2?html=x&done=true' }, '*')
        parent.postMessage('leave', '*')`
      const foreign = document.createElement('iframe')
      // The script needs encoding because URL parsing drops line breaks, and without the break its
      // two statements would run together into a syntax error. A data: address also gives the
      // frame an origin of its own.
      foreign.src = `data:text/html,<p>Foreign<script>${encodeURIComponent(script)}</script>`
      // The listener is in place before the frame is attached, so the message cannot be missed. As
      // the script writes to the app first, that message has been sent, too, once this one
      // arrives.
      const heard = new Promise((resolve) => addEventListener('message', resolve, { once: true }))
      document.body.append(foreign)
      await heard
    })
  await expect(inPackage(page).frameLocator('iframe').getByText('Foreign')).toBeVisible()
  await page.reload()
  await expect(unfinished(page)).toBeVisible()
  await play(page)
  await expect(inPackage(page).locator('#place')).toHaveText('1 of 3')
})

test('a page that has opened the app has no hold on its tab', async ({ page, context, baseURL }) => {
  await expect(courseNames(page)).toHaveCount(8)
  await page.goto('data:text/html,Foreign')
  // The wait starts before the tab is opened, or the event could pass unnoticed.
  const opened = context.waitForEvent('page')
  // The handle is stored on the window so that a later evaluate can read it; void keeps it from
  // being the result.
  await page.evaluate((address) => void Object.assign(window, { app: open(address) }), `${baseURL}/TARVO/`)
  await expect(courseNames(await opened)).toHaveCount(8)
  // The tab is open and shows its eight courses, yet its opener sees it as closed. Browsers report
  // this when a Cross-Origin-Opener-Policy separates the two pages.
  expect(await page.evaluate('app.closed')).toBe(true)
})

test('steps through the history lead into one’s own courses, offline, too, and not into those of the trainee before', async ({
  page,
  context,
}) => {
  await startDownload(page, COURSE)
  await page.getByRole('button', { name: /^Learn/ }).click()
  await page.getByRole('button', { name: '1. Connecting' }).click()
  await expect(unfinished(page)).toBeVisible()
  await context.setOffline(true)
  await pressBack(page)
  await expect(page).toHaveURL(/Course_Learn_Single/)
  await page.goForward()
  await expect(unfinished(page)).toBeVisible()
  await context.setOffline(false)

  await logOut(page)
  await logIn(page, JOMAR)
  // The notice has to go first, because Back would close it instead of taking a step through the
  // history.
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
  await page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        // history.back() only starts the step. Without waiting for popstate, the checks below
        // could pass on the screen as it was before.
        addEventListener('popstate', () => resolve(), { once: true })
        history.back()
      }),
  )
  await expect(page).toHaveURL(/Courses2$/)
  await expect(page.getByRole('heading', { name: 'My Courses' })).toBeVisible()
})

test('on the first screen Back closes what lies over it, and leaves the app only then', async ({ page }) => {
  const dialog = page.getByRole('dialog')
  const logout = page.getByText('Logout')
  const openDialog = () => page.getByRole('button', { name: 'Ramp Safety' }).click()
  await openMenu(page)
  await expect(logout).toBeVisible()
  await pressBack(page)
  await expect(logout).toBeHidden()
  await openDialog()
  await expect(dialog).toBeVisible()
  await pressBack(page)
  await expect(dialog).toBeHidden()

  await openMenu(page)
  await page.getByText('FAQ').click()
  await expect(page).toHaveTitle(/^Frequently Asked Questions/)
  await pressBack(page)
  await expect(courseNames(page)).toHaveCount(8)
  await openDialog()
  await page.getByRole('button', { name: 'No', exact: true }).click()
  await expect(dialog).toBeHidden()
  await openMenu(page)
  await expect(logout).toBeVisible()
  // The menu is open during the reload and a dialog was closed with No before. One Back must still
  // leave the app, so neither may leave a spare step in the history.
  await page.reload()
  await expect(courseNames(page)).toHaveCount(8)
  await pressBack(page)
  await expect(page).toHaveURL('about:blank')
})

test('Back closes one notice after the other', async ({ page, server }) => {
  await logOut(page)
  await logIn(page, JOMAR)
  await page.getByRole('button', { name: 'Ok' }).click()
  await page.goto(link('CourseDetail', { Moodle_CourseId: '501' }))
  // Four seconds give time to return to the list and meet the expiry notice before the refusal
  // comes in, so that two notices are open at once.
  server.controls.trouble('CheckifAbletoDownload', { slowMs: 4000, refuse: 'Not now' })
  const refusal = page.waitForResponse(/CheckifAbletoDownload/)
  await page.getByRole('button', { name: /^Download all/ }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await page.getByRole('link', { name: 'My Courses' }).click()
  await expect(page.getByRole('dialog')).toContainText('Course expired')
  await refusal
  // The first Back takes away the expiry notice and leaves the refusal as the one dialog; the
  // second closes that as well.
  await pressBack(page)
  await expect(page.getByRole('dialog')).toContainText('Download not possible')
  await pressBack(page)
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(page.getByRole('heading', { name: 'My Courses' })).toBeVisible()
})

test('Back leaves a package with its place on the first screen, too, and a doubled one leads one page back', async ({
  page,
}) => {
  await startDownload(page, COURSE)
  await expect(page.getByRole('button', { name: /^Learn/ })).toBeEnabled()
  // A full load makes the chapter the first screen of a newly started app, so Back has to close
  // the player without any earlier screen in memory.
  await page.goto(link('Course_Learn_Chapter', CHAPTER))
  await play(page)
  await inPackage(page).getByRole('button', { name: 'Next' }).click()
  await pressBack(page)
  await expect(page.locator('iframe')).toHaveCount(0)
  await play(page)
  // Next had moved the package from 1 to 2 of 3, so this shows that leaving with Back kept the
  // place.
  await expect(inPackage(page).locator('#place')).toHaveText('2 of 3')
  await inPackage(page).getByRole('button', { name: 'Exit lesson' }).click()
  await expect(page.locator('iframe')).toHaveCount(0)
  await pressBack(page)
  await expect(page).toHaveURL(/CourseDetail/)

  await page.getByRole('button', { name: /^Practice/ }).click()
  await page.getByRole('button', { name: 'Retest All Chapters' }).click()
  await expect(page.getByRole('dialog')).toBeVisible()
  // Both steps are asked for in one go, before the app can react to the first. The end must be the
  // course page just before the questions, not one further back.
  await page.evaluate(() => {
    history.back()
    history.back()
  })
  await expect(page.getByRole('button', { name: 'Remove course' })).toBeVisible()
  await expect(page).toHaveURL(/CourseDetail/)
})
