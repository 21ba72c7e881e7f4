import { describe, expect, it, vi } from 'vitest'
import { RemoveCourse } from '@/download/removeCourse'
import { ChapterAvailability_createorUpdate } from '@/localdb/availability'
import { TARVO_LocalChapter_createorUpdateALL } from '@/localdb/learning'
import { ReadCourse } from '@/overviews/course'
import { ReadQuizList } from '@/overviews/quizList'
import { ReadQuizResult, ReadTopScores } from '@/overviews/quizResult'
import { ServerFailure } from '@/platform/errors'
import { serviceClock } from '@/platform/serviceClock'
import { store } from '@/platform/store'
import { inTurn } from '@/progress/inTurn'
import { OpenQuiz } from '@/progress/quizStart'
import { RetestAllChapter } from '@/progress/retest'
import { hasUnsentWork, SyncAllMobileProgressToServer } from '@/progress/upload'
import { sql } from '@/records/sql'
import { TARVO_TopScores } from '@/records/tables'
import { toMoment } from '@/records/time'
import { server } from '@/service/server'
import { quizKinds } from '@/stored/quizKinds'
import { setOnline } from './support/phone'
import {
  answer,
  answerAll,
  begin,
  current,
  download,
  end,
  hurry,
  kindOf,
  onServer,
  questionIds,
  stored,
  trials,
  useQuizzes,
} from './support/quizzes'

const { phone, submissions } = useQuizzes()

it.each([
  [trials.twentyFive, ['10 IsOngoing', '10 IsOngoing', '5 IsOngoing IsSubmit IsPassed']],
  [trials.twenty, ['10 IsOngoing', '10 IsOngoing', '0 IsOngoing IsSubmit IsPassed']],
  [trials.five, ['5 IsSubmit IsPassed']],
  [trials.untimed, ['3 IsTest IsSubmit IsPassed']],
])('quiz %i, taken online, reaches the server whole and once', async (quizId, expected) => {
  await download(quizId)
  const attempt = await begin(quizId)
  const count = questionIds(quizId).length
  await answerAll(quizId, attempt, count)
  await Promise.all([end(quizId, attempt), end(quizId, attempt)])
  expect(submissions()).toEqual(expected)
  expect(await onServer(quizId)).toEqual([count, 0, 1])
  expect(current(quizId)).toMatchObject({ Id: attempt, IsDone: true, IsSynced: true, IsPassed: true, Score: count })
  expect(ReadTopScores(kindOf(quizId), quizId).scores).toEqual([count, undefined, undefined])
})

describe.each([
  ['practice', trials.twentyFive],
  ['test', trials.untimed],
])('when the answers to a %s do not get through', (_, quizId) => {
  it.each([{ fail: true }, { refuse: 'No' }, { cutOff: true }])('(%o) the attempt goes on', async (trouble) => {
    await download(quizId)
    const attempt = await begin(quizId)
    const count = questionIds(quizId).length
    await answerAll(quizId, attempt, count - 1)
    phone.server.controls.trouble('SubmitQuizAnswers', trouble)
    expect(await end(quizId, attempt)).toBe('unsent')
    expect(current(quizId)).toMatchObject({ Id: attempt, IsDone: false, IsStarted: true })
    expect(store.all(TARVO_TopScores)).toEqual([])
    expect(await end(quizId, attempt)).toBe('ended')
    expect((await onServer(quizId))?.slice(0, 2)).toEqual([count - 1, 0])
    expect(current(quizId)).toMatchObject({ Id: attempt, IsDone: true, Score: count - 1 })
  })
})

describe('a hand-in that the phone has heard nothing of', () => {
  const scores = (quizId: number) => phone.server.controls.scores(7, quizId)

  it.each([
    [trials.untimed, 'tried again', 0],
    [trials.untimed, 'tried again', 1],
    [trials.untimed, 'ended offline', 0],
    [trials.twentyFive, 'tried again', 0],
    [trials.twentyFive, 'ended offline', 0],
  ])('counts once when it has arrived (quiz %i, %s, by a clock %i s ahead)', async (quizId, how, ahead) => {
    vi.spyOn(serviceClock, 'thisMoment').mockImplementation(() => toMoment(new Date(Date.now() + ahead * 1000)))
    await download(quizId)
    const attempt = await begin(quizId)
    const count = questionIds(quizId).length
    await answerAll(quizId, attempt, count)
    phone.server.controls.trouble('SubmitQuizAnswers', { cutOff: true })
    expect(await end(quizId, attempt)).toBe('unsent')
    setOnline(how === 'tried again')
    expect(await end(quizId, attempt)).toBe('ended')
    setOnline(true)
    await SyncAllMobileProgressToServer()
    expect([scores(quizId), hasUnsentWork()]).toEqual([[count], false])
    expect(current(quizId)).toMatchObject({ IsDone: true, Score: count })
  })

  it('counts once when the service is still at work on it', async () => {
    const quizId = trials.untimed
    await download(quizId)
    const attempt = await begin(quizId)
    await answerAll(quizId, attempt, 3)
    phone.server.controls.trouble('SubmitQuizAnswers', { slowMs: 500 })
    const { SubmitQuizAnswers } = server
    vi.spyOn(server, 'SubmitQuizAnswers').mockImplementationOnce(async (inputs) => {
      SubmitQuizAnswers(inputs)
      await vi.waitFor(() => expect(submissions()).toHaveLength(1))
      throw new ServerFailure('The line is lost')
    })
    expect(await end(quizId, attempt)).toBe('unsent')
    expect(await end(quizId, attempt)).toBe('ended')
    expect([scores(quizId), submissions()]).toEqual([[3], ['3 IsTest IsSubmit IsPassed']])
  })

  it('leaves nothing to go on with when a part of it arrives late', async () => {
    const quizId = trials.twentyFive
    await download(quizId)
    const attempt = await begin(quizId)
    phone.server.controls.trouble('SubmitQuizAnswers', { slowMs: 500 })
    const ids = questionIds(quizId)
    for (const id of ids.slice(0, 10)) answer(quizId, attempt, id)
    await vi.waitFor(() => expect(submissions()).toHaveLength(1))
    setOnline(false)
    for (const id of ids.slice(10)) answer(quizId, attempt, id)
    await end(quizId, attempt)
    setOnline(true)
    await SyncAllMobileProgressToServer()
    expect(await OpenQuiz('practice', quizId)).toBe(attempt)
    expect(scores(quizId)).toEqual([25])
  })

  it('is not taken for an earlier one with the same answers', async () => {
    const quizId = trials.five
    await download(quizId)
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 10_000 })
    const earlier = await begin(quizId)
    await answerAll(quizId, earlier, 5)
    await end(quizId, earlier)
    vi.useRealTimers()
    await RetestAllChapter('practice', [quizId])
    const attempt = await begin(quizId)
    await answerAll(quizId, attempt, 5)
    vi.spyOn(server, 'SubmitQuizAnswers').mockRejectedValueOnce(new ServerFailure('Not reached'))
    expect(await end(quizId, attempt)).toBe('unsent')
    expect(await end(quizId, attempt)).toBe('ended')
    expect(scores(quizId)).toEqual([5, 5])
  })
})

it('answers after an end that arrived unheard of reach the server, too', async () => {
  const quizId = trials.twentyFive
  await download(quizId)
  const attempt = await begin(quizId)
  const [last = 0, ...others] = questionIds(quizId)
  for (const question of others) {
    answer(quizId, attempt, question)
    await inTurn(async () => {})
  }
  phone.server.controls.trouble('SubmitQuizAnswers', { cutOff: true })
  expect(await end(quizId, attempt)).toBe('unsent')
  answer(quizId, attempt, last)
  expect(await end(quizId, attempt)).toBe('ended')
  expect((await onServer(quizId))?.[0]).toBe(25)
})

it.each([
  ['has ended', true, false],
  ['is at, too,', false, false],
  ['has ended since a first try', true, true],
])('a long practice that another phone %s reaches the server with its own result', async (_, isEnded, isTried) => {
  const quizId = trials.twentyFive
  await download(quizId)
  const attempt = await begin(quizId)
  await answerAll(quizId, attempt, 25)
  if (isTried) {
    phone.server.controls.trouble('SubmitQuizAnswers', { fail: true })
    expect(await end(quizId, attempt)).toBe('unsent')
  }
  const elsewhere = { Moodle_QuizId: quizId, IsTest: false, IsPassed: false, IsOngoing: true }
  const MoodleQuestionId = String(questionIds(quizId)[0])
  const LocalAnswerList = [{ MoodleQuestionId, MoodleAnswer: 'wrong' }]
  await server.SubmitQuizAnswers({ ...elsewhere, IsSubmit: isEnded, LocalAnswerList })
  await end(quizId, attempt)
  expect((await onServer(quizId))?.[0]).toBe(25)
})

it('a question that was left open in a long practice does not count by an answer from another phone', async () => {
  const quizId = trials.twentyFive
  await download(quizId)
  const attempt = await begin(quizId)
  const [open = 0, ...others] = questionIds(quizId)
  for (const question of others) {
    answer(quizId, attempt, question)
    await inTurn(async () => {})
  }
  const choice = store.first(quizKinds.practice.choices, sql`where Moodle_QuestionId = ${open} and Fraction > 0`)
  await server.SubmitQuizAnswer({ moodle_QuizId: quizId, Moodle_QuestionId: open, UserAnswer: choice?.Answer ?? '' })
  await end(quizId, attempt)
  expect((await onServer(quizId))?.[0]).toBe(24)
})

it('an attempt is not ended before the questions of its course have come back to the phone', async () => {
  const quizId = trials.untimed
  await download(quizId)
  const attempt = await begin(quizId)
  await answerAll(quizId, attempt, 3)
  await RemoveCourse(901)
  await download()
  expect(await end(quizId, attempt)).toBe('unsent')
  await download(quizId)
  expect(await end(quizId, attempt)).toBe('ended')
  expect(current(quizId)).toMatchObject({ Id: attempt, Score: 3, IsPassed: true })
})

it('a test has ended also when the best scores cannot be had, and takes no answer on its way to the server', async () => {
  const quizId = trials.untimed
  await download(quizId)
  const attempt = await begin(quizId)
  await answerAll(quizId, attempt, 2)
  phone.server.controls.trouble('SyncTopScore_All', { fail: true })
  phone.server.controls.trouble('SubmitQuizAnswers', { slowMs: 100 })
  const ending = end(quizId, attempt)
  await vi.waitFor(() => expect(submissions()).toHaveLength(1))
  expect(answer(quizId, attempt, questionIds(quizId)[2] ?? 0)).toBe(false)
  expect(await ending).toBe('unrefreshed')
  expect(current(quizId)).toMatchObject({ IsDone: true, IsSynced: true, Score: 2 })
  expect(ReadQuizResult('test', quizId, attempt)).toMatchObject({
    Correct: 2,
    Questions: 3,
    PassMark: 3,
    IsPassed: false,
  })
})

it('what a trainee can do without holds up neither the end of a test nor the next attempt', async () => {
  const quizId = trials.untimed
  await download(quizId)
  const attempt = await begin(quizId)
  await answerAll(quizId, attempt, 3)
  for (const action of ['SyncTopScore_All', 'Sync_TAVR_Question_Test_ALL'] as const) {
    phone.server.controls.trouble(action, { slowMs: 60_000 }, 2)
  }
  hurry()
  expect(await end(quizId, attempt)).toBe('unrefreshed')
  expect(await RetestAllChapter('test', [quizId])).toMatchObject({ IsComplete: true })
  expect(current(quizId)).toMatchObject({ AttemptCount: 2, IsDone: false })
  expect(questionIds(quizId)).toHaveLength(3)
})

it.each([false, true])(
  'an attempt without any answer leaves nothing behind, and does not count (online: %s)',
  async (isOnline) => {
    const quizId = trials.untimed
    await download(quizId)
    setOnline(isOnline)
    const attempt = await begin(quizId)
    for (const _ of [1, 2, 3]) await RetestAllChapter('test', [quizId])
    setOnline(false)
    await begin(quizId)
    await end(quizId, attempt)
    expect(ReadQuizResult('test', quizId, attempt)).toMatchObject({ IsOver: false, Unanswered: 3 })
    expect([current(quizId), hasUnsentWork(), store.all(TARVO_TopScores)]).toMatchObject([
      { Id: attempt, IsStarted: false, IsDone: false, AttemptCount: 1, OfflineRetestNo: 0 },
      false,
      [],
    ])
    setOnline(true)
    await begin(quizId)
    await answerAll(quizId, attempt, 3)
    await end(quizId, attempt)
    await RetestAllChapter('test', [quizId])
    expect(ReadQuizResult('test', quizId, attempt).Attempts).toBe(1)
    expect(ReadTopScores('test', quizId).scores).toEqual([3, undefined, undefined])
  },
)

/** By a rule that opens it in the far future. */
function close(MoodleCourseId: number, quizId: number) {
  const Availability = new TextEncoder().encode('{"op":"&","c":[{"type":"date","d":">=","t":9999999999}]}')
  ChapterAvailability_createorUpdate({ MoodleCourseId, ChapterId: String(quizId), Availability, IsActive: true })
}

it('a test that has moved opens in its new course, whatever the old one says of it', async () => {
  const quizId = trials.untimed
  await download(quizId)
  quizKinds.test.change(quizId, { Moodle_Course_Id: 900 })
  close(900, quizId)
  expect(await OpenQuiz('test', quizId)).toBe('restricted')
  await download()
  const attempt = await begin(quizId)
  await answerAll(quizId, attempt, 3)
  await end(quizId, attempt)
  expect(await RetestAllChapter('test', [quizId])).toMatchObject({ IsComplete: true, skipped: [] })
})

it('a test that closes can be opened and ended if it has begun, and only then', async () => {
  const tests = [trials.untimed, trials.timed, trials.long]
  await download(...tests)
  TARVO_LocalChapter_createorUpdateALL([{ Moodle_Course_Id: 901, ISrequiredForCompletion: true }])
  const attempt = await begin(trials.untimed)
  answer(trials.untimed, attempt, questionIds(trials.untimed)[0] ?? 0)
  for (const quizId of tests) close(901, quizId)
  const isEntryOpen = () => ReadCourse(901).entries.some(({ Title, IsEnabled }) => Title === 'Test' && IsEnabled)
  expect(ReadQuizList('test', 901).map(({ IsRestricted }) => IsRestricted)).toEqual([false, true, true])
  expect([isEntryOpen(), await OpenQuiz('test', trials.timed)]).toEqual([true, 'restricted'])
  expect(await OpenQuiz('test', trials.untimed)).toBe(attempt)
  expect(await end(trials.untimed, attempt)).toBe('ended')
  expect([isEntryOpen(), await OpenQuiz('test', trials.untimed)]).toEqual([false, 'restricted'])
})

it('a quiz of nothing but pages has the result 0/0, and is passed', async () => {
  const quizId = trials.pages
  await download(quizId)
  const attempt = await begin(quizId)
  await end(quizId, attempt)
  expect(ReadQuizResult('practice', quizId, attempt)).toMatchObject({
    Correct: 0,
    Questions: 0,
    PassMark: 0,
    IsPassed: true,
    IsOver: true,
    IsSynced: true,
  })
  expect(current(quizId)?.IsPassed).toBe(true)
  expect((await RetestAllChapter('practice', [quizId])).skipped).toEqual([])
})

it('offline an attempt ends on the phone, for a later upload', async () => {
  await download(trials.five)
  const attempt = await begin(trials.five)
  setOnline(false)
  await answerAll(trials.five, attempt, 4)
  expect(await end(trials.five, attempt)).toBe('ended')
  const before = stored()
  expect(current(trials.five)).toMatchObject({ IsDone: true, IsSynced: false, IsPassed: true, Score: 4 })
  setOnline(true)
  answer(trials.five, attempt, questionIds(trials.five)[4] ?? 0)
  await end(trials.five, attempt)
  expect(await OpenQuiz('practice', trials.five)).toBe(attempt)
  expect(submissions()).toEqual([])
  expect(stored()).toEqual(before)
})

it.each([
  [239, false],
  [240, true],
])('%i right answers of 300 pass at eight tenths: %s', async (right, isPassed) => {
  await download(trials.long)
  const attempt = await begin(trials.long)
  await answerAll(trials.long, attempt, right)
  await end(trials.long, attempt)
  expect(submissions()).toEqual([`300 IsTest IsSubmit${isPassed ? ' IsPassed' : ''}`])
  expect(current(trials.long)).toMatchObject({ Score: right, IsPassed: isPassed })
  expect(ReadQuizList('test', 901)).toContainEqual(
    expect.objectContaining({ MoodleQuizId: trials.long, IsPassed: isPassed, Correct: right, Questions: 300 }),
  )
})
