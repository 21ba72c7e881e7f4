/*
 * Fills in feedback forms by button and by swipe and checks that the answers stay on the phone
 * until they can be sent, and then reach the server whole and once. Before each test the default
 * trainee is logged in and the page of the downloaded course is open, so a test can press Feedback
 * at once; `openForm` is for coming from the list of courses. `server.controls.feedback` gives one
 * entry for each form received, which is how a double sending would show. Answers have to stay
 * apart by trainee, and from a practice that has the same number as the form.
 */
import type { Page } from '@playwright/test'
import { ELENA, expect, JOMAR, logIn, logOut, readyForOffline, startDownload, test } from './phone'

/** Also the number of a practice in the same course. */
const FORM = 50101

/**
 * Without `exact` a name also matches as part of a longer one, so "Next" would find "Next
 * question" too.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** Once the screen before has gone. */
async function question(page: Page, number: number) {
  // Given an array, `toHaveText` wants exactly one match. While one question replaces another both
  // can be in the page, and the check goes on waiting.
  await expect(page.getByText(/^Question/)).toHaveText([`Question ${number} of 3`])
}

async function openForm(page: Page) {
  await page.getByRole('button', { name: 'Ramp Safety' }).click()
  await page.getByRole('button', { name: /^Feedback/ }).click()
}

/** A quick movement of one finger over the question. */
const swipe = (page: Page, by: number) =>
  page.getByRole('heading', { level: 2 }).evaluate((element, distance) => {
    const touch = (clientX: number) => [new Touch({ identifier: 1, target: element, clientX, clientY: 200 })]
    const from = touch(200)
    element.dispatchEvent(new TouchEvent('touchstart', { bubbles: true, touches: from, changedTouches: from }))
    // A finger that is lifted is no longer among `touches`, only among `changedTouches`. From 200
    // a distance of -150 ends at 50, a movement to the left, which leads to the next question;
    // +150 leads back.
    element.dispatchEvent(new TouchEvent('touchend', { bubbles: true, changedTouches: touch(200 + distance) }))
  }, by)

test.beforeEach(async ({ page }) => {
  await page.goto('/TARVO/')
  await logIn(page)
  await startDownload(page, 'Ramp Safety')
  await expect(button(page, 'Remove course')).toBeVisible()
})

test('three kinds of questions are answered one by one, and reach the server once', async ({ page, server }) => {
  await page.getByRole('button', { name: /^Feedback/ }).click()
  await expect(page.getByText('Elena Vidal Ortega')).toBeVisible()
  await button(page, 'Start').click()
  await question(page, 1)
  // Nothing is chosen yet, so the form must stay where it is.
  await swipe(page, -150)
  await expect(page.getByText('Please answer this question first.')).toBeVisible()
  await button(page, 'Useful').click()
  await swipe(page, -150)
  await question(page, 2)
  // The blank at the end is deliberate: it has to survive the way to the next question and back,
  // and the sending.
  await page.getByRole('textbox').pressSequentially('The one about engines ')
  await swipe(page, -150)
  await question(page, 3)
  // Going back is refused as well while question 3 has no answer.
  await swipe(page, 150)
  await expect(page.getByText('Please answer this question first.')).toBeVisible()
  await page.getByRole('textbox').fill('Nothing')
  await swipe(page, 150)
  await question(page, 2)
  await expect(page.getByRole('textbox')).toHaveValue('The one about engines ')
  await button(page, 'Next').click()
  await question(page, 3)
  await button(page, 'Next').click()

  await expect(page.getByRole('heading', { name: 'Thank you' })).toBeVisible()
  // The refusal meets one call only. The form stays unsent and the same button can be pressed
  // again.
  server.controls.trouble('SubmitFeedBackData', { refuse: 'Not now' })
  await button(page, 'Ok').click()
  await expect(page.getByText('failed to sync feedback try again')).toBeVisible()
  expect(server.controls.feedback(7, FORM)).toEqual([])
  // Two quick clicks must lead to a single sending; `more` below would hold the second one.
  await button(page, 'Ok').dblclick()
  await expect(page.getByText('Feedback sent')).toBeVisible()
  await openForm(page)
  await expect(page.getByText('You are done with feedback')).toBeVisible()
  const [sent, ...more] = server.controls.feedback(7, FORM)
  // The choice "Useful" goes out as the string "2", the texts exactly as they were typed.
  expect(sent?.map(({ Feedbackanswer }) => Feedbackanswer)).toEqual(['2', 'The one about engines ', 'Nothing'])
  expect(more).toEqual([])
})

test('a form that is filled in offline, with the app closed in the middle, is sent once', async ({
  page,
  context,
  server,
}) => {
  // The page is loaded twice without a network below, which works only once the app itself is
  // stored on the phone.
  await readyForOffline(page)
  await context.setOffline(true)
  await page.goto('/TARVO/Courses2')
  await openForm(page)
  await button(page, 'Start').click()
  await button(page, 'Hardly').click()
  await button(page, 'Next').click()
  await question(page, 2)
  await page.getByRole('textbox').fill('Clothing')

  // Loading the page anew stands for closing the app. The form then begins at question 1 again,
  // with the stored answers filled in.
  await page.goto('/TARVO/')
  await openForm(page)
  await button(page, 'Start').click()
  await question(page, 1)
  await expect(page.getByRole('button', { name: 'Hardly', pressed: true })).toBeVisible()
  await button(page, 'Next').click()
  await question(page, 2)
  await expect(page.getByRole('textbox')).toHaveValue('Clothing')
  await button(page, 'Next').click()
  await question(page, 3)
  await page.getByRole('textbox').fill('More pictures')
  await button(page, 'Next').click()
  await expect(page.getByText('as soon as your phone is online')).toBeVisible()
  await button(page, 'Ok').click()
  await expect(page.getByText('Your feedback is kept on this phone.')).toBeVisible()
  await openForm(page)
  await expect(page.getByText('You are done with feedback')).toBeVisible()
  expect(server.controls.feedback(7, FORM)).toEqual([])

  await context.setOffline(false)
  // Nobody opens the form here: being online is enough for it to be sent.
  await expect.poll(() => server.controls.feedback(7, FORM).length).toBe(1)
  await page.goto('/TARVO/Courses2')
  await openForm(page)
  await expect(page.getByText('You are done with feedback')).toBeVisible()
  // Opening the finished form again has not sent it a second time.
  expect(server.controls.calls('SubmitFeedBackData')).toHaveLength(1)
})

test('a form waits for what has yet to come, and goes out whole', async ({ page, context, server }) => {
  await readyForOffline(page)
  server.controls.trouble('Sync_Feedback_Answer_ALL', { slowMs: 60_000 })
  await page.goto('/TARVO/Courses2')
  await startDownload(page, 'Fire Extinguishers')
  // The first call came from the download before the test. The second, for this course, hangs for
  // a minute, so the form is known while part of its questions is still to come.
  await expect.poll(() => server.controls.calls('Sync_Feedback_Answer_ALL').length).toBe(2)
  await context.setOffline(true)
  await page.getByRole('button', { name: /^Feedback/ }).click()
  await expect(page.getByText('Some questions of this form are not on your phone yet.')).toBeVisible()
  await expect(button(page, 'Start')).toBeHidden()
  await context.setOffline(false)
  // The click waits until the button appears, which happens once the rest has been fetched.
  await button(page, 'Start').click()
  await expect(page.getByText('Question 1 of 2')).toBeVisible()

  // Goes straight to the last screen with nothing answered. Ok must not send but lead to the
  // question that lacks an answer.
  await page.goto('/TARVO/FeedbackDone?Moodle_CourseId=503&MoodleFeedbackId=50301')
  await button(page, 'Ok').click()
  await expect(page.getByText('Please answer this question first.')).toBeVisible()
  await button(page, 'Clear').click()
  await button(page, 'Next').click()
  await page.getByRole('textbox').fill('Foam')
  await button(page, 'Next').click()
  await button(page, 'Ok').click()
  // One form with two answers, whatever they contain.
  await expect.poll(() => server.controls.feedback(7, 50301)).toMatchObject([[{}, {}]])
})

test('a form and a practice of the same number leave each other alone', async ({ page, server }) => {
  await page.getByRole('button', { name: /^Practice/ }).click()
  await page.getByRole('button', { name: /^Moving about/ }).click()
  await page.getByRole('button', { name: /^Question 1 / }).click()
  for (const number of [1, 2, 3, 4]) {
    await expect(page.getByRole('heading', { level: 1 })).toHaveText([`Question ${number} of 4`])
    // Right or wrong does not matter here, only that each question has an answer. The fourth one
    // ends the practice without a further button.
    await page.locator('button[aria-pressed]').first().click()
    if (number < 4) await button(page, 'Next question').click()
  }
  await expect(page.getByText('Your score has been submitted')).toBeVisible()

  await page.goto('/TARVO/Courses2')
  await openForm(page)
  await button(page, 'Start').click()
  await question(page, 1)
  // A choice that is already pressed would be the practice's answer, taken over because of the
  // same number.
  await expect(page.getByRole('button', { pressed: true })).toHaveCount(0)
  await button(page, 'Useful').click()
  await button(page, 'Next').click()
  for (const number of [2, 3]) {
    await question(page, number)
    await page.getByRole('textbox').fill('Nothing')
    await button(page, 'Next').click()
  }
  await button(page, 'Ok').click()
  await page.getByRole('button', { name: 'Ramp Safety' }).click()
  await page.getByRole('button', { name: /^Practice/ }).click()
  await page.getByRole('button', { name: /^Moving about/ }).click()
  // The other way round: sending the form must not have touched the result of the practice.
  await button(page, 'View Results').click()
  await expect(page.getByText('Your score has been submitted')).toBeVisible()
  expect(server.controls.feedback(7, FORM)).toHaveLength(1)
  expect(server.controls.scores(7, FORM)).toHaveLength(1)
})

test('trainees who share a phone each give their own feedback', async ({ page }) => {
  // One of Jomar's courses has expired.
  await page.addLocatorHandler(button(page, 'Ok'), (ok) => ok.click())
  await page.getByRole('button', { name: /^Feedback/ }).click()
  await button(page, 'Start').click()
  await button(page, 'Useful').click()
  await button(page, 'Next').click()
  // Waits until the first answer has been accepted before the logout cuts in.
  await question(page, 2)
  await logOut(page)
  await logIn(page, JOMAR)
  await openForm(page)
  await expect(page.getByText('Jomar Reyes')).toBeVisible()
  await button(page, 'Start').click()
  await question(page, 1)
  await expect(page.getByRole('button', { pressed: true })).toHaveCount(0)
  await button(page, 'Not at all').click()
  await logOut(page)
  await logIn(page, ELENA)
  await openForm(page)
  await button(page, 'Start').click()
  // Jomar's "Not at all" has not replaced Elena's answer to the same question.
  await expect(page.getByRole('button', { name: 'Useful', exact: true, pressed: true })).toBeVisible()
})
