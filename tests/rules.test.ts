/*
 * Checks the rules that decide whether an activity is open to the trainee and whether a course's
 * learning and tests are done. Each case fills the local tables, stores a rule as bytes the way it
 * arrives from the server, and asks for the verdict of the user who is logged in. isOpenBy does
 * this for a whole rule, and isMet wraps a single condition for it. Most cases put a near miss
 * beside the real thing, such as another user's row, an unfinished attempt or a form with the
 * number of a quiz, since a query that forgets one of these would open or close the wrong
 * activity.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import {
  TARVO_LocalAnswer_createorUpdate,
  TARVO_LocalAttempt_createorUpdate,
  TARVO_LocalUserTopscore_createorUpdateAll,
} from '@/localdb/attempts'
import { ChapterAvailability_createorUpdate_All } from '@/localdb/availability'
import { TARVO_LocalChapter_FeedBack_reateorUpdateALL } from '@/localdb/feedback'
import { TARVO_LocalChapter_createorUpdateALL } from '@/localdb/learning'
import { TARVO_LocalUser_createorUpdate, TARVO_LocalUser_InfoField_All } from '@/localdb/people'
import {
  TARVO_LocalChapter_Practice_createorUpdateALL,
  TARVO_PracticeAnswers_createorUpdateALL,
  TARVO_PracticeQuestions_createorUpdateALL,
} from '@/localdb/practice'
import {
  TARVO_LocalChapter_Test_createorUpdateALL,
  TARVO_TestAnswers_createorUpdateALL,
  TARVO_TestQuestions_createorUpdateALL,
} from '@/localdb/tests'
import { log } from '@/platform/log'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import type { UserAttempt } from '@/records/tables'
import { CheckIfActivityIsRestricted } from '@/rules/availability'
import { CheckIfLearnDone, CheckIfLearnIsEnabled, CheckIfTestDone } from '@/rules/courseCompletion'
import { openDatabase } from './support/database'

const { quiz, scorm, feedback } = ActivityType

const logIn = (id: number) => session.become({ id, roles: [] })

beforeEach(() => {
  openDatabase()
  logIn(7)
})
// The date cases fake the clock and others spy on the log, so both are put back here for the next
// case.
afterEach(() => {
  store.close()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

function isOpenBy(rule: string | object): boolean {
  // Text is taken as it is, which lets a case store broken JSON. latin1 makes one byte of each
  // character, so '\xff' becomes a byte that is not valid UTF-8.
  const text = typeof rule === 'string' ? rule : JSON.stringify(rule)
  // The Id is always 1, so each call replaces the rule before it and a case can ask many times in
  // a row.
  ChapterAvailability_createorUpdate_All([
    {
      Id: 1,
      IsActive: true,
      MoodleCourseId: 501,
      ActivityTypeId: quiz,
      ChapterId: '9',
      Availability: Buffer.from(text, 'latin1'),
    },
  ])
  return !CheckIfActivityIsRestricted(501, 9, quiz)
}
/**
 * An '&' with one condition is open exactly when that condition is met. An undefined limit
 * disappears in JSON.stringify, as if it had not been given.
 */
const isMet = (condition: object) => isOpenBy({ op: '&', c: [condition], show: true })

/**
 * Userid is 7 unless given, whoever is logged in.
 */
const learn = (scormId: number, Userid = 7) =>
  TARVO_LocalAnswer_createorUpdate({ Userid, ActivityTypeId: scorm, ActivityItemId: scormId, IsCorrectAnswer: true })
/**
 * Attempts are finished by default, because an unfinished one does not count for the rules.
 */
const attempt = (ActivityId: number, change: Partial<UserAttempt> = {}) =>
  TARVO_LocalAttempt_createorUpdate({ Userid: 7, ActivityTypeId: quiz, ActivityId, IsDone: true, ...change })
const numbered = <Row>(count: number, row: (number: number) => Row) =>
  Array.from({ length: count }, (_, index) => row(index + 1))

describe('the nodes of a rule', () => {
  // Nobody has filled in this field, so it is empty: the first condition is met and the second is
  // not.
  const yes = { type: 'profile', sf: 'aim', op: 'isempty' }
  const no = { type: 'profile', sf: 'aim', op: 'isequalto', v: 'x' }
  // A condition of this type is not understood, and neither is the next, whose cm is not a number.
  // Such a condition is neither met nor unmet.
  const group = { type: 'group', id: 4 }
  const unreadable = { type: 'completion', cm: 'first' }
  const node = (op: string, ...c: unknown[]) => ({ op, c })

  // A part that is not understood does no harm where another part decides: '|' opens with one met
  // part, '!&' with one unmet. Nested rules work from the inside out: in '&' of '!&' of '!|'(yes,
  // no) and yes, the '!|' gives false, the '!&' true, and the rule is open. No parts at all, or no
  // rule, leave the activity open.
  it.each([
    [node('&', yes, yes), true],
    [node('&', yes, no), false],
    [node('|', no, yes), true],
    [node('|', no, no), false],
    [node('!&', yes, no), true],
    [node('!&', yes, yes), false],
    [node('!|', no, no), true],
    [node('!|', no, yes), false],
    [node('!&', node('|', no, yes), yes), false],
    [node('!|', node('!&', yes, yes), no), true],
    [node('!|', node('!|', no, node('&', yes, no)), no), false],
    [node('&', node('!&', node('!|', yes, no), yes), yes), true],
    [node('&'), true],
    [node('!|'), true],
    [{}, true],
    ['', true],
    [node('|', group, yes), true],
    [node('|', unreadable, yes), true],
    [node('|', null, { op: '&', c: {} }, node('&', yes)), true],
    [node('|', node('&', yes, unreadable), no), false],
    [node('!&', unreadable, no), true],
  ])('%j: open %s', (rule, isOpen) => {
    expect(isOpenBy(rule)).toBe(isOpen)
  })

  // Here the part that is not understood would decide, and then the activity stays closed, also
  // under a negation: '!&' of an unknown part is not true. 'constructor' is a name that every
  // plain object inherits, so a careless lookup of condition types would find it. The last rule
  // would be met if its bad byte were replaced instead of refused.
  it.each([
    node('&', yes, group),
    node('!&', group),
    node('!|', group, no),
    node('^', yes),
    node('!&', node('', no)),
    node('&', { type: 'constructor' }),
    node('!&', { type: 'profile', sf: 'aim', op: 'matches', v: 'x' }),
    node('&', yes, unreadable),
    node('|', unreadable, no),
    node('!|', unreadable),
    { op: '&', c: {} },
    '{"op":"&","c":[',
    '[]',
    'null',
    '{"op":"&","c":[{"type":"profile","sf":"aim","op":"doesnotcontain","v":"\xff"}]}',
  ])('%j is not understood: closed, with a line in the log', (rule) => {
    const lines = [vi.spyOn(log, 'error'), vi.spyOn(log, 'trace')]
    expect(isOpenBy(rule)).toBe(false)
    // Both levels are counted together: one line in all, whichever of the two it goes to.
    expect(lines.flatMap((line) => line.mock.calls)).toHaveLength(1)
  })

  it('hold for the activity of their kind alone', () => {
    expect(isOpenBy(node('&', no))).toBe(false)
    // Where no rule is stored for the course, the number and the kind together, the activity is
    // open.
    expect(CheckIfActivityIsRestricted(501, 9, scorm)).toBe(false)
    expect(CheckIfActivityIsRestricted(502, 9, quiz)).toBe(false)
  })
})

it.each(['America/Los_Angeles', 'UTC', 'Asia/Manila'])('a date is the same moment in %s', (zone) => {
  vi.stubEnv('TZ', zone)
  // Six in the morning UTC is still the evening of 29 February in Los Angeles and already the
  // afternoon of 1 March in Manila, so a comparison by local date would differ.
  const t = Date.UTC(2040, 2, 1, 6) / 1000
  const states = [-1, 0].map((seconds) => {
    vi.useFakeTimers({ toFake: ['Date'], now: (t + seconds) * 1000 })
    return ['<', '>='].map((d) => isMet({ type: 'date', d, t }))
  })
  // The moment itself belongs to '>=': one second earlier only '<' holds, and at t only '>='.
  expect(states).toEqual([
    [true, false],
    [false, true],
  ])
  vi.unstubAllEnvs()
})

describe('the trainee’s profile', () => {
  beforeEach(() => {
    TARVO_LocalUser_createorUpdate({ UserId: 7, Department: 'Cabin (long haul)', Addresss: 'Quay 4\r\nManila' })
    // The other user's row comes first, so a lookup that forgot the user would find OSL.
    TARVO_LocalUser_InfoField_All([
      { UserId: 8, FieldName: 'base', Value: 'OSL' },
      { UserId: 7, FieldName: 'base', Value: 'MNL' },
    ])
  })

  // The comparison is literal and minds case: 'C.bin' is no pattern, and 'Long' is not 'long'. In
  // a text of several lines each line has its own start and end, so the address both starts with
  // Manila and ends with Quay 4. A field that does not exist counts as empty.
  it.each([
    ['department', 'contains', 'long', true],
    ['department', 'contains', 'Long', false],
    ['department', 'doesnotcontain', 'short', true],
    ['department', 'startswith', 'Cabin (', true],
    ['department', 'startswith', 'C.bin', false],
    ['department', 'endswith', 'long', false],
    ['department', 'isequalto', 'cabin (long haul)', false],
    ['address', 'startswith', 'Manila', true],
    ['address', 'endswith', 'Quay 4', true],
    ['address', 'endswith', ' ', false],
    ['skype', 'isempty', '', true],
    ['no such field', 'isempty', '', true],
    ['department', 'sounds like', 'Cabin', false],
  ])('%s %s "%s": %s', (sf, op, v, expected) => {
    expect(isMet({ type: 'profile', sf, op, v })).toBe(expected)
  })

  it('has the service’s own fields, and is each trainee’s own', () => {
    // The rule names both cf and sf, and cf has to win: by sf, MNL would be compared with the
    // department.
    const isBase = (v: string) => isMet({ type: 'profile', cf: 'base', sf: 'department', op: 'isequalto', v })
    expect([isBase('MNL'), isBase('OSL')]).toEqual([true, false])
    logIn(8)
    expect([isBase('MNL'), isBase('OSL')]).toEqual([false, true])
    expect(isMet({ type: 'profile', sf: 'department', op: 'isempty' })).toBe(true)
  })
})

it('an activity is in the states that the trainee has brought it to', () => {
  // The module number is stored as text, while a rule gives it as a number in cm.
  const module = (id: number) => ({ MoodleCMID: String(id) })
  TARVO_LocalChapter_createorUpdateALL([1, 2].map((id) => ({ ...module(100 + id), Moodle_ScormId: id })))
  TARVO_LocalChapter_Practice_createorUpdateALL([{ ...module(111), Moodle_QuizId: 1, PassingScore: 5 }])
  TARVO_PracticeQuestions_createorUpdateALL(numbered(4, () => ({ Moodle_QuizId: 1 })))
  TARVO_PracticeAnswers_createorUpdateALL([{}])
  TARVO_TestAnswers_createorUpdateALL([{ Userid: 7 }, { Userid: 8 }])
  for (const Userid of [7, 8]) {
    // Quizzes 21 to 25 become modules 121 to 125, and both users get copies. Only 24 asks for no
    // score, and 23 and 24 get no questions.
    TARVO_LocalChapter_Test_createorUpdateALL(
      [7, 7, 7, 0, 7].map((PassingScore, index) => ({
        ...module(121 + index),
        Moodle_QuizId: 21 + index,
        PassingScore,
        Userid,
      })),
    )
    for (const Moodle_QuizId of [21, 22, 25]) {
      TARVO_TestQuestions_createorUpdateALL(numbered(13, () => ({ Moodle_QuizId, Userid })))
    }
  }
  TARVO_LocalChapter_FeedBack_reateorUpdateALL([21, 25].map((id) => ({ ...module(110 + id), Moodle_FeedBack_Id: id })))

  learn(1)
  attempt(1, { Score: 2, IsPassed: true })
  attempt(21, { Score: 10, IsPassed: true })
  // A worse result after a pass does not take the pass away.
  attempt(21, { Score: 3 })
  attempt(22, { Score: 9 })
  // 13 would be enough to pass, but the attempt is not finished, so the 9 stands alone and 122 is
  // not passed.
  attempt(22, { Score: 13, IsDone: false })
  attempt(23, { Score: 5 })
  attempt(24, { IsPassed: true })
  // A form with the number of quiz 25: module 135 changes its state, while 125 must stay
  // untouched.
  attempt(25, { ActivityTypeId: feedback })

  // Lists every state for which the condition is met. One activity can be in several at once, and
  // a module that is not known, like 999, is in none, not even 0.
  const states = (cm: number) => [0, 1, 2, 3, 4].filter((e) => isMet({ type: 'completion', cm, e }))
  const all = () =>
    Object.fromEntries([101, 102, 111, 121, 122, 123, 124, 125, 131, 135, 999].map((cm) => [cm, states(cm)]))
  expect(all()).toEqual({
    101: [1, 2, 3],
    102: [0],
    111: [1, 2],
    121: [1, 2],
    122: [1, 3],
    // Has no questions, so nobody passes it; the next one asks for nothing.
    123: [1, 3],
    124: [1, 2],
    125: [0],
    131: [0],
    135: [1],
    999: [],
  })
  logIn(8)
  // None of user 7's results may count for user 8: ten known modules in state 0, and 999 again in
  // none.
  expect(Object.values(all())).toEqual([...Array(10).fill([0]), []])
  // What was reached elsewhere, or before the course was removed. The server may list quizzes that were never taken.
  TARVO_LocalUserTopscore_createorUpdateAll([
    { UserId: 8, Moodle_QuizId: 21, Top1Score: 10 },
    { UserId: 8, Moodle_QuizId: 22, AttemptsInWeb: 1 },
    { UserId: 8, Moodle_QuizId: 24 },
  ])
  expect([121, 122, 124].map(states)).toEqual([[1, 2], [1, 3], [0]])
  // So was a test of which only others have copies here.
  logIn(9)
  expect(states(121)).toEqual([0])
  TARVO_LocalUserTopscore_createorUpdateAll([{ UserId: 9, Moodle_QuizId: 21, Top1Score: 10 }])
  // The same score of 10 was a pass for user 8. User 9 has no copy of the test to measure it by,
  // so it counts as done but not as passed.
  expect(states(121)).toEqual([1, 3])
})

it('a grade is the best finished result, in whole questions', () => {
  TARVO_LocalChapter_Test_createorUpdateALL(
    [21, 22].map((id) => ({ Userid: 7, Moodle_QuizId: id, MoodleGradeItemID: 1000 + id })),
  )
  TARVO_LocalChapter_Practice_createorUpdateALL([{ Moodle_QuizId: 1, MoodleGradeItemID: 1001 }])
  TARVO_PracticeQuestions_createorUpdateALL(numbered(10, () => ({ Moodle_QuizId: 1 })))
  TARVO_PracticeAnswers_createorUpdateALL([{}])
  // Two more questions have no choices, and other trainees have their own copies.
  TARVO_TestQuestions_createorUpdateALL([
    ...numbered(102, (id) => ({ Userid: 7, Moodle_QuizId: 21, Moodle_QuestionId: id })),
    ...numbered(50, (id) => ({ Userid: 8, Moodle_QuizId: 21, Moodle_QuestionId: id })),
  ])
  // Two choices each for the questions 1 to 100: ids 1 and 2 give question 1, and 199 and 200 give
  // question 100. With 100 questions that count, a score of 7 is a grade of 7.
  TARVO_TestAnswers_createorUpdateALL(numbered(200, (id) => ({ Userid: 7, Moodle_QuestionId: Math.ceil(id / 2) })))
  const isWithin = (id: number, min?: number, max?: number) => isMet({ type: 'grade', id, min, max })

  // A test without a result has no grade, which is not the same as 0: even 0 to 50 fails, and only
  // a condition without limits is met.
  expect([isWithin(1021), isWithin(1021, 1), isWithin(1021, 0, 50)]).toEqual([true, false, false])
  attempt(21, { Score: 7 })
  attempt(21, { Score: 4 })
  attempt(21, { Score: 90, IsDone: false })
  attempt(21, { Score: 95, Userid: 8 })
  // The best finished result of this user is 7; the 90 is unfinished and the 95 is another user's.
  // Both limits belong to the range.
  expect([isWithin(1021, 7), isWithin(1021, 0, 7), isWithin(1021, 7, 7)]).toEqual([true, true, true])
  expect([isWithin(1021, 7.01), isWithin(1021, 0, 6.99)]).toEqual([false, false])

  // A practice quiz that was never taken does count as 0, unlike the test above.
  expect([isWithin(1001, 10), isWithin(1001, 0, 10)]).toEqual([false, true])
  attempt(1, { Score: 8 })
  // 8 of 10 questions make 80.
  expect([isWithin(1001, 80), isWithin(1001, 0, 79)]).toEqual([true, false])

  attempt(22, { Score: 3 })
  // Quiz 22 has no questions, so its score of 3 cannot become a grade and no range with a limit
  // holds.
  expect([isWithin(1022, 1), isWithin(1022, 0, 99), isWithin(1022)]).toEqual([false, false, true])
})

it('a grade stays when the quiz gets other questions; only a result from elsewhere is measured by them', () => {
  TARVO_LocalChapter_Test_createorUpdateALL([{ Userid: 7, Moodle_QuizId: 21, MoodleGradeItemID: 1021 }])
  TARVO_TestQuestions_createorUpdateALL(numbered(6, () => ({ Userid: 7, Moodle_QuizId: 21 })))
  TARVO_TestAnswers_createorUpdateALL([{ Userid: 7 }])
  // With both limits equal, just this one grade passes.
  const isGrade = (grade: number) => isMet({ type: 'grade', id: 1021, min: grade, max: grade })
  const reach = (Top1Score: number) =>
    TARVO_LocalUserTopscore_createorUpdateAll([{ Id: 1, UserId: 7, Moodle_QuizId: 21, Top1Score }])

  // A result from elsewhere is divided by the questions on the phone: 3 of 6 make 50.
  reach(3)
  expect(isGrade(50)).toBe(true)
  // An attempt brings its own count of questions, so 3 of 4 make 75, although the quiz has six by
  // now.
  attempt(21, { Score: 3, Questions: 4 })
  expect(isGrade(75)).toBe(true)
  // More right answers can be a smaller share.
  attempt(21, { Score: 4, Questions: 8 })
  expect(isGrade(75)).toBe(true)
  reach(6)
  expect(isGrade(100)).toBe(true)
})

it('learning is done when nothing is required, or when the trainee has learned all of it', () => {
  // A course without chapters differs between the two questions: nothing is required, so the first
  // is true, but nothing was learned, so the second is false.
  expect([CheckIfLearnIsEnabled(501), CheckIfLearnDone(501)]).toEqual([true, false])
  const chapter = { Moodle_Course_Id: 501, Moodle_ScormId: 1 }
  TARVO_LocalChapter_createorUpdateALL([chapter, { ...chapter, Moodle_ScormId: 2 }])
  expect(CheckIfLearnIsEnabled(501)).toBe(true)
  // Once a single chapter is required, all of them have to be learned: chapter 1 is marked and
  // learned, and yet the answer stays false until chapter 2 is learned too.
  TARVO_LocalChapter_createorUpdateALL([{ ...chapter, ISrequiredForCompletion: true }])
  learn(1)
  learn(2, 8)
  // A right answer in a quiz with the same number does not make chapter 2 learned, and neither
  // does the other user's learning above.
  TARVO_LocalAnswer_createorUpdate({ Userid: 7, ActivityTypeId: quiz, ActivityItemId: 2, IsCorrectAnswer: true })
  expect(CheckIfLearnIsEnabled(501)).toBe(false)
  learn(2)
  expect(CheckIfLearnIsEnabled(501)).toBe(true)
})

it('a course’s tests are done when the trainee has passed each, at any attempt', () => {
  // A course without tests does not count as done.
  expect(CheckIfTestDone(501)).toBe(false)
  const test = { Moodle_Course_Id: 501, Userid: 7 }
  TARVO_LocalChapter_Test_createorUpdateALL([
    { ...test, Moodle_QuizId: 21 },
    { ...test, Moodle_QuizId: 22 },
    { ...test, Moodle_QuizId: 23, Userid: 8 },
  ])
  attempt(21, { IsPassed: true })
  // Three near misses for quiz 22: another user's pass, a passed form with the same number, and an
  // attempt that was not passed. Quiz 23 belongs to user 8 only and is not asked of user 7.
  attempt(22, { IsPassed: true, Userid: 8 })
  attempt(22, { IsPassed: true, ActivityTypeId: feedback })
  attempt(22)
  expect(CheckIfTestDone(501)).toBe(false)
  attempt(22, { IsPassed: true })
  expect(CheckIfTestDone(501)).toBe(true)
})
