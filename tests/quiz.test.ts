import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { RemoveCourse } from '@/download/removeCourse'
import { TARVO_LocalUserTopscore_createorUpdate } from '@/localdb/attempts'
import { ChapterAvailability_createorUpdate } from '@/localdb/availability'
import { ReadQuestion } from '@/overviews/question'
import { ReadQuiz } from '@/overviews/quiz'
import { ReadQuizList } from '@/overviews/quizList'
import { ReadQuizResult, ReadTopScores } from '@/overviews/quizResult'
import { serviceClock } from '@/platform/serviceClock'
import { store } from '@/platform/store'
import { changeAttempt } from '@/progress/attempts'
import { inTurn } from '@/progress/inTurn'
import { EndAttempt, IsTimeUp } from '@/progress/quizEnd'
import { OpenQuiz, StartAnswering } from '@/progress/quizStart'
import { QuizGone } from '@/progress/quizzes'
import { RetestAllChapter } from '@/progress/retest'
import { UpdateAnswers } from '@/progress/shuffle'
import { UpdateTopScore } from '@/progress/topScores'
import { hasUnsentWork, SyncAllMobileProgressToServer } from '@/progress/upload'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { Moodle_Answer_Test, TARVO_TopScores, UserAnswer, UserAttempt } from '@/records/tables'
import { fromDate, NULL_DATE_TIME } from '@/records/time'
import { isQuizPassed } from '@/rules/quizzes'
import { Sync_TARVO_Question_Practice } from '@/service/questions'
import { server } from '@/service/server'
import { quizKinds } from '@/stored/quizKinds'
import { logIn, setOnline, usePhone } from './support/phone'
import { answer, begin, current, download, kindOf, questionIds, trials } from './support/quizzes'

const phone = usePhone()

beforeEach(async () => {
  setOnline(true)
  await logIn(7)
})

/** What the server got of quizzes: how many answers, and the flags that were set. */
const submissions = () =>
  phone.server.controls.calls('SubmitQuizAnswers').map(({ inputs }) => {
    const flags = Object.keys(inputs).filter((name) => inputs[name] === true)
    return [(inputs.LocalAnswerList as unknown[]).length, ...flags].join(' ')
  })

const onServer = async (quizId: number) => {
  const { TARVO_TopScoresList } = await server.SyncTopScore_All({ Moodle_QuizIdList: [quizId] })
  return TARVO_TopScoresList.map(({ Top1Score, Top2Score, AttemptsInWeb }) => [Top1Score, Top2Score, AttemptsInWeb])[0]
}

/** The client's own time limits pass a hundred times as fast. */
function hurry() {
  const { timeout } = AbortSignal
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => timeout(ms / 100))
}
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllEnvs()
})

const end = (quizId: number, attempt: number) => EndAttempt(kindOf(quizId), quizId, attempt)
const stored = () => [store.all(UserAttempt), store.all(UserAnswer), store.all(TARVO_TopScores)]

/** Answers the questions at a trainee's pace, so many of them right. */
async function answerAll(quizId: number, attempt: number, right: number) {
  for (const [index, question] of questionIds(quizId).entries()) {
    answer(quizId, attempt, question, index < right)
    await inTurn(async () => {})
  }
}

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

it('a test that has moved opens in its new course, whatever the old one says of it', async () => {
  const quizId = trials.untimed
  await download(quizId)
  quizKinds.test.change(quizId, { Moodle_Course_Id: 900 })
  const Availability = new TextEncoder().encode('{"op":"&","c":[{"type":"date","d":">=","t":9999999999}]}')
  ChapterAvailability_createorUpdate({ MoodleCourseId: 900, ChapterId: String(quizId), Availability, IsActive: true })
  expect(await OpenQuiz('test', quizId)).toBe('restricted')
  await download()
  const attempt = await begin(quizId)
  await answerAll(quizId, attempt, 3)
  await end(quizId, attempt)
  expect(await RetestAllChapter('test', [quizId])).toMatchObject({ IsComplete: true, skipped: [] })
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

describe('a test that the service changes', () => {
  const quizId = trials.timed
  const resultOf = (attempt: number) => {
    const { Correct, Questions, PassMark, IsPassed } = ReadQuizResult('test', quizId, attempt)
    return [`${Correct}/${Questions} of ${PassMark}`, IsPassed, isQuizPassed(quizId)]
  }

  /** The first question goes, the others have another right choice, and there is less time to reach a higher mark. */
  function change() {
    const { Sync_TAVR_Question_Test_ALL: askQuestions, Sync_TAVR_Chapter_Test_ALL: askTests } = server
    vi.spyOn(server, 'Sync_TAVR_Question_Test_ALL').mockImplementation(async (...inputs) => {
      const { Issuccessfull, Moodle_Questionlist, Moodle_AnswerList } = await askQuestions(...inputs)
      return {
        Issuccessfull,
        Moodle_Questionlist: Moodle_Questionlist.slice(1),
        Moodle_AnswerList: Moodle_AnswerList.map((choice) => ({ ...choice, Fraction: choice.Fraction > 0 ? 0 : 100 })),
      }
    })
    vi.spyOn(server, 'Sync_TAVR_Chapter_Test_ALL').mockImplementation(async (...inputs) => ({
      Moodle_Chapter_Test: (await askTests(...inputs)).Moodle_Chapter_Test.map((test) => ({
        ...test,
        PassingScore: 10,
        Timelimit: 45,
      })),
    }))
  }
  beforeEach(() => download(quizId))

  it.each([false, true])('is taken as it is today (again: %s), and an earlier result stands', async (isRetest) => {
    const count = questionIds(quizId).length
    const first = isRetest ? await begin(quizId) : 0
    if (isRetest) {
      await answerAll(quizId, first, count)
      await end(quizId, first)
    }
    const before = isRetest && resultOf(first)
    change()
    if (isRetest) await RetestAllChapter('test', [quizId])
    const attempt = isRetest ? (current(quizId)?.Id ?? 0) : await begin(quizId)
    expect(questionIds(quizId)).toHaveLength(count - 1)
    expect(ReadQuiz('test', quizId, attempt).Timelimit).toBe(45)
    expect(resultOf(attempt)).toEqual([`0/${count - 1} of ${count - 1}`, false, isRetest])
    expect(isRetest && resultOf(first)).toEqual(before)
    await StartAnswering('test', quizId, attempt)
    const [question = 0] = questionIds(quizId)
    const chosen = store.first(Moodle_Answer_Test, sql`where Moodle_QuestionId = ${question} and Fraction = 100`)
    answer(quizId, attempt, question)
    expect(store.all(UserAnswer, sql`where UserAttemptId = ${attempt}`)).toMatchObject([{ Answer: chosen?.Answer }])
  })

  it.each([true, false])('stays as it is while its time runs (with an answer: %s)', async (isAnswered) => {
    const attempt = await begin(quizId)
    if (isAnswered) answer(quizId, attempt, questionIds(quizId)[0] ?? 0)
    const read = () => [questionIds(quizId), { ...ReadQuiz('test', quizId, attempt), Left: 0 }, resultOf(attempt)]
    const before = read()
    change()
    await OpenQuiz('test', quizId)
    await download(quizId)
    expect(read()).toEqual(before)
  })

  it('has no time limit for an attempt that began without one', async () => {
    await download(trials.untimed)
    const attempt = await begin(trials.untimed)
    change()
    await download(trials.untimed)
    expect(ReadQuiz('test', trials.untimed, attempt)).toMatchObject({ Timelimit: 45, Left: undefined })
  })

  it.each([{ slowMs: 60_000 }, { fail: true }, 'empty'] as const)(
    'begins with what is stored when the answer is %o',
    async (trouble) => {
      const before = questionIds(quizId)
      if (trouble === 'empty') {
        const reply = { Issuccessfull: true, Moodle_Questionlist: [], Moodle_AnswerList: [] }
        vi.spyOn(server, 'Sync_TAVR_Question_Test_ALL').mockResolvedValue(reply)
      } else {
        for (const action of ['Sync_TAVR_Question_Test_ALL', 'Sync_TAVR_Chapter_Test_ALL'] as const) {
          phone.server.controls.trouble(action, trouble)
        }
        hurry()
      }
      await begin(quizId)
      expect(questionIds(quizId)).toEqual(before)
    },
  )
})

describe('what the server has of an attempt', () => {
  const quizId = trials.five
  const chosen = () =>
    ReadQuiz('practice', quizId, current(quizId)?.Id ?? 0)
      .entries.map(({ State }) => State[0])
      .join('')

  /** Another phone of the trainee sends answers to the first questions. */
  async function elsewhere(count: number, IsSubmit = false) {
    const choices = store.all(quizKinds.practice.choices, sql`where Fraction > 0 order by Moodle_QuestionId`)
    await server.SubmitQuizAnswers({
      Moodle_QuizId: quizId,
      IsTest: false,
      IsOngoing: true,
      IsSubmit,
      IsPassed: false,
      LocalAnswerList: choices.slice(0, count).map(({ Moodle_QuestionId, Answer }) => ({
        MoodleQuestionId: String(Moodle_QuestionId),
        MoodleAnswer: Answer,
      })),
    })
  }
  beforeEach(() => download(quizId))

  it('is gone on with', async () => {
    await elsewhere(2)
    const attempt = await begin(quizId)
    expect(chosen()).toBe('ccuuu')
    answer(quizId, attempt, questionIds(quizId)[2] ?? 0, false)
    await elsewhere(4)
    expect(await OpenQuiz('practice', quizId)).toBe(attempt)
    expect(chosen()).toBe('ccccu')
    await end(quizId, attempt)
    expect((await onServer(quizId))?.[2]).toBe(1)
  })

  it.each(['UTC', 'America/Los_Angeles', 'Asia/Manila'])(
    'replaces only answers that are not newer, given in %s',
    async (zone) => {
      setOnline(false)
      const attempt = await begin(quizId)
      const [first = 0, second = 0] = questionIds(quizId)
      vi.stubEnv('TZ', zone)
      answer(quizId, attempt, first, false)
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 })
      answer(quizId, attempt, second, false)
      vi.useRealTimers()
      vi.unstubAllEnvs()
      setOnline(true)
      await elsewhere(3)
      await OpenQuiz('practice', quizId)
      expect(chosen()).toBe('cwcuu')
    },
  )

  it('does not replace a later answer of a phone whose clock is slow', async () => {
    const attempt = await begin(quizId)
    await elsewhere(1)
    vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 2000)
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 3_600_000 })
    answer(quizId, attempt, questionIds(quizId)[0] ?? 0, false)
    await OpenQuiz('practice', quizId)
    expect(chosen()).toBe('wuuuu')
  })

  it.each(['end', 'retest', 'open'])('and has ended since is nobody’s result here: %s', async (next) => {
    await elsewhere(2)
    const attempt = await begin(quizId)
    await elsewhere(5, true)
    if (next === 'end') expect(await end(quizId, attempt)).toBe('elsewhere')
    if (next === 'retest') expect(await RetestAllChapter('practice', [quizId])).toMatchObject({ attempts: [attempt] })
    if (next === 'open') expect(await OpenQuiz('practice', quizId)).toBe(attempt)
    expect(phone.server.controls.scores(7, quizId)).toEqual([5])
    expect([chosen(), current(quizId)?.IsStarted]).toEqual(['uuuuu', false])
  })

  it('and has ended since does not end the next one there', async () => {
    await elsewhere(2)
    const attempt = await begin(quizId)
    await elsewhere(5, true)
    await elsewhere(2)
    expect(await end(quizId, attempt)).toBe('elsewhere')
    expect([phone.server.controls.scores(7, quizId), chosen()]).toEqual([[5], 'ccuuu'])
    expect(await end(quizId, attempt)).toBe('ended')
    expect(phone.server.controls.scores(7, quizId)).toEqual([5, 2])
  })

  it('and still goes on there can be ended here, online and with all of its answers', async () => {
    await elsewhere(2)
    const attempt = await begin(quizId)
    await elsewhere(4)
    setOnline(false)
    expect(await end(quizId, attempt)).toBe('unsent')
    expect([chosen(), hasUnsentWork()]).toEqual(['ccuuu', false])
    setOnline(true)
    expect(await end(quizId, attempt)).toBe('ended')
    expect(phone.server.controls.scores(7, quizId)).toEqual([4])
    expect(current(quizId)).toMatchObject({ Id: attempt, IsDone: true, Score: 4 })
  })

  it('neither ends nor fills a retake', async () => {
    const attempt = await begin(quizId)
    answer(quizId, attempt, questionIds(quizId)[0] ?? 0)
    await elsewhere(3)
    setOnline(false)
    await RetestAllChapter('practice', [quizId])
    const retake = current(quizId)
    setOnline(true)
    expect(await OpenQuiz('practice', quizId)).toBe(retake?.Id)
    expect(chosen()).toBe('uuuuu')
    expect(current(quizId)).toMatchObject({ AttemptCount: 2, IsDone: false })
  })

  it.each([true, false])('that is finished adds nothing to what the phone has: %s', async (isOnPhone) => {
    if (isOnPhone) await begin(quizId)
    const [first = 0] = questionIds(quizId)
    const reply = await server.GetQuizData({ moodle_QuizId: quizId, MoodleCourseId: 0 })
    const right = {
      ...UserAnswer.initial,
      ActivityTypeId: ActivityType.quiz,
      ActivityId: quizId,
      ActivityItemId: first,
    }
    vi.spyOn(server, 'GetQuizData').mockResolvedValue({
      ...reply,
      HasAnswers: true,
      IsAttemptFinished: true,
      UserAnswerList: [{ ...right, Answer: '5', IsCorrectAnswer: true }],
    })
    const attempt = await OpenQuiz('practice', quizId)
    await OpenQuiz('practice', quizId)
    vi.restoreAllMocks()
    expect(store.all(UserAttempt)).toHaveLength(1)
    expect(current(quizId)).toMatchObject({ Id: attempt, IsDone: !isOnPhone })
    expect(ReadTopScores('practice', quizId).scores[0]).toBe(1)
    expect(chosen()).toBe(isOnPhone ? 'uuuuu' : 'cuuuu')
  })

  it.each([
    ['goes on when an answer changes elsewhere', 1, 1, true],
    ['begins anew with the next attempt elsewhere', 1, 2, false],
    ['begins anew where the service does not number attempts', 0, 0, false],
  ])('has a time that %s', async (_, first, second, goesOn) => {
    const quizId = trials.timed
    await download(quizId)
    const [Moodle_QuestionId = 0] = questionIds(quizId)
    const ask = server.GetQuizData
    vi.spyOn(server, 'GetQuizData').mockImplementation(async (inputs) => {
      const reply = await ask(inputs)
      const no = reply.UserAnswerList[0]?.Answer === 'one' ? first : second
      return { ...reply, UserAnswerList: reply.UserAnswerList.map((row) => ({ ...row, AttemptNo: no })) }
    })
    const StartDate = '2026-01-01T00:00:00Z'
    changeAttempt(await begin(quizId), { StartDate })
    for (const UserAnswer of ['one', 'other']) {
      await server.SubmitQuizAnswer({ moodle_QuizId: quizId, Moodle_QuestionId, UserAnswer })
      await OpenQuiz('test', quizId)
    }
    expect(store.all(UserAnswer).map(({ Answer }) => Answer)).toEqual(['other'])
    expect(current(quizId)?.StartDate === StartDate).toBe(goesOn)
  })

  it('begins its time now when the server does not say when it was answered', async () => {
    await download(trials.hurry)
    const [question = 0] = questionIds(trials.hurry)
    await server.SubmitQuizAnswer({ moodle_QuizId: trials.hurry, Moodle_QuestionId: question, UserAnswer: '8' })
    const reply = await server.GetQuizData({ moodle_QuizId: trials.hurry, MoodleCourseId: 0 })
    vi.spyOn(server, 'GetQuizData').mockResolvedValue({ ...reply, LastModified: NULL_DATE_TIME })
    const attempt = (await OpenQuiz('practice', trials.hurry)) as number
    expect(ReadQuiz('practice', trials.hurry, attempt).Left).toBeGreaterThan(10)
  })

  it('is not waited for when the server cannot be asked', async () => {
    phone.server.controls.trouble('GetQuizData', { fail: true })
    expect(await OpenQuiz('practice', quizId)).toBe(current(quizId)?.Id)
    phone.server.controls.trouble('GetQuizData', { slowMs: 60_000 })
    hurry()
    expect(await OpenQuiz('practice', quizId)).toBe(current(quizId)?.Id)
  })
})

describe('a time limit', () => {
  const setClock = (seconds: number) => vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + seconds * 1000 })
  const left = (quizId: number) => ReadQuiz(kindOf(quizId), quizId, current(quizId)?.Id ?? 0).Left ?? Number.NaN

  let passed = 0
  /** Time passes for the service and the phone. Its monotonic clock stands still while it sleeps. */
  function later(seconds: number, isAsleep = false) {
    passed += seconds * 1000
    setClock(seconds)
    const shown = performance.now() + (isAsleep ? 0 : seconds * 1000)
    vi.spyOn(performance, 'now').mockReturnValue(shown)
  }
  beforeEach(() => {
    passed = 0
    const plainFetch = fetch
    vi.stubGlobal('fetch', async (...call: Parameters<typeof fetch>) => {
      const { status, body, headers: sent } = await plainFetch(...call)
      const headers = new Headers(sent)
      headers.set('Date', new Date(Date.parse(sent.get('Date') ?? '') + passed).toUTCString())
      return new Response(body, { status, headers })
    })
  })

  it('of a test begins only online, and leaves nothing behind', async () => {
    await download(trials.timed)
    setOnline(false)
    expect(await OpenQuiz('test', trials.timed)).toBe('timed')
    expect(store.all(UserAttempt)).toEqual([])
    setOnline(true)
    const attempt = (await OpenQuiz('test', trials.timed)) as number
    setOnline(false)
    expect(await StartAnswering('test', trials.timed, attempt)).toBe(false)
    expect(current(trials.timed)).toMatchObject({ IsStarted: false })
    expect((await RetestAllChapter('test', [trials.timed])).skipped).toEqual([{ Name: 'Timed', refusal: 'timed' }])
    expect(current(trials.timed)?.Id).toBe(attempt)
  })

  it('is the same in every time zone, also of an attempt that an older client began', async () => {
    await download(trials.timed)
    const attempt = await begin(trials.timed)
    for (const zone of ['America/Los_Angeles', 'Asia/Manila']) {
      vi.stubEnv('TZ', zone)
      expect(left(trials.timed)).toBeCloseTo(30, -1)
    }
    changeAttempt(attempt, { StartDate: fromDate(new Date()) })
    expect(left(trials.timed)).toBeCloseTo(30, -1)
  })

  it.each([trials.timed, trials.hurry])(
    'of quiz %i holds from the first start, whatever comes between',
    async (quizId) => {
      await download(quizId)
      const attempt = await begin(quizId)
      const [first = 0, second = 0] = questionIds(quizId)
      answer(quizId, attempt, first)
      const { Timelimit } = ReadQuiz(kindOf(quizId), quizId, attempt)
      later(Timelimit - 3)
      await download(quizId)
      setOnline(false)
      expect(await begin(quizId)).toBe(attempt)
      expect(left(quizId)).toBeGreaterThan(0)
      expect(left(quizId)).toBeLessThan(4)
      later(4)
      answer(quizId, attempt, second)
      await end(quizId, attempt)
      expect(current(quizId)).toMatchObject({ IsDone: true, Score: 1 })
      expect(left(quizId)).toBeNaN()
    },
  )

  it.each([
    ['a retest', 'test', true],
    ['its end', 'test', true],
    ['its end', 'test', false],
    ['a retest', 'practice', false],
  ])('that runs makes a result of 0 by %s of a %s without an answer (online: %s)', async (by, kind, isOnline) => {
    const quizId = kind === 'test' ? trials.timed : trials.hurry
    await download(quizId)
    const attempt = await begin(quizId)
    setOnline(isOnline)
    if (by === 'a retest') await RetestAllChapter(kindOf(quizId), [quizId])
    else await end(quizId, attempt)
    expect(ReadQuizResult(kindOf(quizId), quizId, attempt)).toMatchObject({ IsOver: true, Correct: 0, IsPassed: false })
    expect(hasUnsentWork()).toBe(!isOnline)
    setOnline(true)
    await SyncAllMobileProgressToServer()
    expect([phone.server.controls.scores(7, quizId), hasUnsentWork()]).toEqual([[0], false])
    await RetestAllChapter(kindOf(quizId), [quizId])
    expect(current(quizId)).toMatchObject({ AttemptCount: 2, IsStarted: false })
  })

  describe('goes by the service’s clock', () => {
    const quizId = trials.timed
    const HOUR = 3600
    const isUp = () => IsTimeUp('test', quizId, current(quizId)?.Id ?? 0)

    it.each([true, false])('when the phone’s is set back (online: %s)', async (isOnline) => {
      await download(quizId)
      const attempt = await begin(quizId)
      setOnline(isOnline)
      later(20)
      setClock(-HOUR)
      expect(left(quizId)).toBeCloseTo(10, -1)
      expect(left(quizId)).toBeLessThan(11)
      // The next engine has no monotonic clock from before.
      serviceClock.keep()
      serviceClock.restore()
      expect(left(quizId)).toBeLessThan(11)
      expect(await isUp()).toBe(false)
      later(11)
      expect(await isUp()).toBe(true)
      expect(answer(quizId, attempt, questionIds(quizId)[0] ?? 0)).toBe(false)
    })

    it.each(['before', 'while'])(
      'when the phone’s is set ahead just for the start, %s the service is asked',
      async (at) => {
        await download(quizId)
        const attempt = Number(await OpenQuiz('test', quizId))
        if (at === 'before') setClock(HOUR)
        const starting = StartAnswering('test', quizId, attempt)
        if (at === 'while') setClock(HOUR)
        expect(await starting).toBe(true)
        setClock(-HOUR)
        later(31)
        expect(left(quizId)).toBeLessThan(0)
        expect(await isUp()).toBe(true)
      },
    )

    it('when the phone sleeps before it hears the service', async () => {
      await download(quizId)
      const attempt = Number(await OpenQuiz('test', quizId))
      const plainFetch = fetch
      const fallAsleep = async (...call: Parameters<typeof fetch>) => {
        const response = await plainFetch(...call)
        later(HOUR, true)
        vi.stubGlobal('fetch', plainFetch)
        return response
      }
      vi.stubGlobal('fetch', fallAsleep)
      expect(await StartAnswering('test', quizId, attempt)).toBe(true)
      expect(await isUp()).toBe(false)
      expect(left(quizId)).toBeGreaterThan(20)
      later(20)
      vi.stubGlobal('fetch', fallAsleep)
      await server.GetQuizData({ moodle_QuizId: quizId, MoodleCourseId: 0 })
      expect(left(quizId)).toBeLessThan(0)
    })

    it('when the phone’s is set ahead, also only for a moment', async () => {
      await download(quizId)
      const attempt = await begin(quizId)
      setClock(HOUR)
      expect(await isUp()).toBe(false)
      expect(left(quizId)).toBeGreaterThan(20)
      expect(answer(quizId, attempt, questionIds(quizId)[0] ?? 0)).toBe(true)
      setOnline(false)
      setClock(HOUR)
      setClock(-HOUR)
      expect(await isUp()).toBe(false)
      later(31, true)
      expect(await isUp()).toBe(true)
    })

    it.each([-HOUR, HOUR])('on a phone that is %i seconds off, whoever began', async (seconds) => {
      await download(quizId)
      const [Moodle_QuestionId = 0] = questionIds(quizId)
      await server.SubmitQuizAnswer({ moodle_QuizId: quizId, Moodle_QuestionId, UserAnswer: 'elsewhere' })
      setClock(seconds)
      await begin(quizId)
      expect(left(quizId)).toBeGreaterThan(20)
      setOnline(false)
      serviceClock.keep()
      serviceClock.restore()
      expect(left(quizId)).toBeGreaterThan(20)
      later(31)
      expect(await isUp()).toBe(true)
    })
  })
})

describe('a retake', () => {
  it('of a test is had twice offline, and not of one that the server has', async () => {
    const quizId = trials.untimed
    await download(quizId, trials.long)
    await answerAll(quizId, await begin(quizId), 1)
    const sent = await begin(trials.long)
    await end(trials.long, sent)
    setOnline(false)
    const retake = async () => {
      const { skipped } = await RetestAllChapter('test', [quizId, trials.long])
      await answerAll(quizId, await begin(quizId), 2)
      return [current(quizId)?.AttemptCount, current(trials.long)?.Id, skipped.length]
    }
    expect([await retake(), await retake(), await retake()]).toEqual([
      [2, sent, 1],
      [3, sent, 1],
      [3, sent, 2],
    ])
    expect(ReadQuiz('test', quizId, current(quizId)?.Id ?? 0).RetestsLeft).toBe(0)
    expect(ReadQuiz('test', trials.long, sent).RetestsLeft).toBeUndefined()
    setOnline(true)
    expect(ReadQuiz('test', quizId, current(quizId)?.Id ?? 0).RetestsLeft).toBe(2)
    expect(await retake()).toEqual([4, current(trials.long)?.Id, 0])
  })

  it('of all quizzes goes on past one that has gone', async () => {
    await download(trials.five)
    const { attempts, skipped } = await RetestAllChapter('practice', [4242, trials.five])
    expect([attempts, skipped]).toEqual([[current(trials.five)?.Id], []])
  })

  it('says that it hands in the answers of the attempt under way, also where an older one is shown', async () => {
    const quizId = trials.five
    await download(quizId)
    const older = await begin(quizId)
    const handsIn = () => ReadQuiz('practice', quizId, older).RetestHandsIn
    expect(handsIn()).toBe(false)
    await answerAll(quizId, older, 5)
    expect(handsIn()).toBe(true)
    await end(quizId, older)
    const attempt = await RetestAllChapter('practice', [quizId]).then(() => begin(quizId))
    expect(handsIn()).toBe(false)
    answer(quizId, attempt, questionIds(quizId)[0] ?? 0)
    expect(handsIn()).toBe(true)
  })

  it('leaves an attempt that is answered while the server is asked for the questions', async () => {
    const quizId = trials.untimed
    await download(quizId)
    const attempt = await begin(quizId)
    const refresh = server.SyncTopScore_All
    vi.spyOn(server, 'SyncTopScore_All').mockImplementation((...inputs) => {
      answer(quizId, attempt, questionIds(quizId)[0] ?? 0)
      return refresh(...inputs)
    })
    expect(await RetestAllChapter('test', [quizId])).toMatchObject({ IsComplete: false, attempts: [] })
    expect(current(quizId)).toMatchObject({ Id: attempt, IsDone: false })
  })

  it('hands in what was answered, with its own result, and starts empty in a new order', async () => {
    const quizId = trials.twenty
    await download(quizId)
    const attempt = await begin(quizId)
    await answerAll(quizId, attempt, 12)
    phone.server.controls.trouble('SubmitQuizAnswers', { fail: true })
    expect(await RetestAllChapter('practice', [quizId])).toMatchObject({ IsComplete: false })
    expect(current(quizId)).toMatchObject({ Id: attempt, IsDone: false })
    expect(await RetestAllChapter('practice', [quizId])).toMatchObject({ IsComplete: true })
    expect(await onServer(quizId)).toEqual([12, 0, 1])
    expect(store.first(UserAttempt, sql`where Id = ${attempt}`)).toMatchObject({
      IsDone: true,
      IsSynced: true,
      Score: 12,
    })
    const { entries, IsStarted } = ReadQuiz('practice', quizId, current(quizId)?.Id ?? 0)
    expect([IsStarted, new Set(entries.map(({ State }) => State))]).toEqual([false, new Set(['unanswered'])])
    const order = entries.map(({ MoodleQuestionId }) => MoodleQuestionId)
    expect(order).not.toEqual(order.toSorted())
    expect(entries.map(({ Order }) => Order)).toEqual([...Array(20).keys()])
  })
})

it('everybody on the phone has attempts of their own, and only the current one can be changed', async () => {
  const quizId = trials.five
  await download(quizId)
  const elenas = await begin(quizId)
  await answerAll(quizId, elenas, 3)
  await logIn(8)
  const jomars = await begin(quizId)
  expect(jomars).not.toBe(elenas)
  const place = { MoodleQuizId: quizId, MoodleQuestionId: questionIds(quizId)[0] ?? 0, UserAttemptId: elenas }
  for (const read of [
    () => ReadQuiz('practice', quizId, elenas),
    () => ReadQuestion('practice', place),
    () => ReadQuizResult('practice', quizId, elenas),
  ]) {
    expect(read).toThrow(QuizGone)
  }
  const before = stored()
  for (const attempt of [elenas, 0, 999]) {
    await StartAnswering('practice', quizId, attempt)
    await answerAll(quizId, attempt, 5)
    expect(await end(quizId, attempt)).toBe('ended')
  }
  expect(stored()).toEqual(before)
  expect(submissions()).toEqual([])
})

it('a quiz shows only in an attempt at it, and its questions only once the time runs', async () => {
  const quizId = trials.timed
  await download(trials.five, quizId)
  const passed = await begin(trials.five)
  await answerAll(trials.five, passed, 5)
  await end(trials.five, passed)
  const attempt = Number(await OpenQuiz('test', quizId))
  const readQuestion = (UserAttemptId: number) =>
    ReadQuestion('test', { MoodleQuizId: quizId, MoodleQuestionId: questionIds(quizId)[0] ?? 0, UserAttemptId })
  for (const other of [passed, 0]) {
    expect(() => ReadQuiz('test', quizId, other)).toThrow(QuizGone)
    expect(() => ReadQuizResult('test', quizId, other)).toThrow(QuizGone)
    expect(() => readQuestion(other)).toThrow(QuizGone)
  }
  expect(() => readQuestion(attempt)).toThrow(QuizGone)
  await StartAnswering('test', quizId, attempt)
  expect(readQuestion(attempt)).toMatchObject({ IsOver: false })
  await end(quizId, attempt)
  expect(readQuestion(attempt)).toMatchObject({ IsOver: true })
  await RetestAllChapter('test', [quizId])
  expect(() => readQuestion(attempt)).toThrow(QuizGone)
})

it('what was answered waits for its result while the questions are not on the phone', async () => {
  const quizId = trials.five
  await download(quizId)
  const attempt = await begin(quizId)
  const [MoodleQuestionId = 0] = questionIds(quizId)
  await answerAll(quizId, attempt, 4)
  await RemoveCourse(901)
  await download()
  const before = stored()
  const place = { MoodleQuizId: quizId, MoodleQuestionId, UserAttemptId: attempt }
  expect(() => ReadQuestion('practice', place)).toThrow(QuizGone)
  expect(() => ReadQuizResult('practice', quizId, attempt)).toThrow(QuizGone)
  const expectToWait = async () => {
    expect((await RetestAllChapter('practice', [quizId])).skipped).toEqual([{ Name: 'Five', refusal: 'missing' }])
    expect(await end(quizId, attempt)).toBe('unsent')
    expect(stored()).toEqual(before)
  }
  await expectToWait()
  await Sync_TARVO_Question_Practice(quizId)
  await expectToWait()
  await download(quizId)
  await end(quizId, attempt)
  expect(current(quizId)).toMatchObject({ Id: attempt, Score: 4, IsPassed: true })
})

it('a question of two quizzes is answered in each by itself, and a page without choices counts nowhere', async () => {
  await download(trials.oneOfTwo, trials.twoOfTwo)
  const [shared = 0, page = 0] = questionIds(trials.twoOfTwo)
  expect(questionIds(trials.oneOfTwo)).toContain(shared)
  const other = await begin(trials.oneOfTwo)
  const attempt = await begin(trials.twoOfTwo)
  answer(trials.twoOfTwo, attempt, shared)
  answer(trials.twoOfTwo, attempt, page)
  const place = { MoodleQuizId: trials.twoOfTwo, MoodleQuestionId: shared, UserAttemptId: attempt }
  expect(ReadQuestion('practice', place)).toMatchObject({ Unanswered: 0, IsExplained: true, Number: 1, Count: 2 })
  expect(ReadQuestion('practice', { ...place, MoodleQuizId: trials.oneOfTwo, UserAttemptId: other })).toMatchObject({
    Unanswered: 2,
    IsExplained: false,
    choices: Array(3).fill({ IsSelected: false, IsCorrectAnswer: false }),
  })
  await end(trials.twoOfTwo, attempt)
  expect(ReadQuizResult('practice', trials.twoOfTwo, attempt)).toMatchObject({
    Correct: 1,
    Questions: 1,
    IsPassed: true,
  })
})

it('in a practice the first choice counts, in a test the last', async () => {
  await download(trials.five, trials.untimed)
  for (const [quizId, isRight] of [
    [trials.five, false],
    [trials.untimed, true],
  ] as const) {
    const attempt = await begin(quizId)
    const [first = 0] = questionIds(quizId)
    answer(quizId, attempt, first, false)
    expect(answer(quizId, attempt, first, true)).toBe(isRight)
    expect(store.all(UserAnswer, sql`where UserAttemptId = ${attempt}`)).toMatchObject([{ IsCorrectAnswer: isRight }])
    // A new engine may be told of it once more, after which the page goes on to the next question or the result.
    expect(answer(quizId, attempt, first, isRight)).toBe(true)
  }
})

it.each([
  [undefined, [7, 5, 7, 9, 6, 3], [9, 7, 6]],
  [undefined, [0, 0], [0, 0, 0]],
  [
    [5, 5, 3],
    [4, 5],
    [5, 5, 4],
  ],
])('of the best scores %o and %o, %o stay', (before, scores, after) => {
  if (before) {
    const [Top1Score, Top2Score, Top3Score] = before
    TARVO_LocalUserTopscore_createorUpdate({
      UserId: 7,
      Moodle_QuizId: 1,
      Top1Score,
      Top2Score,
      Top3Score,
      AttemptsInWeb: 4,
    })
  }
  for (const score of scores) UpdateTopScore(score, 1)
  const [Top1Score, Top2Score, Top3Score] = after
  expect(store.all(TARVO_TopScores)).toMatchObject([{ Top1Score, Top2Score, Top3Score, AttemptsInWeb: before ? 4 : 0 }])
})

it.each([
  [
    [4, 4, 4],
    [4, undefined, undefined],
  ],
  [
    [4, 0, 4],
    [4, 0, undefined],
  ],
  [
    [0, 0],
    [0, undefined, undefined],
  ],
  [
    [1, 3, 0, 2],
    [3, 2, 1],
  ],
])('after the results %o the best ones read %o', async (results, best) => {
  const quizId = trials.five
  await download(quizId)
  setOnline(false)
  for (const right of results) {
    const attempt = await begin(quizId)
    await answerAll(quizId, attempt, right)
    await end(quizId, attempt)
    await RetestAllChapter('practice', [quizId])
  }
  expect(ReadTopScores('practice', quizId).scores).toEqual(best)
})

it('a test question without choices gets those of the practice question, in a new order', async () => {
  await download(trials.five)
  const [question = 0] = questionIds(trials.five)
  UpdateAnswers(question)
  UpdateAnswers(question)
  const choices = store.all(Moodle_Answer_Test)
  expect(choices.map(({ Order }) => Order).sort()).toEqual([0, 1, 2, 3])
  expect(choices.every(({ Userid, Moodle_QuestionId }) => Userid === 7 && Moodle_QuestionId === question)).toBe(true)
})
