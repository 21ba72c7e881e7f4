/*
 * Walks through the client in a browser and checks that texts in several scripts, or of great
 * length, keep their reading order, fit their boxes and can be scrolled to. Order is measured
 * where the letters are painted, and overflow by comparing scroll size with box size. Each test
 * logs in first. The first one also enrols the trainee and downloads the course before it opens
 * anything in it, and the second puts an entry of its own into the FAQ list.
 */
import type { Locator, Page } from '@playwright/test'
import { ARABIC, HEBREW, LONG } from '../../server/content/courses/903-many-scripts'
import { faq } from '../../server/content/faq'
import { expect, logIn, settled, startDownload, swipe, test } from './phone'

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first()

/** Door A stands before door B as the language is read: from the right to the left. */
async function expectInOrder(text: Locator) {
  // The text must hold ' A ' within one text node, because the walk stops nowhere else, and B is
  // looked up in that same node. A range over the single letter gives its painted place, which its
  // index in the string does not tell.
  const [a = 0, b = 0] = await text.first().evaluate((element) => {
    const range = document.createRange()
    const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
    while (!texts.nextNode()?.textContent?.includes(' A '));
    const node = texts.currentNode
    return ['A', 'B'].map((door) => {
      const at = node.textContent?.indexOf(door) ?? 0
      range.setStart(node, at)
      range.setEnd(node, at + 1)
      return range.getBoundingClientRect().left
    })
  })
  expect(a).toBeGreaterThan(b)
}

/** How much wider and higher its content is than the box. */
const hidden = (box: Locator) =>
  box.evaluate((element) => [element.scrollWidth - element.clientWidth, element.scrollHeight - element.clientHeight])

test('names, texts and pictures of all kinds open and read as their authors mean them', async ({ page, server }) => {
  server.controls.enrol(7, 903)
  await page.goto('/TARVO/')
  await logIn(page)
  await startDownload(page, ARABIC)
  await expect(button(page, 'Remove course')).toBeVisible()
  await settled(page)
  await expectInOrder(page.getByRole('heading', { name: ARABIC }))
  const course = page.url()

  await button(page, /^Learn/).click()
  await button(page, 'Approach 🛬 and landing').click()
  await expect(page.getByRole('navigation').getByText('Approach 🛬...')).toBeVisible()
  const intro = page.locator('.markup')
  await expectInOrder(intro)
  // Folded, the intro may take 15% of a screen 844 pixels high, about 127 pixels. The next line
  // makes sure that more than 100 pixels are really cut off.
  expect((await intro.boundingBox())?.height).toBeLessThanOrEqual(844 * 0.15)
  expect((await hidden(intro))[1]).toBeGreaterThan(100)
  await intro.getByRole('link', { name: 'Then begin' }).click()
  await expect(intro.getByText('Then begin')).toBeInViewport()
  await page.goBack()
  await button(page, '...').click()
  await expect(button(page, 'Play')).toBeVisible()
  await expectInOrder(intro)
  await page.goBack()
  await button(page, LONG).click()
  await expect(page.getByRole('heading', { name: LONG })).toBeVisible()
  expect((await page.getByRole('banner').boundingBox())?.height).toBeLessThan(844 / 6)

  await page.goto(course)
  await button(page, /^Practice/).click()
  await button(page, /^Quiz on/).click()
  await button(page, /^Question 1 /).click()
  const whole = { width: 390, height: 844 }
  // The low window tests that answering brings the explanation into view while the chosen answer
  // stays wholly visible. At full height both might fit without any scrolling.
  await page.setViewportSize({ ...whole, height: 330 })
  await button(page, HEBREW).click()
  const explanation = page.locator('.explanation')
  await expect(explanation).toBeInViewport()
  await expect(button(page, HEBREW)).toBeInViewport({ ratio: 1 })
  await page.setViewportSize(whole)
  for (const text of [page.locator('.asked'), button(page, ARABIC), button(page, HEBREW), explanation])
    await expectInOrder(text)
  expect((await hidden(explanation))[0]).toBeGreaterThan(800)
  await swipe(page, 350, 100)
  // The box may still be scrolling after the swipe, so its position is polled.
  await expect.poll(() => explanation.evaluate(({ scrollLeft }) => scrollLeft)).toBeGreaterThan(100)
})

test('a question that is one long word, in any script, breaks, and its drawing shows', async ({ page }) => {
  // At the front of the list it is the one that `first()` finds below. The array belongs to the
  // imported module, so `shift` takes the entry off again once the question is open.
  faq.unshift({ question: `${ARABIC} ${'W'.repeat(80)}`, answer: HEBREW, picture: 'danger-zones' })
  await page.goto('/TARVO/')
  await logIn(page)
  await page.goto('/TARVO/FAQ')
  const question = page.locator('summary').first()
  await question.click()
  faq.shift()
  await expectInOrder(question)
  await expectInOrder(page.locator('details[open] p'))
  expect((await hidden(question))[0]).toBe(0)
  const picture = page.locator('details[open] img')
  // The natural width stays 0 until the picture has loaded.
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(640)
})

test('the page for videos opens by its address, with a label or without', async ({ page }) => {
  await page.goto('/TARVO/')
  await logIn(page)
  await expect(button(page, 'Ramp Safety')).toBeVisible()
  await page.goto('/TARVO/Course_Learn_Chapter_Video')
  await expect(page.getByRole('link', { name: 'My Courses' })).toBeVisible()
  await page.goto('/TARVO/Course_Learn_Chapter_Video?Moodle_CourseId=501&ChNo=Part+2')
  await expect(page.getByText('Part 2')).toBeVisible()
  await page.getByRole('link', { name: 'Ramp Safety' }).click()
  await expect(page).toHaveURL(/CourseDetail/)
})
