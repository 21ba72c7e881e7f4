/*
 * Follows finished work from the phone to the server and back into the IsSynced marks. Tests
 * create attempts through the same calls that the screens' work rests on, start an upload, then
 * compare what the simulated server received with what the phone still counts as unsent. Server
 * troubles are set before the upload and are used up by the calls that meet them. The main rule
 * throughout is that an attempt is marked only after the server has accepted it, so lost answers,
 * refusals and a change of trainee lose nothing.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { OfflineDataSync } from '@/download/dispatcher'
import { RemoveCourse } from '@/download/removeCourse'
import { UploadProgress } from '@/download/syncUnits'
import { scheduler } from '@/platform/scheduler'
import { store } from '@/platform/store'
import { SetAttemptAnswer } from '@/progress/answers'
import { changeAttempt, StartAttempt } from '@/progress/attempts'
import { ReadChapter } from '@/progress/chapters'
import { hasNewWork, hasUnsentWork, SyncAllMobileProgressToServer } from '@/progress/upload'
import { ActivityType } from '@/records/enumerations'
import type { LearnProgress, QuizList } from '@/records/progress'
import { sql } from '@/records/sql'
import { UserAnswer, UserAttempt } from '@/records/tables'
import {
  Sync_TARVO_Chapter_Feedback,
  Sync_TARVO_Chapter_Practice,
  Sync_TARVO_Chapter_test,
  Sync_TARVO_LocalChapter,
} from '@/service/activityLists'
import { server } from '@/service/server'
import { logIn, setOnline, usePhone } from './support/phone'

const phone = usePhone()

const PRACTICE = 50101
const OTHER_PRACTICE = 50102
const TEST = 50151
/**
 * The same number as PRACTICE and as the first chapter: an id says nothing without its activity
 * type. Code that looks up attempts by id alone would mix them up here.
 */
const FORM = 50101

async function getLists() {
  await Sync_TARVO_LocalChapter(501)
  await Sync_TARVO_Chapter_Practice(501)
  await Sync_TARVO_Chapter_test(501)
  await Sync_TARVO_Chapter_Feedback(501)
}

beforeEach(async () => {
  await logIn(7)
  await getLists()
})
afterEach(() => {
  // Takes the spy off server.SyncAllProgress, so that later tests reach the simulated server
  // directly.
  vi.restoreAllMocks()
})

/** An attempt with one answer, as the trainee leaves it at its end. */
function finish(ActivityTypeId: number, ActivityId: number, Score = 0, state: Partial<UserAttempt> = {}): number {
  const activity = { ActivityTypeId, ActivityId, Moodle_CourseId: 501 }
  const UserAttemptId = StartAttempt(activity)
  SetAttemptAnswer({ ...activity, ActivityItemId: ActivityId * 100 + 1, UserAttemptId, Answer: `answer ${Score}` })
  // The given state comes last, so { IsDone: false } turns this into an attempt that is still
  // under way.
  changeAttempt(UserAttemptId, { Score, IsDone: true, ...state })
  return UserAttemptId
}
const finishQuiz = (...quiz: [id: number, score?: number, state?: Partial<UserAttempt>]) =>
  finish(ActivityType.quiz, ...quiz)

function answerMore(UserAttemptId: number, count: number): number {
  const activity = { ActivityTypeId: ActivityType.quiz, ActivityId: PRACTICE, Moodle_CourseId: 501 }
  // Starts at 1 and stays below count, because finish has already given one answer: a count of 180
  // adds 179.
  for (let ActivityItemId = 1; ActivityItemId < count; ActivityItemId++) {
    SetAttemptAnswer({ ...activity, ActivityItemId, UserAttemptId, Answer: 'more' })
  }
  return UserAttemptId
}

async function learnOffline(...scormIds: number[]) {
  // Read offline, the chapters cannot be sent at once and stay on the phone as work for the upload
  // under test.
  setOnline(false)
  for (const id of scormIds) await ReadChapter(501, id)
  setOnline(true)
}

/** What went up, call by call: chapters, and the attempts at quizzes. */
const uploads = () =>
  phone.server.controls.calls('SyncAllProgress').map(({ inputs, user }) => ({
    user,
    chapters: (inputs.LearnList as LearnProgress[]).map(({ MoodleScromId }) => MoodleScromId),
    practices: (inputs.PracticeList as QuizList[]).map(({ UserAttemptId }) => UserAttemptId),
    tests: (inputs.TestList as QuizList[]).map(({ UserAttemptId, ISpassed }) => [UserAttemptId, ISpassed]),
  }))

/**
 * Attempts under way are left out. The order by Id is the order in which they were started, which
 * the expected lists rely on.
 */
const unsent = () => store.numbers(sql`select Id from ${UserAttempt} where not IsSynced and IsDone order by Id`)

describe('an upload', () => {
  it('carries all that is finished, and of a test the best for all', async () => {
    await learnOffline(50101, 50102)
    // Practices go up one by one, also those with lower scores. Of the three tests only the one
    // with score 8 travels, yet the other two count as sent afterwards.
    const practices = [3, 1, 2, 0, 4].map((score) => finishQuiz(PRACTICE, score))
    finishQuiz(TEST, 6)
    const best = finishQuiz(TEST, 8, { IsPassed: true })
    finishQuiz(TEST, 7)
    finish(ActivityType.feedback, FORM)
    const underWay = finishQuiz(OTHER_PRACTICE, 0, { IsDone: false })
    await SyncAllMobileProgressToServer()
    expect(uploads()).toEqual([{ user: 7, chapters: [50101, 50102], practices, tests: [[best, true]] }])
    expect(phone.server.controls.feedback(7, FORM)).toHaveLength(1)
    expect([unsent(), hasUnsentWork()]).toEqual([[], false])
    expect(store.first(UserAttempt, sql`where Id = ${underWay}`)).toMatchObject({ IsSynced: false })
    // Answers carry a mark of their own. Those of the attempt under way must stay unsent, or they
    // would be missing when it is finished.
    expect(store.numbers(sql`select UserAttemptId from ${UserAnswer} where not IsSynced`)).toEqual([underWay])
  })

  it('leaves what the server refuses to the next one', async () => {
    await learnOffline(50101, 50102, 50103)
    // Chapters were read first, so the second attempt by Id is the one for chapter 50102, which
    // the server is about to refuse.
    const refused = [store.number(sql`select Id from ${UserAttempt} order by Id limit 1 offset 1`)]
    finishQuiz(PRACTICE)
    refused.push(finishQuiz(OTHER_PRACTICE))
    refused.push(finishQuiz(TEST))
    refused.push(finish(ActivityType.feedback, FORM))
    phone.server.controls.close(ActivityType.scorm, [50102])
    phone.server.controls.close(ActivityType.quiz, [OTHER_PRACTICE, TEST])
    phone.server.controls.close(ActivityType.feedback, [FORM])
    await SyncAllMobileProgressToServer()
    // Refused work is still unsent but no longer new. The two questions differ so that a refusal
    // alone does not call for another upload; the practice finished below does.
    expect([unsent(), hasUnsentWork(), hasNewWork()]).toEqual([refused, true, false])
    await SyncAllMobileProgressToServer()
    expect(uploads()[1]).toMatchObject({ chapters: [50102], practices: [refused[1]], tests: [[refused[2], false]] })
    expect(phone.server.controls.calls('SubmitFeedBackData')).toHaveLength(2)
    finishQuiz(PRACTICE, 1)
    expect(hasNewWork()).toBe(true)
  })

  it('goes up in parts, and what is accepted stays so when the connection is lost later', async () => {
    // Attempts are kept whole and gathered until a part would grow too large. 180 and 100 answers
    // share one, while 400 more would be too many, and so would 400 with 150. That gives the parts
    // first and second, third, fourth.
    const practices = [180, 100, 400, 150].map((answers) => answerMore(finishQuiz(PRACTICE), answers))
    const tests = [5, 6].map((score) => answerMore(finishQuiz(TEST, score), 20))
    // The empty trouble lets the first call pass, so that the lost connection hits the second one.
    phone.server.controls.trouble('SyncAllProgress', {})
    phone.server.controls.trouble('SyncAllProgress', { cutOff: true })
    await expect(SyncAllMobileProgressToServer()).rejects.toThrow()
    // The first part was accepted and stays marked. The third practice went out but its answer was
    // lost, so it remains unsent and is sent once more.
    expect(unsent()).toEqual([...practices.slice(2), ...tests])
    await SyncAllMobileProgressToServer()
    const [first, second, third, fourth] = practices
    expect(uploads().map(({ practices }) => practices)).toEqual([[first, second], [third], [third], [fourth]])
    expect(uploads().flatMap(({ tests }) => tests)).toEqual([[tests[1], false]])
    expect(unsent()).toEqual([])
  })

  it('goes on past an attempt at which the server fails, and ends when it fails at everything', async () => {
    await learnOffline(50101)
    const attempts = [PRACTICE, OTHER_PRACTICE, PRACTICE, PRACTICE, TEST].map((id) => finishQuiz(id))
    // Enough failures for any number of calls. The upload gives up after two without an error, and
    // the work still counts as new, so a later upload is asked for.
    phone.server.controls.trouble('SyncAllProgress', { fail: true }, 100)
    await SyncAllMobileProgressToServer()
    expect([uploads().length, hasNewWork()]).toEqual([2, true])
    phone.server.controls.reset()
    await logIn(7)
    // Taken before the spy is in place. Calling server.SyncAllProgress inside the mock would call
    // the mock again without end.
    const { SyncAllProgress } = server
    vi.spyOn(server, 'SyncAllProgress').mockImplementation((results) => {
      const isFailing = results.PracticeList.some(({ Moodle_QuizId }) => Moodle_QuizId === OTHER_PRACTICE)
      // The trouble meets the very next call, which is the one below. Any call with OTHER_PRACTICE
      // therefore fails, and the others have to go through without it.
      if (isFailing) phone.server.controls.trouble('SyncAllProgress', { fail: true })
      return SyncAllProgress(results)
    })
    await SyncAllMobileProgressToServer()
    expect([unsent(), hasNewWork()]).toEqual([[attempts[1]], false])
  })

  it('goes out once, also when a retest asks for it while it is under way', async () => {
    finishQuiz(PRACTICE)
    finish(ActivityType.feedback, FORM)
    // The second caller gets the upload that is already running. Two independent runs would send
    // the same work twice.
    await Promise.all([SyncAllMobileProgressToServer(), SyncAllMobileProgressToServer()])
    expect([uploads().length, phone.server.controls.calls('SubmitFeedBackData').length]).toEqual([1, 1])
    expect(unsent()).toEqual([])
  })

  it('marks nothing that came while the server was busy', async () => {
    finishQuiz(TEST, 5)
    phone.server.controls.trouble('SyncAllProgress', { slowMs: 200 })
    const uploading = SyncAllMobileProgressToServer()
    // Waits until the server has the request, so the next attempt surely comes after the list was
    // put together and before the answer.
    await expect.poll(uploads).toHaveLength(1)
    const later = finishQuiz(TEST, 9)
    await uploading
    // Accepting the best of a test also marks its weaker attempts. That must stop at those known
    // when the upload began, or the 9 would never reach the server.
    expect(unsent()).toEqual([later])
  })

  it('whose answer is lost changes nothing when it comes again', async () => {
    finishQuiz(PRACTICE)
    finish(ActivityType.feedback, FORM)
    for (const action of ['SyncAllProgress', 'SubmitFeedBackData'] as const) {
      // With cutOff the server does its work but the phone never hears of it, so the phone has to
      // send the same again.
      phone.server.controls.trouble(action, { cutOff: true })
    }
    await expect(SyncAllMobileProgressToServer()).rejects.toThrow()
    expect(unsent()).toHaveLength(2)
    await SyncAllMobileProgressToServer()
    expect(unsent()).toEqual([])
    // The server holds one form and one score, so the repeat was not stored as a second result.
    expect(phone.server.controls.feedback(7, FORM)).toHaveLength(1)
    expect(phone.server.controls.scores(7, PRACTICE)).toHaveLength(1)
  })

  it('carries the results of a course that has left the phone, tests as tests', async () => {
    await learnOffline(50101)
    const practice = finishQuiz(PRACTICE)
    const test = finishQuiz(TEST, 8, { IsPassed: true })
    finish(ActivityType.feedback, FORM)
    // The course leaves before anything is sent. Whether a quiz was a test must still be known
    // then, as the server gets tests and practices in separate lists.
    await RemoveCourse(501)
    await SyncAllMobileProgressToServer()
    expect(uploads()).toEqual([{ user: 7, chapters: [50101], practices: [practice], tests: [[test, true]] }])
    expect(phone.server.controls.feedback(7, FORM)).toHaveLength(1)
    expect(unsent()).toEqual([])
  })

  it.each(['SubmitFeedBackData', 'SyncAllProgress'] as const)(
    'is one trainee’s, also when another one logs in during %s',
    async (action) => {
      const first = [finish(ActivityType.feedback, FORM), finishQuiz(PRACTICE)]
      phone.server.controls.trouble(action, { slowMs: 200, fail: true })
      // The failure is caught at once: this promise is awaited only after the next login, and a
      // rejection without a handler would fail the run.
      const uploading = SyncAllMobileProgressToServer().catch(() => {})
      // The login below must fall into the middle of the request, so the test first waits until
      // the server has received it.
      await expect.poll(() => phone.server.controls.calls(action)).toHaveLength(1)
      await logIn(8)
      const second = finishQuiz(PRACTICE)
      await uploading
      await SyncAllMobileProgressToServer()
      expect(uploads().filter(({ user }) => user === 8)).toMatchObject([{ practices: [second] }])
      // Forms go before quizzes. When the quizzes fail, the form of trainee 7 is already accepted
      // and only the practice is left; when the form fails, both are. Nothing of trainee 7 may go
      // up under trainee 8.
      expect(unsent()).toEqual(action === 'SyncAllProgress' ? first.slice(1) : first)
    },
  )
})

it('a login whose answer is lost does not take the work of the trainee before it', async () => {
  finishQuiz(PRACTICE, 1)
  phone.server.controls.trouble('DoLogin', { cutOff: true })
  await expect(logIn(8)).rejects.toThrow()
  // The server may have switched to trainee 8 while the phone did not hear of it. Until a login
  // succeeds nothing is sent, so the practice later counts for trainee 7 and not for 8.
  await expect(SyncAllMobileProgressToServer()).rejects.toThrow('Please log in')
  await logIn(7)
  await SyncAllMobileProgressToServer()
  expect([7, 8].map((user) => phone.server.controls.scores(user, PRACTICE).length)).toEqual([1, 0])
})

it('an upload is queued once, and only for work that is finished', async () => {
  // Gives the scheduler the real dispatcher, so a queued upload runs to the server by itself.
  scheduler.configure(OfflineDataSync, async () => {})
  finishQuiz(PRACTICE, 0, { IsDone: false })
  expect(UploadProgress()).toBe(false)
  await learnOffline(50101)
  // Both calls say that there is work to send, but only one upload arrives, as the single entry
  // below shows.
  expect([UploadProgress(), UploadProgress()]).toEqual([true, true])
  // The queue works in the background, so the test asks again until the work is gone.
  await expect.poll(hasUnsentWork).toBe(false)
  expect([UploadProgress(), uploads()]).toMatchObject([false, [{ chapters: [50101] }]])
})
