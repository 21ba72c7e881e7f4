import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { RemoveCourse } from '@/download/removeCourse'
import { CourseLists_createorUpdate } from '@/localdb/courses'
import {
  TARVO_FeedbackQuestions_createorUpdateALL,
  TARVO_LocalChapter_FeedBack_reateorUpdateALL,
} from '@/localdb/feedback'
import { FeedbackOfCourse, ReadFeedback } from '@/overviews/feedback'
import { serviceClock } from '@/platform/serviceClock'
import { store } from '@/platform/store'
import { changeAttempt, currentAttempt, StartAttempt } from '@/progress/attempts'
import { AnswerFeedbackQuestion, FinishFeedback, StartFeedback } from '@/progress/feedback'
import { SyncAllMobileProgressToServer } from '@/progress/upload'
import { ActivityType, feedbackType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { Moodle_FeedBack_Chapter, UserAnswer, UserAttempt } from '@/records/tables'
import { Sync_TARVO_Chapter_Feedback } from '@/service/activityLists'
import { Sync_TARVO_Answer_Feedback, Sync_TARVO_Question_Feedback } from '@/service/questions'
import { server } from '@/service/server'
import { noteOf } from '@/stored/courseLists'
import { logIn, setOnline, usePhone } from './support/phone'

const COURSE = 501
/** Also the number of a quiz in that course. */
const FORM = 50101
const [CHOICE, LINE, TEXT] = [5010101, 5010102, 5010103] as const

const phone = usePhone()
async function download() {
  await Sync_TARVO_Chapter_Feedback(COURSE)
  await Sync_TARVO_Question_Feedback(FORM)
  await Sync_TARVO_Answer_Feedback(FORM)
}
beforeEach(async () => {
  await logIn(7)
  await download()
})
afterEach(() => vi.restoreAllMocks())

const answers = () => ReadFeedback(FORM, 0)?.items.map(({ CurrentAnswer }) => CurrentAnswer)
const isDone = () => ReadFeedback(FORM, 0)?.IsDone
const sent = (user = 7) => phone.server.controls.feedback(user, FORM)

function fillIn() {
  StartFeedback(FORM)
  for (const item of [CHOICE, LINE, TEXT]) AnswerFeedbackQuestion(item, '2')
}

it('keeps the latest answer as it was typed, and nothing for a blank one', () => {
  StartFeedback(FORM)
  const long = ` ${'x'.repeat(498)} `
  const typed: [string, boolean, string][] = [
    ['  ', false, ''],
    [' Engines', true, ' Engines'],
    ['', false, ' Engines'],
    ['\n', true, '\n'],
    [long, true, long],
  ]
  for (const [text, isKept, stands] of typed) {
    expect([AnswerFeedbackQuestion(TEXT, text), answers()]).toEqual([isKept, ['', '', stands]])
  }
  expect(store.number(sql`select count(*) from ${UserAnswer}`)).toBe(1)
  StartFeedback(FORM)
  expect(answers()).toEqual(['', '', long])
})

it('writes nothing for a form that is not on the phone or was not begun', async () => {
  StartFeedback(999)
  expect(ReadFeedback(999, 0)).toBeNull()
  expect(AnswerFeedbackQuestion(CHOICE, '1')).toBe(false)
  expect(await FinishFeedback(FORM)).toBe('sent')
  expect(store.all(UserAttempt)).toEqual([])
  expect(phone.server.controls.calls('SubmitFeedBackData')).toEqual([])
})

it('stays open when the server does not accept it, and is sent once, however often OK is tapped', async () => {
  fillIn()
  phone.server.controls.trouble('SubmitFeedBackData', { refuse: 'Not now' })
  expect([await FinishFeedback(FORM), isDone(), answers()]).toEqual(['unsent', false, ['2', '2', '2']])

  phone.server.controls.trouble('SubmitFeedBackData', { slowMs: 50 })
  expect(await Promise.all([FinishFeedback(FORM), FinishFeedback(FORM)])).toEqual(['sent', 'sent'])
  expect(await FinishFeedback(FORM)).toBe('sent')
  expect([isDone(), answers(), sent().length]).toEqual([true, ['', '', ''], 1])
})

it('stays open when an answer was changed on its way, so that this one is sent, too', async () => {
  fillIn()
  phone.server.controls.trouble('SubmitFeedBackData', { slowMs: 50 })
  const finished = FinishFeedback(FORM)
  AnswerFeedbackQuestion(TEXT, 'More pictures')
  expect([await finished, isDone()]).toEqual(['unsent', false])
  expect([await FinishFeedback(FORM), isDone()]).toEqual(['sent', true])
  expect(sent().map((form) => form[2]?.Feedbackanswer)).toEqual(['2', 'More pictures'])
})

it('has the time to arrive on a slow line', async () => {
  fillIn()
  const send = fetch
  vi.stubGlobal('fetch', async (...call: Parameters<typeof fetch>) => {
    await new Promise((resolve) => setTimeout(resolve, 90_000))
    return send(...call)
  })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const finished = FinishFeedback(FORM)
  await vi.advanceTimersByTimeAsync(90_000)
  expect(await finished).toBe('sent')
})

it('goes up later when nobody was there any more to hear the server’s answer, unless it was changed', async () => {
  fillIn()
  phone.server.controls.trouble('SubmitFeedBackData', { slowMs: 50, fail: true }, 2)
  for (const isChanged of [true, false]) {
    const finished = FinishFeedback(FORM)
    await logIn(8)
    expect(await finished).toBe('unsent')
    await logIn(7)
    if (isChanged) AnswerFeedbackQuestion(TEXT, 'More pictures')
    await SyncAllMobileProgressToServer()
    expect([isDone(), sent().length]).toEqual(isChanged ? [false, 0] : [true, 1])
  }
})

it('waits offline for the upload, which sends each trainee’s own answers', async () => {
  fillIn()
  setOnline(false)
  expect([await FinishFeedback(FORM), isDone()]).toEqual(['kept', true])
  expect(AnswerFeedbackQuestion(TEXT, 'One more thing')).toBe(false)
  setOnline(true)
  await logIn(8)
  expect([isDone(), ReadFeedback(FORM, 0)?.IsStarted, answers()]).toEqual([false, false, ['', '', '']])
  StartFeedback(FORM)
  AnswerFeedbackQuestion(LINE, 'Mine')
  await SyncAllMobileProgressToServer()
  expect([sent(7), sent(8)]).toEqual([[], []])
  await logIn(7)
  await SyncAllMobileProgressToServer()
  await SyncAllMobileProgressToServer()
  expect(sent().map((form) => form.map(({ Feedbackanswer }) => Feedbackanswer))).toEqual([['2', '2', '2']])
  expect(isDone()).toBe(true)
})

it('arrives once, also when an answer is lost and the course leaves the phone then', async () => {
  fillIn()
  setOnline(false)
  await FinishFeedback(FORM)
  setOnline(true)
  phone.server.controls.trouble('SubmitFeedBackData', { cutOff: true })
  await SyncAllMobileProgressToServer()
  await RemoveCourse(COURSE)
  await SyncAllMobileProgressToServer()
  expect(phone.server.controls.calls('SubmitFeedBackData')).toHaveLength(2)
  expect(sent()).toHaveLength(1)
})

it.each([
  ['while it is on its way', false],
  ['afterwards', true],
])('is done once it is accepted, also when its course leaves the phone %s', async (_, isAccepted) => {
  fillIn()
  phone.server.controls.trouble('SubmitFeedBackData', { slowMs: 50 })
  const finished = FinishFeedback(FORM)
  if (isAccepted) await finished
  await RemoveCourse(COURSE)
  expect(await finished).toBe('sent')
  await download()
  expect([isDone(), sent().length]).toEqual([true, 1])
})

it('has nothing to do with a quiz of the same number', async () => {
  const quiz = { ActivityTypeId: ActivityType.quiz, ActivityId: FORM, Moodle_CourseId: COURSE }
  changeAttempt(StartAttempt(quiz), { IsDone: true })
  expect(isDone()).toBe(false)
  fillIn()
  await FinishFeedback(FORM)
  expect(currentAttempt(quiz)).toMatchObject({ AttemptCount: 1, IsDone: true, IsSynced: false })
})

it('is incomplete until all that the server has for it has come', async () => {
  const isIncomplete = () => ReadFeedback(FORM, 0)?.IsIncomplete
  await RemoveCourse(COURSE)
  await Sync_TARVO_Chapter_Feedback(COURSE)
  expect(isIncomplete()).toBe(true)
  await Sync_TARVO_Question_Feedback(FORM)
  expect(isIncomplete()).toBe(true)
  await Sync_TARVO_Answer_Feedback(FORM)
  expect(isIncomplete()).toBe(false)
})

it('shows the items by order and name, and lets nobody be stuck at one that has no answer', () => {
  const item = (Moodle_FeedbackItemId: number, Order: number, Name: string, Type: number) => ({
    Moodle_FeedBack_Id: 7,
    Moodle_FeedbackItemId,
    Order,
    Name,
    Type,
  })
  TARVO_LocalChapter_FeedBack_reateorUpdateALL([{ Moodle_FeedBack_Id: 7, Moodle_Course_Id: 1 }])
  TARVO_FeedbackQuestions_createorUpdateALL([
    item(75, 9, 'Last', 12),
    item(74, 4, 'B', feedbackType.textarea),
    item(73, 4, 'A', feedbackType.textfield),
    item(72, 1, 'First', feedbackType.multichoice),
    item(71, 0, 'Hidden', feedbackType.textfield),
  ])
  const items = ReadFeedback(0, 73)?.items ?? []
  expect(items.map(({ Moodle_FeedbackItemId, IsOptional }) => [Moodle_FeedbackItemId, IsOptional])).toEqual([
    [72, true],
    [73, false],
    [74, false],
    [75, true],
  ])
})

it('can be ended by whoever is in the middle of it when the course has none any more, and goes afterwards', async () => {
  StartFeedback(FORM)
  AnswerFeedbackQuestion(TEXT, 'Mine')
  CourseLists_createorUpdate({ Userid: 7, Moodle_Course_Id: COURSE })
  vi.spyOn(server, 'Sync_TAVR_Chapter_Feedback').mockResolvedValue({ Moodle_Chapter_Feedback: [] })
  // Only the first empty list is in doubt, when an hour lies before each of the others.
  const time = serviceClock.now()
  for (const hour of [0, 1, 2]) {
    vi.spyOn(serviceClock, 'now').mockReturnValue(time + hour * 3_600_000)
    await Sync_TARVO_Chapter_Feedback(COURSE)
    expect(noteOf(COURSE)?.EmptyOnce === '').toBe(hour > 0)
  }
  await logIn(8)
  await Sync_TARVO_Chapter_Feedback(COURSE)
  expect(FeedbackOfCourse(COURSE)).toBe(0)
  await logIn(7)
  expect([FeedbackOfCourse(COURSE), answers()]).toEqual([FORM, ['', '', 'Mine']])
  fillIn()
  expect([await FinishFeedback(FORM), sent().length]).toEqual(['sent', 1])
  await Sync_TARVO_Chapter_Feedback(COURSE)
  expect(ReadFeedback(FORM, 0)).toBeNull()
})

it('that the service has deleted and never takes keeps nobody from the one in its place', async () => {
  StartFeedback(FORM)
  AnswerFeedbackQuestion(TEXT, 'Mine')
  const form = { ...Moodle_FeedBack_Chapter.initial, Moodle_Course_Id: COURSE, Moodle_FeedBack_Id: 8 }
  vi.spyOn(server, 'Sync_TAVR_Chapter_Feedback').mockResolvedValue({ Moodle_Chapter_Feedback: [form] })
  phone.server.controls.close(ActivityType.feedback, [FORM])
  await Sync_TARVO_Chapter_Feedback(COURSE)
  expect(FeedbackOfCourse(COURSE)).toBe(FORM)
  const finished = FinishFeedback(FORM)
  AnswerFeedbackQuestion(TEXT, 'Mine, and more')
  expect([await finished, FeedbackOfCourse(COURSE)]).toEqual(['unsent', FORM])
  expect([await FinishFeedback(FORM), FeedbackOfCourse(COURSE)]).toEqual(['kept', 8])
})

it('leads from the course to the first form that is not done', async () => {
  TARVO_LocalChapter_FeedBack_reateorUpdateALL([{ Moodle_FeedBack_Id: 8, Moodle_Course_Id: COURSE }])
  expect(FeedbackOfCourse(COURSE)).toBe(FORM)
  fillIn()
  await FinishFeedback(FORM)
  expect(FeedbackOfCourse(COURSE)).toBe(8)
  expect(phone.server.controls.calls('SubmitFeedBackData')[0]?.inputs.feedbackId).toBe(FORM)
  expect(FeedbackOfCourse(999)).toBe(0)
})
