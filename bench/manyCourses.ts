/*
 * Times four steps of a quiz in the engine on a phone with one course and on one with thirty, both
 * offline. The lab fills each database first, then the same page goes on to the engine, which
 * takes the steps. Every step gets a comparison of its own, with one figure per round on either
 * side.
 */
import type { Page } from '@playwright/test'
import { enterEngine, enterLab } from '../tests/journeys/lab'
import { CREDENTIALS } from '../tests/support/credentials'
import type { Bench, Comparison } from './run'

const COURSES = 30
const ROUNDS = 25

async function storeCourses(page: Page, url: string, count: number): Promise<number> {
  await enterLab(page, url)
  await page.evaluate(() => lab.openDatabase())
  const [first = 0] = await page.evaluate(([credentials, to]) => lab.storeCourses(credentials, 1, to), [
    CREDENTIALS[7],
    count,
  ] as const)
  await enterEngine(page, url)
  return first
}

const STEPS = ['the list of a course’s tests', 'a question', 'an answer', 'the result of a quiz']

/** Begins a quiz anew and takes these steps. Gives how long the engine needed for each. */
const takeSteps = (page: Page, course: number) =>
  page.evaluate(async (id) => {
    const MoodleQuizId = id * 100 + 1
    const [UserAttemptId = 0] = (await engine.RetestAllChapter('practice', [MoodleQuizId])).attempts
    await engine.StartAnswering('practice', MoodleQuizId, UserAttemptId)
    const [entry] = (await engine.ReadQuiz('practice', MoodleQuizId, UserAttemptId)).entries
    const place = { MoodleQuizId, MoodleQuestionId: entry?.MoodleQuestionId ?? 0, UserAttemptId }

    // Five readings of the clock bound four steps, in the order of STEPS; a reading added here
    // needs a name there.
    const times = [performance.now()]
    await engine.ReadQuizList('test', id)
    times.push(performance.now())
    const { choices } = await engine.ReadQuestion('practice', place)
    times.push(performance.now())
    await engine.AnswerQuestion('practice', place, choices[0]?.MoodleAnswerId ?? 0)
    times.push(performance.now())
    await engine.EndAttempt('practice', MoodleQuizId, UserAttemptId)
    await engine.ReadQuizResult('practice', MoodleQuizId, UserAttemptId)
    times.push(performance.now())
    // Each reading less the one before: 10, 14, 15 gives 4 and 1.
    return times.slice(1).map((time, index) => time - (times[index] ?? 0))
  }, course)

export async function measureManyCourses({ phone, page, server: { url } }: Bench): Promise<Comparison[]> {
  // Under its other name the server's page has a storage of its own, so these are two phones.
  const full = await phone.newPage()
  // This id serves for both phones, so the course has to be on the full one too; both are filled
  // from 1 on.
  const course = await storeCourses(page, url, 1)
  await storeCourses(full, url.replace('localhost', '127.0.0.1'), COURSES)
  await phone.setOffline(true)
  const against: number[][] = []
  const measured: number[][] = []
  for (let round = 0; round < ROUNDS; round++) {
    against.push(await takeSteps(page, course))
    measured.push(await takeSteps(full, course))
  }
  // Turns rounds of steps into the rounds of one step: [[4, 1], [5, 2]] gives [4, 5] for step 0.
  const ofStep = (rounds: number[][], step: number) => rounds.map((times) => times[step] ?? Number.NaN)
  return STEPS.map((step, index) => ({
    what: `${step} with ${COURSES} courses on the phone, against 1 course`,
    unit: 'ms',
    measured: ofStep(measured, index),
    against: ofStep(against, index),
    limit: 1.5,
  }))
}
