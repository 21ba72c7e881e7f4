import type { Page } from '@playwright/test'
import { logIn } from '../tests/journeys/phone'
import type { Bench, Comparison } from './run'

const COURSE = 901
const ROUNDS = 4
/** The answer to the last question of the small quiz leads on to the result. */
const ANSWERS = 4

/** From a tap on a choice to the drawn explanation, in the page's own time. */
const tapChoice = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const start = performance.now()
        const observer = new MutationObserver(() => {
          if (!document.querySelector('section h2')) return
          observer.disconnect()
          requestAnimationFrame(() => resolve(performance.now() - start))
        })
        observer.observe(document.body, { childList: true, subtree: true })
        document.querySelector<HTMLElement>('button[aria-pressed]')?.click()
      }),
  )

/** Begins the quiz anew and answers its first questions. */
async function answerQuiz(page: Page, name: RegExp): Promise<number[]> {
  const times: number[] = []
  await page.getByRole('button', { name }).click()
  await page.getByRole('button', { name: 'Retest chapter' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await page.getByRole('button', { name: /^Question 1 / }).click()
  for (let number = 1; number <= ANSWERS; number++) {
    await page.getByRole('heading', { name: `Question ${number} of` }).waitFor()
    await page.locator('button[aria-pressed]').first().waitFor()
    times.push(await tapChoice(page))
    await page.getByRole('button', { name: 'Next question' }).click()
  }
  await page.getByRole('link', { name: 'Practice' }).click()
  return times
}

export async function measureQuiz({ page, server }: Bench): Promise<Comparison[]> {
  server.controls.enrol(7, COURSE)
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await page.goto(`${server.url}/TARVO/`)
  await logIn(page)
  await page.getByRole('button', { name: 'Quiz Trials' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await page.getByRole('button', { name: 'Remove course' }).waitFor()
  await page.getByRole('button', { name: /^Practice/ }).click()
  const measured: number[] = []
  const against: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    against.push(...(await answerQuiz(page, /^Five/)))
    measured.push(...(await answerQuiz(page, /^Three hundred/)))
  }
  const what = 'from a tap on a choice to its explanation in a quiz of 300 questions, against one of 5'
  return [{ what, unit: 'ms', measured, against, limit: 1.3 }]
}
