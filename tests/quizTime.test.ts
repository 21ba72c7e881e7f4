/*
 * Checks that a quiz's time limit runs by the service's clock, whatever the phone's own clock
 * says. Three sources of time are steered apart: the phone's Date, its monotonic performance.now
 * and the Date header of the service's responses. later moves Date and the header together, and
 * the monotonic clock too unless the phone sleeps, while setClock moves Date alone, like a user
 * who changes the time. The cases begin a quiz, let time pass, then read the seconds left or ask
 * whether time is up. Some put a keep and a restore of serviceClock in between, as when a new
 * engine takes over.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { ReadQuiz } from '@/overviews/quiz'
import { ReadQuizResult } from '@/overviews/quizResult'
import { serviceClock } from '@/platform/serviceClock'
import { store } from '@/platform/store'
import { changeAttempt } from '@/progress/attempts'
import { IsTimeUp } from '@/progress/quizEnd'
import { AskTime, OpenQuiz, StartAnswering } from '@/progress/quizStart'
import { RetestAllChapter } from '@/progress/retest'
import { hasUnsentWork, SyncAllMobileProgressToServer } from '@/progress/upload'
import { UserAttempt } from '@/records/tables'
import { fromDate } from '@/records/time'
import { server } from '@/service/server'
import { setOnline } from './support/phone'
import { answer, begin, current, download, end, kindOf, questionIds, trials, useQuizzes } from './support/quizzes'

const { phone } = useQuizzes()

describe('a time limit', () => {
  // Shifts count from what Date reads at that moment, so they add up: an hour ahead and then an
  // hour back cancel out. The faked Date stands still until the next shift.
  const setClock = (seconds: number) => vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + seconds * 1000 })
  // NaN stands for no running limit. It fails every greater or less comparison, so a missing value
  // cannot pass for a small one.
  const left = (quizId: number) => ReadQuiz(kindOf(quizId), quizId, current(quizId)?.Id ?? 0).Left ?? Number.NaN

  let passed = 0
  /** Time passes for the service and the phone. Its monotonic clock stands still while it sleeps. */
  function later(seconds: number, isAsleep = false) {
    // Only setClock calls made from here are matched by the service. A bare setClock leaves passed
    // alone, which is what sets the two clocks apart.
    passed += seconds * 1000
    setClock(seconds)
    // After the first call this reads the mocked value, so several calls add up. A sleeping phone
    // keeps the old value while Date moves on.
    const shown = performance.now() + (isAsleep ? 0 : seconds * 1000)
    vi.spyOn(performance, 'now').mockReturnValue(shown)
  }
  beforeEach(() => {
    passed = 0
    const plainFetch = fetch
    vi.stubGlobal('fetch', async (...call: Parameters<typeof fetch>) => {
      const { status, body, headers: sent } = await plainFetch(...call)
      const headers = new Headers(sent)
      // passed is read when the response arrives, so time that passes after this point is not in
      // the header.
      headers.set('Date', new Date(Date.parse(sent.get('Date') ?? '') + passed).toUTCString())
      return new Response(body, { status, headers })
    })
  })

  it('of a test begins only online, and leaves nothing behind', async () => {
    await download(trials.timed)
    setOnline(false)
    // A refusal comes back as a word and an opened attempt as its number, which is why the later
    // call is cast.
    expect(await OpenQuiz('test', trials.timed)).toBe('timed')
    expect(store.all(UserAttempt)).toEqual([])
    setOnline(true)
    const attempt = (await OpenQuiz('test', trials.timed)) as number
    setOnline(false)
    // Having opened the attempt online is not enough: the start itself needs the service, and a
    // refused start must leave IsStarted false.
    expect(StartAnswering('test', trials.timed, attempt)).toBe(false)
    expect(current(trials.timed)).toMatchObject({ IsStarted: false })
    expect((await RetestAllChapter('test', [trials.timed])).skipped).toEqual([{ Name: 'Timed', refusal: 'timed' }])
    expect(current(trials.timed)?.Id).toBe(attempt)
  })

  it('is the same in every time zone, also of an attempt that an older client began', async () => {
    await download(trials.timed)
    const attempt = await begin(trials.timed)
    for (const zone of ['America/Los_Angeles', 'Asia/Manila']) {
      vi.stubEnv('TZ', zone)
      // A precision of -1 allows a difference below 5, so anything between 25 and 35 seconds
      // passes. A mistake of a time zone would be hours.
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
      // Three seconds are left after this. Neither the new download nor the second begin, which
      // must return the same attempt, may start the limit afresh.
      later(Timelimit - 3)
      await download(quizId)
      setOnline(false)
      expect(await begin(quizId)).toBe(attempt)
      expect(left(quizId)).toBeGreaterThan(0)
      expect(left(quizId)).toBeLessThan(4)
      // Now the limit is over by one second. The second answer comes too late, so the score stays
      // at 1 from the first.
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
    // Online, the result has gone out by now; offline, it waits for the sync below.
    expect(hasUnsentWork()).toBe(!isOnline)
    setOnline(true)
    await SyncAllMobileProgressToServer()
    // A single 0 means that the result arrived exactly once, also when it had to wait.
    expect([phone.server.controls.scores(7, quizId), hasUnsentWork()]).toEqual([[0], false])
    // In the rows that already ended by a retest this is the second such call, and the count must
    // still be 2.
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
      // 20 of 30 seconds are gone, so about 10 remain. Reckoned by the phone's Date alone, the
      // limit would gain an hour.
      setClock(-HOUR)
      expect(left(quizId)).toBeCloseTo(10, -1)
      expect(left(quizId)).toBeLessThan(11)
      // The next engine has no monotonic clock from before.
      serviceClock.keep()
      serviceClock.restore()
      expect(left(quizId)).toBeLessThan(11)
      expect(await isUp()).toBe(false)
      // 20 and 11 seconds make 31, one more than the limit, and from then on an answer is refused.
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
        // The request is left pending so that the clock can also jump between the question and its
        // answer.
        const asking = AskTime(quizId)
        if (at === 'while') setClock(HOUR)
        await asking
        expect(StartAnswering('test', quizId, attempt)).toBe(true)
        setClock(-HOUR)
        later(31)
        // Had the start been noted an hour ahead, 31 seconds later there would still be some 3599
        // left instead of -1.
        expect(left(quizId)).toBeLessThan(0)
        expect(await isUp()).toBe(true)
      },
    )

    it('when the phone’s is set ahead just for the start, and the service does not answer', async () => {
      await download(quizId)
      const attempt = Number(await OpenQuiz('test', quizId))
      // AskTime is left out here, so the start has to rely on what was heard from the service
      // earlier, at the download and the opening.
      setClock(HOUR)
      expect(StartAnswering('test', quizId, attempt)).toBe(true)
      setClock(-HOUR)
      later(20)
      expect(left(quizId)).toBeCloseTo(10, -1)
      serviceClock.keep()
      serviceClock.restore()
      expect(await isUp()).toBe(false)
      expect(left(quizId)).toBeCloseTo(10, -1)
      later(11)
      expect(await isUp()).toBe(true)
    })

    it('when the phone sleeps before it hears the service', async () => {
      await download(quizId)
      const attempt = Number(await OpenQuiz('test', quizId))
      const plainFetch = fetch
      const fallAsleep = async (...call: Parameters<typeof fetch>) => {
        const response = await plainFetch(...call)
        // The response already has its Date when the hour passes, so it is an hour old once the
        // phone reads it, and the monotonic clock shows no gap.
        later(HOUR, true)
        // Puts the plain fetch back, so that just one request is slept through.
        vi.stubGlobal('fetch', plainFetch)
        return response
      }
      vi.stubGlobal('fetch', fallAsleep)
      await AskTime(quizId)
      expect(StartAnswering('test', quizId, attempt)).toBe(true)
      expect(await isUp()).toBe(false)
      expect(left(quizId)).toBeGreaterThan(20)
      later(20)
      vi.stubGlobal('fetch', fallAsleep)
      await server.GetQuizData({ moodle_QuizId: quizId, MoodleCourseId: 0 })
      // This hour of sleep falls within the running limit and must count, although neither the
      // monotonic clock nor the header shows it.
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
      // This undoes only the second shift; the first still holds, so the phone stays an hour ahead
      // to the end of the case.
      setClock(-HOUR)
      expect(await isUp()).toBe(false)
      // Offline and asleep, the phone has only the step of its Date to tell that 31 seconds went
      // by.
      later(31, true)
      expect(await isUp()).toBe(true)
    })

    it.each([-HOUR, HOUR])('on a phone that is %i seconds off, whoever began', async (seconds) => {
      await download(quizId)
      const [Moodle_QuestionId = 0] = questionIds(quizId)
      // An answer sent straight to the service, before the phone has begun an attempt of its own.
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

    it('on a phone that is an hour slow, begun offline by an engine that has not heard the service yet', async () => {
      setClock(-HOUR)
      await download(trials.hurry)
      // No keep comes before this restore, and the start below happens offline. The clock is thus
      // first corrected while the limit runs, and that hour of correction must not count as time
      // used.
      serviceClock.restore()
      setOnline(false)
      const attempt = await begin(trials.hurry)
      setOnline(true)
      expect(await IsTimeUp('practice', trials.hurry, attempt)).toBe(false)
    })
  })
})
