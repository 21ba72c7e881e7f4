import { store } from '@/platform/store'
import { currentAttempt } from '@/progress/attempts'
import { AnswerQuestion } from '@/progress/quizRun'
import { OpenQuiz, StartAnswering } from '@/progress/quizStart'
import { questionsIn } from '@/progress/quizzes'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { Sync_TARVO_Chapter_Practice, Sync_TARVO_Chapter_test } from '@/service/activityLists'
import { RefreshTest, Sync_TARVO_Answer_Practice, Sync_TARVO_Question_Practice } from '@/service/questions'
import { type QuizKindName, quizKinds } from '@/stored/quizKinds'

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
  await StartAnswering(kindOf(quizId), quizId, attempt)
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
