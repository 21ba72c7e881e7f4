/*
 * Plays two quizzes of one course by turns through the app's own screens and times each answer
 * until its explanation is drawn. A round begins either quiz anew, answers four questions and goes
 * back to the list, where the next one begins. The small quiz gives the yardstick, and 8 rounds
 * bring 32 times for each.
 */
import type { Page } from '@playwright/test'
import { logIn, startDownload } from '../tests/journeys/phone'
import type { Bench, Comparison } from './run'

const COURSE = 901
const ROUNDS = 8
/** The answer to the last question of the small quiz leads on to the result. */
const ANSWERS = 4

/** From a tap on a choice to the drawn explanation, in the page's own time. */
const tapChoice = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const start = performance.now()
        const observer = new MutationObserver(() => {
          // A heading left from the question before would end the timing at the first change, so a
          // tap must start with none on the screen.
          if (!document.querySelector('section h2')) return
          observer.disconnect()
          requestAnimationFrame(() => resolve(performance.now() - start))
        })
        observer.observe(document.body, { childList: true, subtree: true })
        document.querySelector<HTMLElement>('button[aria-pressed]')?.click()
      }),
  )

/** The screen before has gone. */
const settled = (page: Page) => page.waitForFunction(() => document.querySelectorAll('#screens > .layout').length === 1)

/**
 * While two screens are there, a name may match on both, and a locator that matches twice throws
 * on a click.
 */
async function tap(page: Page, role: 'button' | 'link', name: string | RegExp) {
  await settled(page)
  await page.getByRole(role, { name }).click()
}

/** Begins the quiz anew and answers its first questions. */
async function answerQuiz(page: Page, name: RegExp): Promise<number[]> {
  const times: number[] = []
  await tap(page, 'button', name)
  await tap(page, 'button', 'Retest chapter')
  await tap(page, 'button', 'Yes')
  // The space after the number keeps Question 10 and Question 100 out.
  await tap(page, 'button', /^Question 1 /)
  for (let number = 1; number <= ANSWERS; number++) {
    await page.getByRole('heading', { name: `Question ${number} of` }).waitFor()
    await settled(page)
    times.push(await tapChoice(page))
    await tap(page, 'button', 'Next question')
  }
  // The fourth tap on the next question has opened the fifth, which stays unanswered.
  await tap(page, 'link', 'Practice')
  return times
}

export async function measureQuiz({ page, server }: Bench): Promise<Comparison[]> {
  server.controls.enrol(7, COURSE)
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await page.goto(`${server.url}/TARVO/`)
  await logIn(page)
  await startDownload(page, 'Quiz Trials')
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
