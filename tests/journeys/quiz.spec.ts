import type { Page } from '@playwright/test'
import { serverActions } from '@/records/serverActions'
import type { TrainingServer } from '../../server/app'
import { enterEngine } from './lab'
import { ELENA, expect, JOMAR, logIn, logOut, readyForOffline, settled, startDownload, swipe, test } from './phone'

const TRIALS = 901

// Two screens at once would have everything twice.
test.use({ contextOptions: { reducedMotion: 'reduce' } })

/** Logs in with the course of trials on the phone, and opens its practices or tests. */
async function open(page: Page, server: TrainingServer, kind: 'Practice' | 'Test') {
  for (const id of [7, 8]) server.controls.enrol(id, TRIALS)
  await page.goto('/TARVO/')
  await logIn(page)
  await startDownload(page, 'Quiz Trials')
  await expect(page.getByRole('button', { name: 'Remove course' })).toBeVisible()
  await page.getByRole('button', { name: new RegExp(`^${kind}`) }).click()
}

const quiz = (page: Page, name: string) =>
  page.getByRole('listitem').getByRole('button', { name: new RegExp(`^${name}`) })
const choices = (page: Page) => page.locator('button[aria-pressed]')

async function start(page: Page, name: string) {
  await quiz(page, name).click()
  await page.getByRole('button', { name: /^Question 1 / }).click()
}

/** Answers one question after another. Every question of the tables has its result among the choices. */
async function answer(page: Page, from: number, to: number, right = to) {
  for (let number = from; number <= to; number++) {
    await expect(page.getByRole('heading', { name: `Question ${number} of` })).toBeVisible()
    await settled(page)
    const [, first, second] =
      /What is (\d+) times (\d+)/.exec((await page.locator('.markup').first().textContent()) ?? '') ?? []
    const result = Number(first) * Number(second) + (number > right ? 1 : 0)
    await choices(page)
      .filter({ hasText: new RegExp(`^${result}$`) })
      .click()
    if (number === to) return
    await expect(choices(page).and(page.locator('[aria-pressed=true]'))).toBeVisible()
    await page.getByRole('button', { name: 'Next question' }).click()
  }
}

/** How many answers each call took, and whether it was the last one. */
const submissions = ({ controls }: TrainingServer) =>
  controls
    .calls('SubmitQuizAnswers')
    .map(({ inputs: { LocalAnswerList, IsSubmit } }) => [(LocalAnswerList as unknown[]).length, IsSubmit])

for (const [name, count, parts] of [
  [
    'Twenty-five',
    25,
    [
      [10, false],
      [10, false],
      [5, true],
    ],
  ],
  [
    'Exactly twenty',
    20,
    [
      [10, false],
      [10, false],
      [0, true],
    ],
  ],
] as const) {
  test(`a practice of ${count} questions is explained at once, and goes out in tens`, async ({ page, server }) => {
    await open(page, server, 'Practice')
    await start(page, name)
    await answer(page, 1, 2, 1)
    await expect(page.getByText('Explanation:')).toBeVisible()
    await expect(page.getByText('[Correct Answer]')).toBeVisible()
    await swipe(page, 60, 350)
    await expect(page.getByRole('heading', { name: 'Question 1 of' })).toBeVisible()
    await swipe(page, 350, 60)
    await expect(page.getByRole('heading', { name: 'Question 2 of' })).toBeVisible()
    await page.getByRole('button', { name: 'Next question' }).click()
    await answer(page, 3, count)
    await expect(page.getByText(`${count - 1}/${count}`)).toBeVisible()
    await expect(page.getByText('Your score has been submitted')).toBeVisible()
    expect(submissions(server)).toEqual(parts)
    await page.getByRole('button', { name: 'Back to question list' }).click()
    await page.getByRole('group', { name: 'Show' }).getByRole('button', { name: 'Unanswered' }).click()
    await expect(page.getByText('You have no unanswered question(s)')).toBeVisible()
    await page.getByRole('button', { name: 'View Results' }).click()
    await expect(page.getByText('Passed')).toBeVisible()
    await page.getByRole('link', { name: 'View Top Scores' }).click()
    await expect(page.getByRole('listitem').first()).toHaveText(`${count - 1}/${count}`)
    expect(submissions(server)).toEqual(parts)
  })
}

test('a practice goes on offline over a reload, goes up once, and a retake stays one', async ({
  page,
  context,
  server,
}) => {
  await open(page, server, 'Practice')
  await readyForOffline(page)
  await context.setOffline(true)
  await start(page, 'Five')
  await answer(page, 1, 3)
  await expect(page.getByText('Explanation:')).toBeVisible()
  await page.reload()
  await expect(page.getByText('Explanation:')).toBeVisible()
  await page.getByRole('button', { name: 'Next question' }).click()
  await answer(page, 4, 5, 4)
  await expect(page.getByText('4/5', { exact: true })).toBeVisible()

  await page.getByRole('button', { name: 'Back to question list' }).click()
  await page.getByRole('button', { name: 'Retest chapter' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await expect(page.getByRole('img', { name: 'Unanswered' })).toHaveCount(6)
  await context.setOffline(false)
  await expect.poll(() => server.controls.calls('SyncAllProgress').length).toBe(1)
  await page.getByRole('link', { name: 'Practice' }).click()
  await quiz(page, 'Five').click()
  await expect(page.getByRole('img', { name: 'Unanswered' })).toHaveCount(6)
  expect(submissions(server)).toEqual([])
  expect(server.controls.calls('SyncAllProgress')).toHaveLength(1)
})

test('answers from another device wait for the network, and say so', async ({ page, context, server }) => {
  await open(page, server, 'Practice')
  const { path, version } = serverActions.SubmitQuizAnswer
  await page.request.post(`/${path}`, {
    headers: { 'X-Action-Version': version },
    data: { moodle_QuizId: 90101, Moodle_QuestionId: 90101001, UserAnswer: '1' },
  })
  await quiz(page, 'Five').click()
  await page.getByRole('button', { name: 'Submit answers' }).click()
  await context.setOffline(true)
  await page.getByRole('dialog').getByRole('button', { name: 'Submit' }).click()
  await expect(page.getByText('can be submitted when you are online')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Try again' })).toBeHidden()
  await context.setOffline(false)
  await page.getByRole('button', { name: 'Submit answers' }).click()
  await expect(page.getByText('0/5', { exact: true })).toBeVisible()
})

test('two trainees on one phone each have their own answers', async ({ page, server }) => {
  await open(page, server, 'Practice')
  await start(page, 'Five')
  await answer(page, 1, 2)
  const address = page.url()
  await logOut(page)
  await logIn(page, JOMAR)
  await expect(page.getByRole('button', { name: 'Quiz Trials' })).toBeVisible()
  await page.goto(address)
  await expect(quiz(page, 'Five')).toContainText('0/5')
  await logOut(page)
  await logIn(page, ELENA)
  await expect(page.getByRole('button', { name: 'Quiz Trials' })).toBeVisible()
  await page.goto(address.replace('_Chapter_Question', ''))
  await expect(quiz(page, 'Five')).toContainText('2/5')
})

test('a test that the server does not take goes on, and is submitted once more', async ({ page, server }) => {
  await open(page, server, 'Test')
  await start(page, 'Untimed')
  await answer(page, 1, 3)
  await page.getByRole('button', { name: 'Previous question' }).click()
  server.controls.trouble('SubmitQuizAnswers', { fail: true, slowMs: 5000 })
  await page.getByRole('button', { name: 'View results' }).click()
  await expect(page.getByText('Sending answers. Please wait...')).toBeVisible()
  await page.goBack()
  const chosen = choices(page).and(page.locator('[aria-pressed=true]'))
  const right = await chosen.innerText()
  const other = choices(page).filter({ hasNotText: right }).first()
  await other.click()
  await expect(page.getByText('Your answers are being sent')).toBeVisible()
  await expect(page.getByText('failed to submit answers try again')).toBeVisible()
  await other.click()
  await expect(chosen).not.toHaveText(right)
  await page.getByRole('button', { name: right, exact: true }).click()
  await expect(chosen).toHaveText(right)
  await page.goForward()
  await expect(page.getByText('3/3')).toBeHidden()
  await page.getByRole('button', { name: 'Back to question list' }).click()
  await expect(page.getByText('3 questions')).toBeVisible()
  // Whoever only comes back to the result, or opens a link to it, hands in nothing.
  await page.goBack()
  await expect(page.getByText('Your answers are still on this phone')).toBeVisible()
  await page.reload()
  await expect(page.getByText('Your answers are still on this phone')).toBeVisible()
  expect(submissions(server)).toEqual([[3, true]])
  await page.getByRole('button', { name: 'Submit answers' }).click()
  await expect(page.getByText('Passing grade:3/3')).toBeVisible()
  expect(submissions(server)).toEqual([
    [3, true],
    [3, true],
  ])
  await page.getByRole('link', { name: 'Test' }).click()
  await expect(page).toHaveURL(/Course_Test_Chapter\?/)
  await page.getByRole('link', { name: 'Test' }).click()
  await expect(quiz(page, 'Untimed').getByRole('img', { name: 'Passed' })).toBeVisible()

  // Whoever leaves during a retest finds the tests closed until it is done.
  server.controls.trouble('SyncTopScore_All', { slowMs: 8000 })
  await page.getByRole('button', { name: 'Retest All Chapters' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await expect(page.getByRole('button', { name: 'Menu' })).toHaveCount(0)
  await expect(page.getByRole('button', { name: 'Retaking all chapters' })).toBeFocused()
  await page.getByRole('link', { name: 'Quiz Trials' }).click()
  await page.getByRole('button', { name: /^Test/ }).click()
  await expect(page.locator('ul[inert]')).toContainText('Untimed')
  await expect(quiz(page, 'Untimed')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Menu' })).toBeVisible()
})

test('each practice opens as soon as it has come, whatever else is on its way', async ({ page, server }) => {
  for (const slowMs of [5000, 0, 8000, 0, 0, 60_000])
    server.controls.trouble('Sync_TAVR_Question_Practice_ALL', { slowMs })
  for (const slowMs of [0, 0, 0, 0, 8000]) server.controls.trouble('Sync_TAVR_Answer_Practice_ALL', { slowMs })
  server.controls.enrol(7, TRIALS)
  await page.goto('/TARVO/')
  await logIn(page)
  await startDownload(page, 'Quiz Trials')
  await page.getByRole('button', { name: /^Practice/ }).click()
  await expect(quiz(page, 'Five').getByRole('img', { name: 'Loading' })).toBeVisible()
  await expect(quiz(page, 'Exactly twenty').getByRole('img', { name: 'Loading' })).toBeVisible()
  await expect(quiz(page, 'Twenty-five')).toContainText('0/25')
  await quiz(page, 'Three hundred').click()
  await expect(page.getByText('No questions available')).toBeVisible()
  await expect(page.getByRole('button', { name: /^Question 1 / })).toBeVisible()
  // Choices come after their questions.
  await page.getByRole('link', { name: 'Practice' }).click()
  await start(page, 'One of two')
  await expect(choices(page)).toHaveCount(3)
})

test('a question that two quizzes share stays open in the other, and what was left stays behind', async ({
  page,
  server,
}) => {
  await open(page, server, 'Practice')
  await quiz(page, 'Two of two').click()
  await expect(page.getByText('2 questions')).toBeVisible()
  await page.getByRole('button', { name: /^Question 1 / }).click()
  server.controls.trouble('SubmitQuizAnswers', { fail: true })
  const own = choices(page).filter({ hasText: 'This question' })
  await own.click()
  await expect(page.getByRole('button', { name: 'Try again' })).toBeVisible()
  // Whoever only taps the own answer once more hands in nothing.
  await page.goBack()
  await own.click()
  await page.getByRole('button', { name: 'Next question', exact: true }).click()
  await expect(page.getByRole('heading', { name: 'Question 2 of' })).toBeVisible()
  await page.getByRole('button', { name: 'View results' }).click()
  await expect(page.getByText('1/1', { exact: true })).toBeVisible()
  await page.getByRole('link', { name: 'Practice' }).click()
  await start(page, 'One of two')
  await expect(choices(page).and(page.locator('[aria-pressed=true]'))).toHaveCount(0)
  await expect(page.getByText('Explanation:')).toBeHidden()

  // Whoever removes the course while a result is on its way is not called back to it from the list.
  server.controls.trouble('SubmitQuizAnswers', { slowMs: 3000 })
  await choices(page).first().click()
  const submitted = page.waitForResponse(/SubmitQuizAnswers/)
  await page.getByRole('button', { name: 'View results' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Submit' }).click()
  await page.getByRole('link', { name: 'Quiz Trials' }).click()
  await page.getByRole('button', { name: 'Quiz Trials' }).click()
  await page.getByRole('button', { name: 'Remove course' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await submitted
  await page.getByRole('button', { name: 'Ramp Safety' }).click()
  await expect(page.getByRole('dialog')).toContainText('You are about to download')
})

test('the time of a test runs on while the page is closed, and ends it', async ({ page, context, server }) => {
  await open(page, server, 'Test')
  await readyForOffline(page)
  await context.setOffline(true)
  await quiz(page, 'Timed').click()
  await expect(page.getByRole('dialog')).toContainText('timed quizzes can only be taken when online')
  await page.getByRole('button', { name: 'Ok' }).click()
  await context.setOffline(false)
  await quiz(page, 'Timed').click()
  await page.getByRole('button', { name: /^Question 1 / }).click()
  await expect(page.getByRole('dialog')).toContainText('approximately 0.5 minutes')
  await page.getByRole('button', { name: 'Yes' }).click()
  await answer(page, 1, 1)
  await expect(page.getByRole('timer')).toHaveText(/00:00:\d\d/)
  const address = page.url()
  await page.close()
  const again = await context.newPage()
  await again.goto(address)
  await expect(again.getByRole('timer')).toHaveText(/00:00:[012]\d/)
  // A tap while the service is asked whether the time is up is not taken, and sends nothing.
  for (const slowMs of [4500, 1500]) server.controls.trouble('GetQuizData', { slowMs })
  await expect(again.getByRole('timer')).toHaveText(/00:00:00/, { timeout: 60_000 })
  await choices(again).and(again.locator('[aria-pressed=false]')).first().click()
  await expect(again.getByRole('dialog')).toContainText('The time limit has run out')
  expect(await again.getByText('Your answers are being sent').count()).toBe(0)
  await again.reload()
  await again.getByRole('dialog').getByRole('button').click()
  await expect(again.getByText('1/2', { exact: true })).toBeVisible()
  expect(submissions(server)).toEqual([[1, true]])
})

test('the time of a test stops when it is handed in, and not when the phone’s clock is set', async ({
  page,
  server,
}) => {
  await open(page, server, 'Test')
  await start(page, 'Timed')
  await page.getByRole('button', { name: 'Yes' }).click()
  await expect(page.getByRole('timer')).toBeVisible()
  // At the opening, at the start, and when the time seems to be up.
  const looks = () => server.controls.calls('GetQuizData').length
  expect(looks()).toBe(2)
  await page.evaluate(() => {
    const { now } = Date
    Date.now = () => now() + 3_600_000
  })
  await expect.poll(looks).toBe(3)
  await expect(page.getByRole('timer')).toHaveText(/00:00:[12]\d/)
  await page.getByRole('button', { name: 'View results' }).click()
  server.controls.trouble('SubmitQuizAnswers', { fail: true })
  await page.getByRole('dialog').getByRole('button').last().click()
  server.controls.trouble('SubmitQuizAnswers', { slowMs: 3000 })
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect(page.getByRole('button', { name: 'Sending' })).toBeFocused()
  await expect(page.getByText('Sending answers. Please wait...')).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('timer')).toBeVisible()
  await expect(page.getByRole('timer')).toBeHidden()
  await expect(page.getByRole('dialog')).toBeHidden()
  expect(looks()).toBe(3)
  expect(server.controls.scores(7, 90152)).toEqual([0])
})

test('the time of a test begins on a slow line, too, and not for whoever goes back before', async ({
  page,
  server,
}) => {
  await open(page, server, 'Test')
  await start(page, 'Timed')
  server.controls.trouble('GetQuizData', { slowMs: 3000 })
  const answered = page.waitForResponse(/GetQuizData/)
  await page.getByRole('button', { name: 'Yes' }).click()
  await expect(page.getByText('Loading questions. please wait')).toBeVisible()
  await page.goBack()
  await expect(quiz(page, 'Timed')).toBeVisible()
  await answered
  await start(page, 'Timed')
  server.controls.trouble('GetQuizData', { slowMs: 60_000 })
  await page.getByRole('button', { name: 'Yes' }).click()
  await expect(page.getByRole('timer')).toHaveText(/00:00:[23]\d/)
})

test('of three retests offline the third is refused', async ({ page, context, server }) => {
  await open(page, server, 'Test')
  await quiz(page, 'Untimed').click()
  await expect(page.getByText('3 questions')).toBeVisible()
  await context.setOffline(true)
  for (const left of [2, 1]) {
    await page.getByRole('button', { name: /^Question 1 / }).click()
    await answer(page, 1, 1)
    await page.getByRole('link', { name: 'Untimed' }).click()
    await page.getByRole('button', { name: `Retest chapter (${left})` }).click()
    await page.getByRole('button', { name: 'Yes' }).click()
  }
  await page.getByRole('button', { name: 'Retest chapter (0)' }).click()
  await expect(page.getByRole('dialog')).toContainText('it can be retaken when you are online again')
  await page.getByRole('button', { name: 'Ok' }).click()
  await context.setOffline(false)
  await page.getByRole('button', { name: 'Retest chapter', exact: true }).click()
  await expect(page.getByRole('dialog')).toContainText('Are you sure')
})

/** Answers a test of 300 questions in the engine itself, so many of them right. */
const answerLong = (page: Page, attempt: number, right: number) =>
  page.evaluate(
    async ([quizId, attemptId, count]) => {
      const { entries } = await engine.ReadQuiz('test', quizId, attemptId)
      await engine.StartAnswering('test', quizId, attemptId)
      for (const { MoodleQuestionId, Number: number } of entries) {
        const place = { MoodleQuizId: quizId, MoodleQuestionId, UserAttemptId: attemptId }
        const { choices, Question_HTML } = await engine.ReadQuestion('test', place)
        const [, first, second] = /What is (\d+) times (\d+)/.exec(new TextDecoder().decode(Question_HTML)) ?? []
        const result = String(Number(first) * Number(second) + (number > count ? 1 : 0))
        const choice = choices.find(({ Answer }) => Answer === result)
        await engine.AnswerQuestion('test', place, choice?.MoodleAnswerId ?? 0)
      }
    },
    [90153, attempt, right] as const,
  )

test('of 300 questions 240 have to be right at a mark of eight tenths', async ({ page, server }) => {
  await open(page, server, 'Test')
  await quiz(page, 'Long').click()
  for (const [right, outcome] of [
    [239, 'Not passed'],
    [240, 'Passed'],
  ] as const) {
    await expect(page.getByText('300 questions')).toBeVisible()
    await expect(page.getByRole('button', { name: 'View Results' })).toBeHidden()
    const address = page.url()
    await enterEngine(page, server.url)
    await answerLong(page, Number(new URL(address).searchParams.get('UserAttemptId')), right)
    await page.goto(address)
    await page.getByRole('button', { name: 'Submit answers' }).click()
    await expect(page.getByText(`${right}/300`, { exact: true })).toBeVisible()
    await expect(page.getByText('Passing grade:240/300')).toBeVisible()
    await expect(page.getByText(outcome, { exact: true })).toBeVisible()
    await page.getByRole('button', { name: 'Back to question list' }).click()
    await page.getByRole('button', { name: 'Retest chapter' }).click()
    await page.getByRole('button', { name: 'Yes' }).click()
  }
})
