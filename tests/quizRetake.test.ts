import { describe, expect, it, vi } from 'vitest'
import { ReadQuiz } from '@/overviews/quiz'
import { store } from '@/platform/store'
import { RetestAllChapter } from '@/progress/retest'
import { unsentAttempts } from '@/progress/upload'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { UserAttempt } from '@/records/tables'
import { server } from '@/service/server'
import { fillDatabase, setOnline } from './support/phone'
import {
  answer,
  answerAll,
  begin,
  current,
  download,
  end,
  hurry,
  onServer,
  questionIds,
  trials,
  useQuizzes,
} from './support/quizzes'

const { phone } = useQuizzes()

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
    const makeRoom = fillDatabase()
    expect(ReadQuiz('test', quizId, current(quizId)?.Id ?? 0).entries).not.toEqual([])
    makeRoom()
    expect(ReadQuiz('test', quizId, current(quizId)?.Id ?? 0).RetestsLeft).toBe(2)
    expect(await retake()).toEqual([4, current(trials.long)?.Id, 0])
  })

  it('of all quizzes goes on past one that has gone', async () => {
    await download(trials.five)
    const { attempts, skipped } = await RetestAllChapter('practice', [4242, trials.five])
    expect([attempts, skipped]).toEqual([[current(trials.five)?.Id], []])
  })

  it.each([true, false])(
    'of all quizzes goes on past an attempt without answers that the server does not take (online: %s)',
    async (isOnline) => {
      await download(trials.timed, trials.untimed)
      const attempt = await begin(trials.timed)
      setOnline(isOnline)
      if (!isOnline) await end(trials.timed, attempt)
      setOnline(true)
      phone.server.controls.close(ActivityType.quiz, [trials.timed])
      const { attempts } = await RetestAllChapter('test', [trials.timed, trials.untimed])
      expect(attempts).toEqual([current(trials.timed)?.Id, current(trials.untimed)?.Id])
      expect(unsentAttempts()).toMatchObject([{ Id: attempt, Score: 0 }])
    },
  )

  it('of all tests waits for a slow service once', async () => {
    const quizIds = [trials.untimed, trials.timed, trials.long]
    await download(...quizIds)
    hurry()
    phone.server.controls.trouble('SyncTopScore_All', { slowMs: 1000 }, 3)
    expect((await RetestAllChapter('test', quizIds)).attempts).toHaveLength(3)
    expect(phone.server.controls.calls('SyncTopScore_All')).toHaveLength(1)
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
