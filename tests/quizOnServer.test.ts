import { beforeEach, describe, expect, it, vi } from 'vitest'
import { ReadQuiz } from '@/overviews/quiz'
import { ReadQuizList } from '@/overviews/quizList'
import { ReadQuizResult, ReadTopScores } from '@/overviews/quizResult'
import { store } from '@/platform/store'
import { changeAttempt } from '@/progress/attempts'
import { OpenQuiz, StartAnswering } from '@/progress/quizStart'
import { findQuiz } from '@/progress/quizzes'
import { RetestAllChapter } from '@/progress/retest'
import { hasUnsentWork } from '@/progress/upload'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { Moodle_Answer_Test, UserAnswer, UserAttempt } from '@/records/tables'
import { NULL_DATE_TIME } from '@/records/time'
import { isQuizPassed } from '@/rules/quizzes'
import { server } from '@/service/server'
import { quizKinds } from '@/stored/quizKinds'
import { logIn, setOnline } from './support/phone'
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
  trials,
  useQuizzes,
} from './support/quizzes'

const { phone } = useQuizzes()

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
    StartAnswering('test', quizId, attempt)
    const [question = 0] = questionIds(quizId)
    const chosen = store.first(Moodle_Answer_Test, sql`where Moodle_QuestionId = ${question} and Fraction = 100`)
    answer(quizId, attempt, question)
    expect(store.all(UserAnswer, sql`where UserAttemptId = ${attempt}`)).toMatchObject([{ Answer: chosen?.Answer }])
  })

  it('is passed by an earlier result once its pass mark is low enough', async () => {
    const attempt = await begin(quizId)
    quizKinds.test.change(quizId, { PassingScore: 10 })
    await answerAll(quizId, attempt, 1)
    await end(quizId, attempt)
    expect(resultOf(attempt)).toEqual(['1/2 of 2', false, false])
    quizKinds.test.change(quizId, { PassingScore: 5 })
    expect(resultOf(attempt)).toEqual(['1/2 of 1', true, true])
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

describe('a quiz that the server’s list changes in the middle of an attempt', () => {
  /** From now on the lists have the quiz so, or not at all. */
  function list(quizId: number, change?: object) {
    const changed = <Row extends { Moodle_QuizId: number }>(rows: Row[]) =>
      rows.flatMap((row) => (row.Moodle_QuizId === quizId ? (change ? [{ ...row, ...change }] : []) : [row]))
    const { Sync_TAVR_Chapter_Practice_ALL: askPractices, Sync_TAVR_Chapter_Test_ALL: askTests } = server
    vi.spyOn(server, 'Sync_TAVR_Chapter_Practice_ALL').mockImplementation(async (...inputs) => ({
      Moodle_Chapter_Practice: changed((await askPractices(...inputs)).Moodle_Chapter_Practice),
    }))
    vi.spyOn(server, 'Sync_TAVR_Chapter_Test_ALL').mockImplementation(async (...inputs) => ({
      Moodle_Chapter_Test: changed((await askTests(...inputs)).Moodle_Chapter_Test),
    }))
  }

  it.each([trials.five, trials.untimed])('can be ended, and goes afterwards (quiz %i)', async (quizId) => {
    const isShown = () => ReadQuizList(kindOf(quizId), 901).some(({ MoodleQuizId }) => MoodleQuizId === quizId)
    await download(quizId)
    const attempt = await begin(quizId)
    answer(quizId, attempt, questionIds(quizId)[0] ?? 0)
    list(quizId)
    await logIn(8)
    await download()
    expect(isShown()).toBe(false)
    await logIn(7)
    await download()
    expect(isShown()).toBe(true)
    await answerAll(quizId, attempt, questionIds(quizId).length)
    expect(await end(quizId, attempt)).toBe('ended')
    expect(phone.server.controls.scores(7, quizId)).toEqual([questionIds(quizId).length])
    await download()
    expect(findQuiz(quizKinds[kindOf(quizId)], quizId)).toBeUndefined()
  })

  it('stops no retest of the others when the service never takes it', async () => {
    await download(trials.five, trials.twentyFive)
    answer(trials.five, await begin(trials.five), questionIds(trials.five)[0] ?? 0)
    list(trials.five)
    await download()
    phone.server.controls.close(ActivityType.quiz, [trials.five])
    expect((await RetestAllChapter('practice', [trials.five, trials.twentyFive])).IsComplete).toBe(true)
  })

  it('is left at the first answer when there was none before', async () => {
    await download(trials.five)
    const attempt = await begin(trials.five)
    list(trials.five)
    await download()
    expect(answer(trials.five, attempt, questionIds(trials.five)[0] ?? 0)).toBe(false)
  })

  it('keeps its time limit and pass mark until the end, also as a practice', async () => {
    const quizId = trials.hurry
    await download(quizId)
    const attempt = await begin(quizId)
    const rules = () => [
      ReadQuiz('practice', quizId, attempt).Timelimit,
      ReadQuizResult('practice', quizId, attempt).PassMark,
    ]
    const before = rules()
    list(quizId, { Timelimit: 45, PassingScore: 0 })
    await download()
    expect(rules()).toEqual(before)
    await end(quizId, attempt)
    await download()
    expect(ReadQuiz('practice', quizId, attempt).Timelimit).toBe(45)
  })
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

  it('is no result of its own, and stops no retest, when the service has deleted the quiz', async () => {
    await elsewhere(2)
    const attempt = await begin(quizId)
    quizKinds.practice.change(quizId, { IsUnlisted: true, Timelimit: 600 })
    phone.server.controls.trouble('SubmitQuizAnswers', { fail: true })
    expect([await end(quizId, attempt), hasUnsentWork(), chosen()]).toEqual(['unsent', false, 'ccuuu'])
    phone.server.controls.trouble('GetQuizData', { refuse: 'There is no such quiz' })
    expect(await RetestAllChapter('practice', [quizId])).toMatchObject({ IsComplete: true })
    expect([hasUnsentWork(), phone.server.controls.scores(7, quizId)]).toEqual([false, []])
  })

  it('stays here when an answer is empty', async () => {
    await elsewhere(2)
    await begin(quizId)
    const empty = { UserAnswerList: [], HasAnswers: false, IsAttemptFinished: true, LastModified: NULL_DATE_TIME }
    vi.spyOn(server, 'GetQuizData').mockResolvedValueOnce(empty)
    await OpenQuiz('practice', quizId)
    expect(chosen()).toBe('ccuuu')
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
