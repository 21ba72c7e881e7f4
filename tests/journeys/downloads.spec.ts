/*
 * Interrupts downloads in the middle and checks that they are completed without being started
 * again, or, after a cancel, that they give way. `server.controls.trouble` holds up a chosen
 * `GetScormContent` call, the test waits until the server has counted that call, and only then
 * breaks something. The outcome is read from two sides: the calls that reached the server and the
 * IsDownloaded marks in the phone's database. Troubles are used up call by call in the order in
 * which they were set.
 */
import type { Page } from '@playwright/test'
import { sql } from '@/records/sql'
import { Moodle_Chapter, Moodle_QuizChapter_Practice, TARVO_LocalUserCourse } from '@/records/tables'
import { CREDENTIALS } from '../support/credentials'
import { enterEngine } from './lab'
import { courseNames, expect, kill, test } from './phone'

const start = (page: Page, course: number) => page.evaluate((id) => engine.StartCourseDownload(id), course)

async function logInAndStart(page: Page, url: string, course: number) {
  await enterEngine(page, url)
  await page.evaluate(async (credentials) => {
    await engine.DoLogin(credentials)
    await engine.RefreshCourseList()
  }, CREDENTIALS[7])
  await start(page, course)
}

const DOWNLOADED = sql`select Moodle_Course_Id from ${TARVO_LocalUserCourse} where IsDownloaded order by 1`

/**
 * Each row has one column, so [[501], [503]] becomes [501, 503]. The query sorts by id, so the
 * order in which courses were finished does not matter.
 */
const downloaded = (page: Page) => page.evaluate(async (query) => (await engine.rows(query)).flat(), DOWNLOADED)

test('a course goes on after the browser was killed in the middle of a package', async ({ server, startPhone }) => {
  const open = async () => {
    const phone = await startPhone()
    return { phone, page: phone.pages()[0] ?? (await phone.newPage()) }
  }
  const packages = () => server.controls.calls('GetScormContent').map(({ inputs }) => inputs.Moodle_ScormId)

  const killed = await open()
  // An empty trouble lets the first package through; the next one then hangs for a minute, which
  // leaves time to kill the browser.
  server.controls.trouble('GetScormContent', {})
  server.controls.trouble('GetScormContent', { slowMs: 60_000 })
  await logInAndStart(killed.page, server.url, 501)
  await expect.poll(packages).toEqual([50101, 50102])
  const cookies = await killed.phone.cookies()
  await kill(killed.phone)

  const next = await open()
  // The browser writes them down every half a minute only.
  await next.phone.addCookies(cookies)
  await next.page.goto(`${server.url}/TARVO/`)
  await expect(courseNames(next.page).first()).toBeVisible()
  // The packages are compared only once below, so the test first waits for a call that comes after
  // them.
  await expect.poll(() => server.controls.calls('Sync_FeedBack_Question').length).toBe(1)
  // 50101 was stored before the kill and is not fetched again. 50102 was under way, so it is asked
  // for twice, and the rest follow.
  expect(packages()).toEqual([50101, 50102, 50102, 50103, 50104])
  // Opening the app was enough to go on. The engine's page is entered only now, to read the
  // database.
  await enterEngine(next.page, server.url)
  await expect.poll(() => downloaded(next.page)).toEqual([501])
  await next.phone.close()
})

test('a course goes on when the network is back, and the next one follows', async ({ page, context, server }) => {
  server.controls.trouble('GetScormContent', {})
  server.controls.trouble('GetScormContent', { slowMs: 1000 })
  await logInAndStart(page, server.url, 503)
  await start(page, 501)
  await expect.poll(() => server.controls.calls('GetScormContent').length).toBe(2)
  // The second package takes a second, so the network goes while it is under way and neither
  // course is complete.
  await context.setOffline(true)
  expect(await downloaded(page)).toEqual([])
  await context.setOffline(false)
  await expect.poll(() => downloaded(page)).toEqual([501, 503])
})

test('parts that the trainee has picked go on after the phone has ended the engine', async ({ page, server }) => {
  const parts = sql`select IsDownloaded from ${Moodle_Chapter} where Name like '%Overview%'
    union all select IsDownloaded from ${Moodle_QuizChapter_Practice}`
  const states = () => page.evaluate(async (query) => (await engine.rows(query)).flat(), parts)
  await enterEngine(page, server.url)
  server.controls.trouble('GetScormContent', { slowMs: 60_000 })
  await page.evaluate(async (credentials) => {
    await engine.DoLogin(credentials)
    await engine.RefreshCourseList()
    await engine.RefreshCourse(135)
    await engine.DownloadCategory(135, 'Overview')
    await engine.DownloadButtonDownloadHandlerPractice(135)
  }, CREDENTIALS[7])
  await expect.poll(() => server.controls.calls('GetScormContent').length).toBe(1)
  // A set shows whether all rows agree, however many there are: {0} means that nothing is
  // downloaded yet and {1} that everything is, while a mixture gives {0, 1} and fails.
  expect(new Set(await states())).toEqual(new Set([0]))
  // The engine runs in a worker. Calling `close` inside it ends it without a word to the page.
  await page
    .workers()
    .at(-1)
    ?.evaluate(() => close())
  await expect.poll(async () => new Set(await states())).toEqual(new Set([1]))
  const packages = server.controls.calls('GetScormContent').map(({ inputs }) => inputs.Moodle_ScormId)
  // 13501 was cut off with the worker and is fetched anew before 13502.
  expect(packages).toEqual([13501, 13501, 13502])
})

test('a cancelled download makes way for another course', async ({ page, server }) => {
  // Keeps the first package under way until the cancel arrives.
  server.controls.trouble('GetScormContent', { slowMs: 500 })
  await logInAndStart(page, server.url, 501)
  await expect.poll(() => server.controls.calls('GetScormContent').length).toBe(1)
  await page.evaluate(() => engine.CancelCourseDownload(501))
  await start(page, 505)
  // The list must hold 505 alone; had 501 been completed after all, it would be in it too.
  await expect.poll(() => downloaded(page)).toEqual([505])
})
