import { TARVO_TestAnswers_createorUpdateALL } from '@/localdb/tests'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { RandomNumberRange } from '@/records/numbers'
import { oneOf, sql } from '@/records/sql'
import { Moodle_Answer_Practice, Moodle_Question_Practice } from '@/records/tables'
import { type QuizKind, quizKinds } from '@/stored/quizKinds'

/** The whole numbers from 0, as many as asked for, each once and in any order. */
function shuffled(count: number): number[] {
  const drawn = new Set<number>()
  while (drawn.size < count) drawn.add(RandomNumberRange(count - 1))
  return [...drawn]
}

function inNewOrder<Row extends { Order: number }>(rows: readonly Row[]): Row[] {
  const places = shuffled(rows.length)
  return rows.map((row, index) => ({ ...row, Order: places[index] ?? 0 }))
}

/** Gives a quiz's questions a new order, and other changes with it. */
export function RandomizeQuestions(
  { questions, isShown, putQuestions }: QuizKind,
  MoodleQuizId: number,
  change: Partial<Moodle_Question_Practice> = {},
) {
  const rows = store.all(questions, sql`where Moodle_QuizId = ${MoodleQuizId} and ${isShown()} order by Category, Id`)
  putQuestions(inNewOrder(rows).map((row) => ({ ...row, ...change })))
}

/** Gives the choices of each question a new order. */
export function RandomizeAnswers({ choices, isShown, putChoices }: QuizKind, questionIds: readonly number[]) {
  const rows = store.all(choices, sql`where Moodle_QuestionId in ${oneOf(questionIds)} and ${isShown()} order by Id`)
  putChoices(questionIds.flatMap((id) => inNewOrder(rows.filter(({ Moodle_QuestionId }) => Moodle_QuestionId === id))))
}

/** Nobody calls it yet. Any practice question of a category. */
export function RandomQuestion(CategoryId: string): Moodle_Question_Practice {
  const questions = store.all(Moodle_Question_Practice, sql`where Category = ${CategoryId} order by Id`)
  return questions[RandomNumberRange(questions.length - 1)] ?? Moodle_Question_Practice.initial
}

/** Nobody calls it yet. Gives a test question that has no choices those of the practice question with the same id. */
export function UpdateAnswers(MoodleQuestionId: number) {
  const { practice, test } = quizKinds
  const isOfQuestion = sql`Moodle_QuestionId = ${MoodleQuestionId}`
  store.atomically(() => {
    if (!store.exists(sql`select 1 from ${test.choices} where ${isOfQuestion} and ${test.isShown()}`)) {
      TARVO_TestAnswers_createorUpdateALL(
        store
          .all(Moodle_Answer_Practice, sql`where ${isOfQuestion} order by Id`)
          .map((choice) => ({ ...choice, Id: 0, Userid: session.userId() })),
      )
    }
    const isShuffled = store.exists(
      sql`select 1 from ${practice.quizzes} where ShuffleAnswers
          and Moodle_QuizId in (select Moodle_QuizId from ${practice.questions} where ${isOfQuestion})`,
    )
    if (isShuffled) RandomizeAnswers(test, [MoodleQuestionId])
  })
}
