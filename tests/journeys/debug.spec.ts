/*
 * Drives the screens at `/TARVO/Screen` and a number in a browser and compares them with rows
 * whose number is known beforehand. The first test fills the phone's database in two ways, by
 * downloading a course and by writing attempts straight through `lab`, and then goes from screen
 * to screen by address. The second shows that a login without access to courses is enough for a
 * screen, and that a client built with the screens switched off neither contains nor opens them.
 * The steps of the first test share one database, so their order matters.
 */
import { readdir, readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { build } from 'vite'
import { ActivityType } from '@/records/enumerations'
import { startTrainingServer } from '../support/trainingServer'
import { enterLab } from './lab'
import { expect, INGRID, logIn, startDownload, test } from './phone'

const heading = (page: Page, title: string) => page.getByRole('heading', { name: title, level: 1 })
const rows = (page: Page) => page.getByRole('listitem')

/**
 * The heading has to be there before a caller counts, since `rows` takes the list items of
 * whatever page is showing.
 */
async function open(page: Page, number: number, title: string) {
  await page.goto(`/TARVO/Screen${number}`)
  await expect(heading(page, title)).toBeVisible()
}

test('developers see all that is stored of a course and a trainee’s work', async ({ page, server }) => {
  // An upload, which can come at any time, leaves the rows as they are.
  server.controls.close(ActivityType.feedback, [50101])
  server.controls.close(ActivityType.scorm, [50102])
  await page.goto('/TARVO/')
  await logIn(page)
  await startDownload(page, 'Ramp Safety')
  await expect(page.getByText('Remove course')).toBeVisible()
  await enterLab(page, server.url)
  await page.evaluate(async () => {
    await lab.openDatabase()
    await lab.attempt('scorm', 50102, { ActivityId: 0, ActivityItemId: 50102, Answer: 'done' })
    await lab.attempt('feedback', 50101, { ActivityItemId: 5010101, Answer: 'More pictures, please' })
    for (let count = 1; count <= 45; count++) {
      await lab.attempt('quiz', 50101, {
        ActivityItemId: count,
        Answer: `Answer ${count}`,
        IsCorrectAnswer: count > 1,
      })
    }
  })

  await open(page, 1, 'Debug')
  await page.getByText('Attempts, answers').click()
  // 45 quiz answers, one scorm attempt and one feedback attempt.
  await expect(rows(page)).toHaveCount(47)
  await expect(page.getByText('connection speed')).toBeHidden()
  await page.reload()
  await expect(
    page.getByText(/^Your connection speed is:\n\d+\.\d\d bps\n\d+\.\d\d kbps\n\d+\.\d\d Mbps$/),
  ).toBeVisible()
  await page.getByRole('button', { name: 'May course 123' }).click()
  await expect(page.getByRole('status')).toHaveText('False')
  await page.getByRole('button', { name: 'Answers' }).click()
  // The words after the number do no harm: 50101 keeps the 45 quiz answers and the feedback
  // attempt and drops the scorm attempt of 50102, so 47 rows become 46.
  await page.getByLabel('Activity id').fill('50101 or so')
  await expect(rows(page)).toHaveCount(46)
  await expect(rows(page).getByRole('img', { name: 'IsCorrectAnswer' })).toHaveCount(45)

  await open(page, 3, 'Tests')
  await expect(rows(page)).toContainText('Ramp Safety test')

  await open(page, 4, 'Questions of a test')
  await page.getByLabel('Quiz id').fill('50151')
  await expect(page.getByText('The list is empty')).toBeVisible()
  // The quiz id alone finds nothing; the list needs the user as well, here the one whom `logIn`
  // takes by default.
  await page.getByLabel('User id').fill('7')
  await expect(rows(page)).toHaveCount(5)

  await open(page, 5, 'switch')
  await expect(rows(page)).toContainText('done')
  // Links of the same name lead on from the scorm attempt to the feedback one and then to the
  // chapters, so the row is checked before each click.
  await page.getByRole('link', { name: 'switch' }).click()
  await expect(rows(page)).toHaveText(['More pictures, please5010101'])
  await page.getByRole('link', { name: 'switch' }).click()
  await expect(heading(page, 'Chapters')).toBeVisible()
  await expect(rows(page)).toHaveCount(4)

  await open(page, 8, 'Attempts at quizzes')
  // Each time the last row comes into view up to 20 more are added, so 45 quiz answers show as 20,
  // 40 and 45. Waiting for the count first makes sure that `last` is the end of the new batch.
  for (const count of [20, 40, 45]) {
    await expect(rows(page)).toHaveCount(count)
    await rows(page).last().scrollIntoViewIfNeeded()
  }

  await open(page, 9, 'availability')
  await expect(page.getByText('False', { exact: true })).toBeVisible()
  await expect(page.getByText('{"op":"&","c":[{"type":"completion"')).toBeVisible()
  await page.getByRole('link', { name: 'availability' }).click()
  await expect(rows(page)).toHaveCount(8)
  await page.getByRole('button', { name: 'deleteall' }).click()
  await page.getByRole('link', { name: 'scorm' }).click()
  await expect(rows(page)).toHaveCount(4)
  // The emptied list is left and looked at again: none of its 8 rows may have come back.
  await page.goBack()
  await expect(heading(page, 'scorm')).toBeVisible()
  await expect(rows(page)).toHaveCount(0)

  await open(page, 12, 'Practices of course 143')
  await expect(page.getByText('The list is empty')).toBeVisible()
  await page.getByLabel('Course id').fill('501')
  await page.getByRole('button', { name: 'Grade ids' }).click()
  // One or more positive numbers such as "12, 13"; an empty text or a 0 does not match.
  await expect(page.getByRole('status')).toHaveText(/^[1-9]\d*(, [1-9]\d*)*$/)
})

test('they are for whoever is logged in, unless the build leaves them out', async ({ page }, info) => {
  await page.goto('/TARVO/Screen8')
  await expect(page.getByLabel('Username')).toBeVisible()
  await logIn(page, INGRID)
  await expect(page.getByText('You have no access')).toBeVisible()
  await open(page, 8, 'Attempts at quizzes')

  // A folder of this test's own, so the build overwrites no other client.
  const outDir = info.outputPath('client')
  // Vite also takes variables that begin with VITE_ from the process, so this reaches the build
  // below. It is deleted afterwards because later tests may run in the same process.
  process.env.VITE_DEBUG_SCREENS = 'off'
  await build({ logLevel: 'error', build: { outDir } })
  delete process.env.VITE_DEBUG_SCREENS
  const names = (await readdir(`${outDir}/assets`)).filter((name) => name.endsWith('.js'))
  const scripts = await Promise.all(names.map((name) => readFile(`${outDir}/assets/${name}`, 'utf8')))
  // The label of a button on one of the screens. Minifying keeps such strings, so a script that
  // contained that screen would be found here.
  expect(scripts.filter((script) => script.includes('deleteall'))).toEqual([])
  const server = await startTrainingServer({ clientFolder: outDir })
  await page.goto(`${server.url}/TARVO/Screen8`)
  await logIn(page)
  await expect(heading(page, 'My Courses')).toBeVisible()
  await server.close()
})
