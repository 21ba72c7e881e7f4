import { afterEach, beforeEach, expect, it } from 'vitest'
import { TARVO_LocalChapter_Test_createorUpdate, TARVO_TestQuestions_createorUpdate } from '@/localdb/tests'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { Moodle_Question_Test, Moodle_QuizChapter_Test } from '@/records/tables'
import { DeleteTestsOfNobody } from '@/service/debug'
import { openDatabase } from './support/database'

beforeEach(() => void openDatabase())
afterEach(store.close)

const tests = () => store.all(Moodle_QuizChapter_Test, sql`order by Id`).map(({ Name }) => Name)

it('only tests of nobody are deleted, among the first by the text of their number of questions', () => {
  for (const [Name, NoofSlots, Userid] of [
    ['nobody’s, 9 questions', '9', 0],
    ['Jomar’s, 2 questions', '2', 8],
    ['nobody’s, 10 questions', '10', 0],
  ] as const) {
    TARVO_LocalChapter_Test_createorUpdate({ Name, NoofSlots, Userid, Moodle_QuizId: 50151 })
  }
  TARVO_TestQuestions_createorUpdate({ Moodle_QuizId: 50151 })
  DeleteTestsOfNobody(2)
  expect(tests()).toEqual(['nobody’s, 9 questions', 'Jomar’s, 2 questions'])
  DeleteTestsOfNobody(2)
  expect(tests()).toEqual(['Jomar’s, 2 questions'])
  expect(store.all(Moodle_Question_Test)).toHaveLength(1)
})
