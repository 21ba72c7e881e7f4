import { beforeEach, expect, it } from 'vitest'
import { TARVO_LocalUserTopscore_createorUpdate } from '@/localdb/attempts'
import { CourseLists_createorUpdate } from '@/localdb/courses'
import {
  TARVO_LocalChapter_Test_createorUpdateALL,
  TARVO_TestAnswers_createorUpdateALL,
  TARVO_TestQuestions_createorUpdateALL,
} from '@/localdb/tests'
import { ReadCourse } from '@/overviews/course'
import { session } from '@/platform/session'
import { usePhone } from './support/phone'

usePhone()
beforeEach(() => session.become({ id: 7, roles: [] }))

/** A test of the course that asks the questions and wants this many tenths of them right. */
function addTest(Moodle_QuizId: number, questions: number, PassingScore: number, best?: number, Userid = 7) {
  TARVO_LocalChapter_Test_createorUpdateALL([{ Userid, Moodle_Course_Id: 501, Moodle_QuizId, PassingScore }])
  TARVO_TestQuestions_createorUpdateALL(Array.from({ length: questions }, () => ({ Userid, Moodle_QuizId })))
  TARVO_TestAnswers_createorUpdateALL([{ Userid }])
  const row = { UserId: Userid, Moodle_QuizId, Top1Score: best, AttemptsInWeb: 1 }
  if (best !== undefined) TARVO_LocalUserTopscore_createorUpdate(row)
}

it.each([
  ['below the mark', 12, 7, 8, true],
  ['at the mark', 12, 7, 9, false],
  ['at a whole mark', 10, 5, 5, false],
  ['never taken', 10, 6, undefined, true],
  ['nothing to reach', 10, 0, 0, false],
  ['nothing to reach, but never taken', 10, 0, undefined, true],
  ['no questions yet', 0, 6, undefined, true],
  ['of more than 250 questions', 300, 10, 250, true],
])('says whether a test is still to be passed: %s', async (_, questions, mark, best, isFailed) => {
  addTest(51, questions, mark, best)
  expect(await ReadCourse(501)).toMatchObject({ IsTestFailed: isFailed })
})

it('looks at all tests of the trainee, and at no others', async () => {
  addTest(51, 10, 5, 9)
  addTest(52, 10, 5, 0, 8)
  expect(await ReadCourse(501)).toMatchObject({ IsTestFailed: false })
  addTest(53, 10, 5, 4)
  expect(await ReadCourse(501)).toMatchObject({ IsTestFailed: true })
})

it('says that a course has none of a kind only when the trainee’s own lists have come', () => {
  const isListed = () => ReadCourse(501).entries.map((entry) => entry.IsListed)
  CourseLists_createorUpdate({ Userid: 8, Moodle_Course_Id: 501, IsComplete: true })
  expect(isListed()).toEqual([false, false, false, false])
  CourseLists_createorUpdate({ Userid: 7, Moodle_Course_Id: 501, IsComplete: true })
  expect(isListed()).toEqual([true, true, true, true])
})
