/*
 * Times the way from a course's button to its entries, and then from a quiz's button to a
 * fieldset, within the same round. The lab stores the courses beforehand, and each round loads the
 * app anew and opens a course that no earlier round has opened.
 */
import type { Locator } from '@playwright/test'
import { enterLab } from '../tests/journeys/lab'
import { CREDENTIALS } from '../tests/support/credentials'
import type { Bench, Comparison } from './run'

const COURSES = 30
const ROUNDS = 15

/** From a tap on a button to the drawing of what it leads to, in the page's own time. */
const tapUntil = (button: Locator, drawn: string) =>
  button.evaluate(
    (tapped: HTMLElement, selector) =>
      new Promise<number>((resolve) => {
        const start = performance.now()
        const observer = new MutationObserver(() => {
          // The selector is looked up only after a change to the page, so it must match nothing
          // before the tap, or the first change would end the timing.
          if (!document.querySelector(selector)) return
          observer.disconnect()
          // The next frame is awaited, since a changed document is not drawn yet.
          requestAnimationFrame(() => resolve(performance.now() - start))
        })
        observer.observe(document.body, { childList: true, subtree: true })
        tapped.click()
      }),
    drawn,
  )

/** Right after a start, when the engine has seen none of the files. */
export async function measureOpening({ page, server }: Bench): Promise<Comparison[]> {
  await enterLab(page, server.url)
  await page.evaluate(() => lab.openDatabase())
  const courses = await page.evaluate(([trainee, count]) => lab.storeCourses(trainee, 1, count), [
    CREDENTIALS[7],
    COURSES,
  ] as const)
  await page.emulateMedia({ reducedMotion: 'reduce' })
  const measured: number[] = []
  const against: number[] = []
  for (const id of courses.slice(0, ROUNDS)) {
    await page.goto(`${server.url}/TARVO/`)
    measured.push(await tapUntil(page.getByRole('button', { name: `Course ${id}` }), '.entry'))
    await page.getByRole('button', { name: /^Practice/ }).click()
    against.push(await tapUntil(page.getByRole('button', { name: 'Quiz 8' }), 'fieldset'))
  }
  const what = 'from a tap on one of 30 courses to its entries, against a tap on a quiz'
  return [{ what, unit: 'ms', measured, against, limit: 2 }]
}
