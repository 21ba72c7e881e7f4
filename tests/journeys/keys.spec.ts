import type { Locator, Page } from '@playwright/test'
import { ELENA, expect, test } from './phone'

declare global {
  interface Window {
    /** What a screen reader tells by itself, in its order. */
    heard: string[]
  }
}

/** Headings tell by getting the focus, live regions by what comes into them once they are there. */
const listen = (page: Page) =>
  page.addInitScript(() => {
    window.heard = []
    const tell = (element: Element | null | undefined) => element && window.heard.push(element.textContent ?? '')
    document.addEventListener('focusin', ({ target }) => tell((target as Element).closest('h1, h2')))
    const regions = new MutationObserver((changes) => {
      for (const { target } of changes)
        tell((target instanceof Element ? target : target.parentElement)?.closest('[role=status], [aria-live=polite]'))
    })
    regions.observe(document, { subtree: true, childList: true, characterData: true })
  })

/** Waits for these words. What was told before them counts no more. */
async function hear(page: Page, words: string | RegExp) {
  const told = () =>
    page.evaluate((pattern) => {
      const at = window.heard.findIndex((text) => new RegExp(pattern).test(text))
      return at < 0 ? window.heard.join('\n') : window.heard.splice(0, at + 1).at(-1)
    }, new RegExp(words).source)
  await expect.poll(told).toMatch(new RegExp(words))
}

async function tabTo(page: Page, target: Locator) {
  await expect(target).toBeVisible()
  const hasFocus = () => target.evaluate((element) => element.matches(':focus'))
  for (let steps = 0; steps < 60 && !(await hasFocus()); steps++) await page.keyboard.press('Tab')
  await expect(target).toBeFocused()
}

test('a day by keys alone: each screen is heard as it comes, and so is what one waits for', async ({ page }) => {
  const button = (name: string | RegExp) => page.getByRole('button', { name }).first()
  async function press(name: string | RegExp, key = 'Enter') {
    await tabTo(page, button(name))
    await page.keyboard.press(key)
  }
  await listen(page)
  await page.goto('/TARVO/')
  await hear(page, 'TARVO')
  for (const [label, text] of [
    ['Username', ELENA.username],
    ['Password', ELENA.password],
    ['Google Authenticator Code', ELENA.code],
  ] as const) {
    await tabTo(page, page.getByLabel(label, { exact: true }))
    await page.keyboard.type(text)
  }
  await page.keyboard.press('Enter')

  await hear(page, /^My Courses$/)
  await press('Ramp Safety')
  await hear(page, 'Download')
  await page.keyboard.press('Escape')
  await expect(button('Ramp Safety')).toBeFocused()
  await page.keyboard.press('Enter')
  await press('Yes')
  await hear(page, /^Ramp Safety$/)
  await tabTo(page, button('Cancel download'))
  await hear(page, /^All done$/)
  await expect(button(/^Learn/)).toBeFocused()

  await page.keyboard.press('Enter')
  await hear(page, /^Ramp Safety$/)
  await press('1. The ramp and its dangers')
  await hear(page, /^1. The ramp and its dangers$/)
  await press('I have finished this chapter', 'Space')
  await hear(page, /^You have finished this chapter.$/)
  await press('Next')
  await hear(page, /^2. /)
  await tabTo(page, page.getByRole('link', { name: 'Ramp Safety' }))
  await page.keyboard.press('Enter')

  await hear(page, /^Ramp Safety$/)
  await press(/^Practice/)
  await hear(page, /^Ramp Safety$/)
  await press(/^Moving about/)
  await hear(page, /^Moving about on the ramp$/)
  await press(/^Question 1 /)
  for (const number of [1, 2, 3, 4]) {
    await hear(page, `^Question ${number} of 4$`)
    await tabTo(page, page.locator('button[aria-pressed]').first())
    await page.keyboard.press('Space')
    if (number === 4) break
    await hear(page, /^(Correct|Wrong).*Explanation:/)
    await press('Next question')
  }
  await hear(page, /^Result$/)
  await hear(page, /Your score is.*[Pp]assed/)

  await tabTo(page, page.getByRole('link', { name: 'Ramp Safety' }))
  await page.keyboard.press('Enter')
  await hear(page, /^My Courses$/)
  await press('Ramp Safety')
  await press(/^Feedback/)
  await hear(page, /^Ramp Safety$/)
  await press('Start')
  await hear(page, /^Question 1 of 3$/)
  await press('Useful', 'Space')
  await press('Next')
  await hear(page, /^Question 2 of 3$/)
})
