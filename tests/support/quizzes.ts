import { afterEach, beforeEach, vi } from 'vitest'
import { store } from '@/platform/store'
import { currentAttempt } from '@/progress/attempts'
import { inTurn } from '@/progress/inTurn'
import { EndAttempt } from '@/progress/quizEnd'
import { AnswerQuestion } from '@/progress/quizRun'
import { OpenQuiz, StartAnswering } from '@/progress/quizStart'
import { questionsIn } from '@/progress/quizzes'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { TARVO_TopScores, UserAnswer, UserAttempt } from '@/records/tables'
import { Sync_TARVO_Chapter_Practice, Sync_TARVO_Chapter_test } from '@/service/activityLists'
import { RefreshTest, Sync_TARVO_Answer_Practice, Sync_TARVO_Question_Practice } from '@/service/questions'
import { server } from '@/service/server'
import { type QuizKindName, quizKinds } from '@/stored/quizKinds'
import { logIn, setOnline, usePhone } from './phone'

/** For each test an empty phone of a trainee who is online. */
export function useQuizzes() {
  const phone = usePhone()
  beforeEach(async () => {
    setOnline(true)
    await logIn(7)
  })
  afterEach(() => {
    vi.restoreAllMocks()
    vi.unstubAllEnvs()
  })

  /** What the server got of quizzes: how many answers, and the flags that were set. */
  const submissions = () =>
    phone.server.controls.calls('SubmitQuizAnswers').map(({ inputs }) => {
      const flags = Object.keys(inputs).filter((name) => inputs[name] === true)
      return [(inputs.LocalAnswerList as unknown[]).length, ...flags].join(' ')
    })

  return { phone, submissions }
}

const COURSE = 901

/** Quizzes of the training server's course for trials. */
export const trials = {
  five: 90101,
  twentyFive: 90102,
  twenty: 90103,
  hundreds: 90104,
  oneOfTwo: 90105,
  twoOfTwo: 90106,
  hurry: 90107,
  pages: 90108,
  untimed: 90151,
  timed: 90152,
  long: 90153,
} as const

export const kindOf = (quizId: number): QuizKindName => (quizId > 90150 ? 'test' : 'practice')

/** Brings these quizzes onto the phone. */
export async function download(...quizIds: number[]) {
  await Sync_TARVO_Chapter_Practice(COURSE)
  await Sync_TARVO_Chapter_test(COURSE)
  for (const id of quizIds) {
    if (kindOf(id) === 'test') await RefreshTest(id, COURSE)
    else {
      await Sync_TARVO_Question_Practice(id)
      await Sync_TARVO_Answer_Practice(id)
    }
    quizKinds[kindOf(id)].change(id, { IsDownloaded: true })
  }
}

export const current = (quizId: number) => currentAttempt({ ActivityTypeId: ActivityType.quiz, ActivityId: quizId })

export const questionIds = (quizId: number) =>
  questionsIn(quizKinds[kindOf(quizId)], [quizId], []).map(({ Moodle_QuestionId }) => Moodle_QuestionId)

/** Opens a quiz and begins; gives the attempt. */
export async function begin(quizId: number): Promise<number> {
  const attempt = await OpenQuiz(kindOf(quizId), quizId)
  if (typeof attempt !== 'number') throw new Error(`Refused: ${attempt}`)
  StartAnswering(kindOf(quizId), quizId, attempt)
  return attempt
}

/** Taps the right choice of a question, or a wrong one. False when it is not taken. */
export function answer(quizId: number, attempt: number, question: number, isRight = true) {
  const kind = quizKinds[kindOf(quizId)]
  const choice = store.first(
    kind.choices,
    sql`where Moodle_QuestionId = ${question} and (Fraction > 0) = ${isRight} and ${kind.isShown()} order by Id`,
  )
  return AnswerQuestion(
    kindOf(quizId),
    { MoodleQuizId: quizId, MoodleQuestionId: question, UserAttemptId: attempt },
    choice?.Moodle_AnswerId ?? 0,
  )
}

export const onServer = async (quizId: number) => {
  const { TARVO_TopScoresList } = await server.SyncTopScore_All({ Moodle_QuizIdList: [quizId] })
  return TARVO_TopScoresList.map(({ Top1Score, Top2Score, AttemptsInWeb }) => [Top1Score, Top2Score, AttemptsInWeb])[0]
}

/** The client's own time limits pass a hundred times as fast. */
export function hurry() {
  const { timeout } = AbortSignal
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => timeout(ms / 100))
}

export const end = (quizId: number, attempt: number) => EndAttempt(kindOf(quizId), quizId, attempt)
export const stored = () => [store.all(UserAttempt), store.all(UserAnswer), store.all(TARVO_TopScores)]

/** Answers the questions at a trainee's pace, so many of them right. */
export async function answerAll(quizId: number, attempt: number, right: number) {
  for (const [index, question] of questionIds(quizId).entries()) {
    answer(quizId, attempt, question, index < right)
    await inTurn(async () => {})
  }
}
