import { expect, it } from 'vitest'
import { RemoveCourse } from '@/download/removeCourse'
import { TARVO_LocalUserTopscore_createorUpdate } from '@/localdb/attempts'
import { ReadQuestion } from '@/overviews/question'
import { ReadQuiz } from '@/overviews/quiz'
import { ReadQuizResult, ReadTopScores } from '@/overviews/quizResult'
import { store } from '@/platform/store'
import { OpenQuiz, StartAnswering } from '@/progress/quizStart'
import { QuizGone } from '@/progress/quizzes'
import { RetestAllChapter } from '@/progress/retest'
import { UpdateAnswers } from '@/progress/shuffle'
import { UpdateTopScore } from '@/progress/topScores'
import { sql } from '@/records/sql'
import { Moodle_Answer_Test, TARVO_TopScores, UserAnswer } from '@/records/tables'
import { Sync_TARVO_Question_Practice } from '@/service/questions'
import { logIn, setOnline } from './support/phone'
import {
  answer,
  answerAll,
  begin,
  current,
  download,
  end,
  questionIds,
  stored,
  trials,
  useQuizzes,
} from './support/quizzes'

const { submissions } = useQuizzes()

it('everybody on the phone has attempts of their own, and only the current one can be changed', async () => {
  const quizId = trials.five
  await download(quizId)
  const elenas = await begin(quizId)
  await answerAll(quizId, elenas, 3)
  await logIn(8)
  const jomars = await begin(quizId)
  expect(jomars).not.toBe(elenas)
  const place = { MoodleQuizId: quizId, MoodleQuestionId: questionIds(quizId)[0] ?? 0, UserAttemptId: elenas }
  for (const read of [
    () => ReadQuiz('practice', quizId, elenas),
    () => ReadQuestion('practice', place),
    () => ReadQuizResult('practice', quizId, elenas),
  ]) {
    expect(read).toThrow(QuizGone)
  }
  const before = stored()
  for (const attempt of [elenas, 0, 999]) {
    StartAnswering('practice', quizId, attempt)
    await answerAll(quizId, attempt, 5)
    expect(await end(quizId, attempt)).toBe('ended')
  }
  expect(stored()).toEqual(before)
  expect(submissions()).toEqual([])
})

it('a quiz shows only in an attempt at it, and its questions only once the time runs', async () => {
  const quizId = trials.timed
  await download(trials.five, quizId)
  const passed = await begin(trials.five)
  await answerAll(trials.five, passed, 5)
  await end(trials.five, passed)
  const attempt = Number(await OpenQuiz('test', quizId))
  const readQuestion = (UserAttemptId: number) =>
    ReadQuestion('test', { MoodleQuizId: quizId, MoodleQuestionId: questionIds(quizId)[0] ?? 0, UserAttemptId })
  for (const other of [passed, 0]) {
    expect(() => ReadQuiz('test', quizId, other)).toThrow(QuizGone)
    expect(() => ReadQuizResult('test', quizId, other)).toThrow(QuizGone)
    expect(() => readQuestion(other)).toThrow(QuizGone)
  }
  expect(() => readQuestion(attempt)).toThrow(QuizGone)
  StartAnswering('test', quizId, attempt)
  expect(readQuestion(attempt)).toMatchObject({ IsOver: false })
  await end(quizId, attempt)
  expect(readQuestion(attempt)).toMatchObject({ IsOver: true })
  await RetestAllChapter('test', [quizId])
  expect(() => readQuestion(attempt)).toThrow(QuizGone)
})

it('what was answered waits for its result while the questions are not on the phone', async () => {
  const quizId = trials.five
  await download(quizId)
  const attempt = await begin(quizId)
  const [MoodleQuestionId = 0] = questionIds(quizId)
  await answerAll(quizId, attempt, 4)
  await RemoveCourse(901)
  await download()
  const before = stored()
  const place = { MoodleQuizId: quizId, MoodleQuestionId, UserAttemptId: attempt }
  expect(() => ReadQuestion('practice', place)).toThrow(QuizGone)
  expect(() => ReadQuizResult('practice', quizId, attempt)).toThrow(QuizGone)
  const expectToWait = async () => {
    expect((await RetestAllChapter('practice', [quizId])).skipped).toEqual([{ Name: 'Five', refusal: 'missing' }])
    expect(await end(quizId, attempt)).toBe('unsent')
    expect(stored()).toEqual(before)
  }
  await expectToWait()
  await Sync_TARVO_Question_Practice(quizId)
  await expectToWait()
  await download(quizId)
  await end(quizId, attempt)
  expect(current(quizId)).toMatchObject({ Id: attempt, Score: 4, IsPassed: true })
})

it('a question of two quizzes is answered in each by itself, and a page without choices counts nowhere', async () => {
  await download(trials.oneOfTwo, trials.twoOfTwo)
  const [shared = 0, page = 0] = questionIds(trials.twoOfTwo)
  expect(questionIds(trials.oneOfTwo)).toContain(shared)
  const other = await begin(trials.oneOfTwo)
  const attempt = await begin(trials.twoOfTwo)
  answer(trials.twoOfTwo, attempt, shared)
  answer(trials.twoOfTwo, attempt, page)
  const place = { MoodleQuizId: trials.twoOfTwo, MoodleQuestionId: shared, UserAttemptId: attempt }
  expect(ReadQuestion('practice', place)).toMatchObject({ Unanswered: 0, IsExplained: true, Number: 1, Count: 2 })
  expect(ReadQuestion('practice', { ...place, MoodleQuizId: trials.oneOfTwo, UserAttemptId: other })).toMatchObject({
    Unanswered: 2,
    IsExplained: false,
    choices: Array(3).fill({ IsSelected: false, IsCorrectAnswer: false }),
  })
  await end(trials.twoOfTwo, attempt)
  expect(ReadQuizResult('practice', trials.twoOfTwo, attempt)).toMatchObject({
    Correct: 1,
    Questions: 1,
    IsPassed: true,
  })
})

it('in a practice the first choice counts, in a test the last', async () => {
  await download(trials.five, trials.untimed)
  for (const [quizId, isRight] of [
    [trials.five, false],
    [trials.untimed, true],
  ] as const) {
    const attempt = await begin(quizId)
    const [first = 0] = questionIds(quizId)
    answer(quizId, attempt, first, false)
    expect(answer(quizId, attempt, first, true)).toBe(isRight)
    expect(store.all(UserAnswer, sql`where UserAttemptId = ${attempt}`)).toMatchObject([{ IsCorrectAnswer: isRight }])
    // A new engine may be told of it once more, after which the page goes on to the next question or the result.
    expect(answer(quizId, attempt, first, isRight)).toBe(true)
  }
})

it.each([
  [undefined, [7, 5, 7, 9, 6, 3], [9, 7, 6]],
  [undefined, [0, 0], [0, 0, 0]],
  [
    [5, 5, 3],
    [4, 5],
    [5, 5, 4],
  ],
])('of the best scores %o and %o, %o stay', (before, scores, after) => {
  if (before) {
    const [Top1Score, Top2Score, Top3Score] = before
    TARVO_LocalUserTopscore_createorUpdate({
      UserId: 7,
      Moodle_QuizId: 1,
      Top1Score,
      Top2Score,
      Top3Score,
      AttemptsInWeb: 4,
    })
  }
  for (const score of scores) UpdateTopScore(score, 1)
  const [Top1Score, Top2Score, Top3Score] = after
  expect(store.all(TARVO_TopScores)).toMatchObject([{ Top1Score, Top2Score, Top3Score, AttemptsInWeb: before ? 4 : 0 }])
})

it.each([
  [
    [4, 4, 4],
    [4, undefined, undefined],
  ],
  [
    [4, 0, 4],
    [4, 0, undefined],
  ],
  [
    [0, 0],
    [0, undefined, undefined],
  ],
  [
    [1, 3, 0, 2],
    [3, 2, 1],
  ],
])('after the results %o the best ones read %o', async (results, best) => {
  const quizId = trials.five
  await download(quizId)
  setOnline(false)
  for (const right of results) {
    const attempt = await begin(quizId)
    await answerAll(quizId, attempt, right)
    await end(quizId, attempt)
    await RetestAllChapter('practice', [quizId])
  }
  expect(ReadTopScores('practice', quizId).scores).toEqual(best)
})

it('a test question without choices gets those of the practice question, in a new order', async () => {
  await download(trials.five)
  const [question = 0] = questionIds(trials.five)
  UpdateAnswers(question)
  UpdateAnswers(question)
  const choices = store.all(Moodle_Answer_Test)
  expect(choices.map(({ Order }) => Order).sort()).toEqual([0, 1, 2, 3])
  expect(choices.every(({ Userid, Moodle_QuestionId }) => Userid === 7 && Moodle_QuestionId === question)).toBe(true)
})
