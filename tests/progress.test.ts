import { beforeEach, describe, expect, it } from 'vitest'
import { TARVO_LocalUserCourse_createorUpdateALL } from '@/localdb/courses'
import { TARVO_TestQuestions_createorUpdateALL } from '@/localdb/tests'
import { listen } from '@/platform/events'
import { store } from '@/platform/store'
import { SetAttemptAnswer } from '@/progress/answers'
import { changeAttempt, currentAttempt, StartAttempt } from '@/progress/attempts'
import { ReadChapter } from '@/progress/chapters'
import {
  UserCourseFinishOverview,
  UserCourseFinishProcedure,
  UserCourseFinishTest,
  UserCourseFinishTestQuiz,
} from '@/progress/courseFinish'
import { RetestFeedBack, SubmitFeedback } from '@/progress/feedback'
import { UpdatelearnStatus, UpdatelearnStatus2, UpdatelearnStatus3 } from '@/progress/learnStatus'
import { hasUnsentWork } from '@/progress/upload'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import {
  Moodle_Chapter,
  Moodle_FeedBack_Question,
  TARVO_LocalCourseStatus,
  UserAnswer,
  UserAttempt,
} from '@/records/tables'
import { isLearned } from '@/rules/completion'
import { Sync_TARVO_Chapter_Feedback, Sync_TARVO_LocalChapter } from '@/service/activityLists'
import { Sync_TARVO_Question_Feedback } from '@/service/questions'
import { server } from '@/service/server'
import { logIn, setOnline, usePhone } from './support/phone'

const phone = usePhone()
beforeEach(() => logIn(7))

const calls = (action: Parameters<typeof phone.server.controls.calls>[0]) => phone.server.controls.calls(action)
/** How many answers and attempts there are on the phone, whoever's they are. */
const rows = () => [UserAnswer, UserAttempt].map((table) => store.number(sql`select count(*) from ${table}`))

describe('a finished chapter', () => {
  const SCORM = 50102
  const stored = () => store.first(Moodle_Chapter, sql`where Moodle_ScormId = ${SCORM}`) ?? Moodle_Chapter.initial
  const finish = () => ReadChapter(501, SCORM)

  beforeEach(() => Sync_TARVO_LocalChapter(501))

  it.each([
    ['is reported at once', true, {}, false, 1],
    ['waits for the upload while the phone is offline', false, {}, true, 0],
    ['waits for the upload when the server breaks down', true, { fail: true }, true, 1],
    ['waits for the upload when the answer does not arrive', true, { cutOff: true }, true, 1],
  ])('%s', async (_, onLine, trouble, isUnsent, reports) => {
    setOnline(onLine)
    phone.server.controls.trouble('SyncProgress', trouble)
    await finish()
    expect(calls('SyncProgress')).toHaveLength(reports)
    expect([isLearned(SCORM), hasUnsentWork()]).toEqual([true, isUnsent])
    expect(stored()).toMatchObject({ IsRead: true, IsViewed: true, Name: '2. What you wear and why' })
    expect(store.first(UserAttempt)).toMatchObject({ ActivityId: 0, AttemptCount: 0, IsCurrentattempt: false })
  })

  it('waits for the upload when the connection is lost before the server has answered', async () => {
    phone.server.controls.trouble('SyncProgress', { slowMs: 5000 })
    const finished = finish()
    await expect.poll(() => calls('SyncProgress').length).toBe(1)
    // The app may be closed now.
    expect([isLearned(SCORM), hasUnsentWork()]).toEqual([true, true])
    setOnline(false)
    await finished
    expect([isLearned(SCORM), hasUnsentWork()]).toEqual([true, true])
  })

  it('leaves nothing behind that the server refuses, and what was finished before stays', async () => {
    const texts: string[] = []
    const stop = listen((name, detail) => name === 'message' && 'text' in detail && texts.push(detail.text))
    phone.server.controls.close(ActivityType.scorm, [SCORM])
    const before = stored()
    await finish()
    expect([rows(), stored()]).toEqual([[0, 0], before])
    setOnline(false)
    await finish()
    setOnline(true)
    await finish()
    stop()
    expect([isLearned(SCORM), hasUnsentWork()]).toEqual([true, true])
    expect(texts).toEqual(['unable to sync progress', 'unable to sync progress'])
  })

  it('is one "done" for each trainee, whoever reports it and however often', async () => {
    setOnline(false)
    await finish()
    await finish()
    setOnline(true)
    expect(hasUnsentWork()).toBe(true)
    for (const Moodle_Activity_Id of [SCORM, 50103]) {
      await server.SyncProgress({ Moodle_Course_Id: 501, Moodle_Activity_Id, Status: 1, IsQuiz: false })
    }
    await UpdatelearnStatus(501)
    await UpdatelearnStatus(501)
    expect([50101, SCORM, 50103].map(isLearned)).toEqual([false, true, true])
    expect([rows(), hasUnsentWork()]).toEqual([[2, 2], false])
    await logIn(8)
    expect(isLearned(SCORM)).toBe(false)
    await finish()
    expect([rows(), isLearned(SCORM)]).toEqual([[3, 3], true])
  })

  it('can be marked as not read, and by what the server says', async () => {
    const read = () => store.numbers(sql`select Moodle_ScormId from ${Moodle_Chapter} where IsRead`)
    await ReadChapter(501, SCORM, false)
    expect(stored()).toMatchObject({ IsRead: false, IsViewed: true, IsModified: true })
    expect(isLearned(SCORM)).toBe(true)
    await UpdatelearnStatus2(501)
    expect(read()).toEqual([SCORM])
    await logIn(8)
    await UpdatelearnStatus2(501)
    expect(read()).toEqual([])
  })

  it('takes the place of what was noted as left to learn', async () => {
    await UpdatelearnStatus3(501)
    const left = rows()
    expect([left[0] === left[1], left[0] === 0, isLearned(SCORM), hasUnsentWork()]).toEqual([true, false, false, false])
    setOnline(false)
    await finish()
    expect([rows(), isLearned(SCORM), hasUnsentWork()]).toEqual([left, true, true])
    setOnline(true)
    // The server does not know of it yet.
    await UpdatelearnStatus3(501)
    expect([rows(), isLearned(SCORM), hasUnsentWork()]).toEqual([left, true, true])
    await finish()
    await UpdatelearnStatus3(501)
    expect([rows(), isLearned(SCORM), hasUnsentWork()]).toEqual([left, true, false])
  })

  it('is nothing without a chapter', async () => {
    await ReadChapter(501, 99)
    expect([rows(), calls('SyncProgress')]).toEqual([[0, 0], []])
  })
})

describe('a feedback form', () => {
  const FORM = { ActivityTypeId: ActivityType.feedback, ActivityId: 50101, Moodle_CourseId: 501 }
  const current = () => currentAttempt(FORM) ?? UserAttempt.initial
  const items = () =>
    store.all(Moodle_FeedBack_Question, sql`where Moodle_FeedBack_Id = ${FORM.ActivityId} order by Id`)

  function answer(UserAttemptId: number, Answer: string) {
    const [item] = items()
    SetAttemptAnswer({ ...FORM, ActivityItemId: item?.Moodle_FeedbackItemId ?? 0, UserAttemptId, Answer })
  }

  beforeEach(async () => {
    await Sync_TARVO_Chapter_Feedback(501)
    await Sync_TARVO_Question_Feedback(FORM.ActivityId)
  })

  it('goes up with the answers of one attempt, and is ready for another one then', async () => {
    answer(StartAttempt(FORM), 'an earlier one')
    const attempt = StartAttempt(FORM)
    answer(attempt, '2')
    expect(await SubmitFeedback(FORM.ActivityId, attempt)).toBe(true)
    const [item] = items()
    expect(phone.server.controls.feedback(7, FORM.ActivityId)).toEqual([
      [{ MoodleFeedbackItemId: String(item?.Moodle_FeedbackItemId), Feedbackanswer: '2', Type: item?.Type }],
    ])
    expect(store.first(UserAttempt, sql`where Id = ${attempt}`)).toMatchObject({ IsDone: true, IsSynced: true })
    expect(current()).toMatchObject({ AttemptCount: 3, IsDone: false })
    // A closing page may ask for the same.
    RetestFeedBack(FORM.ActivityId)
    expect(current()).toMatchObject({ AttemptCount: 3, IsDone: false })
  })

  it.each([
    ['refuses', () => phone.server.controls.close(ActivityType.feedback, [FORM.ActivityId])],
    ['breaks down', () => phone.server.controls.trouble('SubmitFeedBackData', { fail: true })],
  ])('stays as it is when the server %s', async (_, prepare) => {
    const attempt = StartAttempt(FORM)
    answer(attempt, '2')
    const before = store.all(UserAttempt)
    prepare()
    expect(await SubmitFeedback(FORM.ActivityId, attempt)).toBe(false)
    expect(store.all(UserAttempt)).toEqual(before)
  })

  it('keeps what the trainee began to answer while the last answers were on their way', async () => {
    const sent = StartAttempt(FORM)
    answer(sent, '2')
    changeAttempt(sent, { IsDone: true })
    const sending = SubmitFeedback(FORM.ActivityId, sent)
    const begun = StartAttempt(FORM)
    answer(begun, '1')
    await sending
    expect(current().Id).toBe(begun)
  })
})

describe('a course', () => {
  it('has three marks for what is finished', () => {
    TARVO_LocalUserCourse_createorUpdateALL([{ Id: 31, TARVO_CourseId: 9 }])
    const marks = () =>
      store
        .all(TARVO_LocalCourseStatus)
        .map((row) => [row.Id, row.TARVO_CourseId, row.IsDoneOverview, row.IsDoneProcedure, row.FeedBackEnabled])
    UserCourseFinishOverview(32, true)
    expect(marks()).toEqual([])
    UserCourseFinishOverview(31, true)
    UserCourseFinishTest(31, true)
    expect(marks()).toEqual([[31, 9, true, false, true]])
    UserCourseFinishOverview(31, false)
    UserCourseFinishProcedure(31, true)
    expect(marks()).toEqual([[31, 9, false, true, true]])
  })

  it('has tests whose grade is the number of the trainee’s right answers', async () => {
    const question = { Moodle_QuizId: 50151, IsAnsweredCorrectly: true }
    TARVO_TestQuestions_createorUpdateALL([
      { ...question, Userid: 7 },
      { ...question, Userid: 7 },
      { ...question, Userid: 7, IsAnsweredCorrectly: false },
      { ...question, Userid: 7, Moodle_QuizId: 50152 },
      { ...question, Userid: 8 },
    ])
    await UserCourseFinishTestQuiz(50151)
    expect(calls('SubmitTestQuiz').map(({ inputs }) => inputs)).toEqual([{ Moodle_QuizId: 50151, Grade: 2 }])
  })
})
