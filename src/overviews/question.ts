import { store } from '@/platform/store'
import { currentAttempt } from '@/progress/attempts'
import type { QuestionPlace } from '@/progress/quizRun'
import { type QuizTime, timeOf } from '@/progress/quizTime'
import {
  type AttemptQuestion,
  activityOf,
  attemptOf,
  isUnanswered,
  openAttempt,
  QuizGone,
  questionsIn,
  quizOf,
} from '@/progress/quizzes'
import { NO_BYTES } from '@/records/columns'
import { sql } from '@/records/sql'
import { TARVO_Question_Feedback } from '@/records/tables'
import { type QuizKind, type QuizKindName, quizKinds } from '@/stored/quizKinds'
import type { QuizEntry } from './quiz'

export interface QuizChoice {
  readonly MoodleAnswerId: number
  readonly Answer: string
  readonly IsSelected: boolean
  readonly IsCorrectAnswer: boolean
}

type Neighbour = Pick<QuizEntry, 'MoodleQuestionId' | 'Order'> | undefined

export interface QuestionOverview extends QuizTime {
  readonly Number: number
  readonly Count: number
  readonly Question_HTML: Uint8Array
  readonly choices: readonly QuizChoice[]
  /** Right choices and the explanation may be seen. */
  readonly IsExplained: boolean
  readonly Question_Feedback: Uint8Array
  readonly IsOver: boolean
  /** How many questions of the attempt have no answer yet. */
  readonly Unanswered: number
  readonly previous: Neighbour
  readonly next: Neighbour
}

const choicesOf = (kind: QuizKind, question: AttemptQuestion, IsExplained: boolean): QuizChoice[] =>
  store
    .all(
      kind.choices,
      sql`where Moodle_QuestionId = ${question.Moodle_QuestionId} and ${kind.isShown()}
          group by Moodle_AnswerId order by "Order", Moodle_AnswerId`,
    )
    .map(({ Moodle_AnswerId, Answer, Fraction }) => ({
      MoodleAnswerId: Moodle_AnswerId,
      Answer,
      IsSelected: question.Answer !== '' && Moodle_AnswerId === question.Moodle_AnswerId,
      IsCorrectAnswer: IsExplained && Fraction > 0,
    }))

const explanationOf = (MoodleQuestionId: number) =>
  store.first(TARVO_Question_Feedback, sql`where Moodle_Question_Practice_Id = ${MoodleQuestionId} order by Id`)
    ?.Question_Feedback

/** One question of an attempt. What a test must not tell does not leave the engine. */
export function ReadQuestion(name: QuizKindName, place: QuestionPlace): QuestionOverview {
  const { MoodleQuizId, MoodleQuestionId, UserAttemptId } = place
  const kind = quizKinds[name]
  const quiz = quizOf(kind, MoodleQuizId)
  // Nobody reads a test before its time runs, nor in an earlier attempt: the questions are those of the next one.
  const attempts = [attemptOf(quiz, UserAttemptId), quiz.Timelimit > 0 && currentAttempt(activityOf(quiz))]
  if (attempts.some((attempt) => attempt && !attempt.IsDone && !attempt.IsStarted)) {
    throw new QuizGone(`Quiz ${MoodleQuizId} has not begun`)
  }
  const attempt = openAttempt(quiz, UserAttemptId)
  const questions = questionsIn(kind, [MoodleQuizId], [UserAttemptId])
  const index = questions.findIndex(({ Moodle_QuestionId }) => Moodle_QuestionId === MoodleQuestionId)
  const question = questions[index]
  if (!question) throw new QuizGone(`Quiz ${MoodleQuizId} has no question ${MoodleQuestionId}`)
  const row = store.first(
    kind.questions,
    sql`where Moodle_QuizId = ${MoodleQuizId} and Moodle_QuestionId = ${MoodleQuestionId} and ${kind.isShown()}
        order by Id`,
  )
  const neighbour = (at: number): Neighbour =>
    questions[at] && { MoodleQuestionId: questions[at].Moodle_QuestionId, Order: questions[at].Order }
  const isAnswered = question.Answer !== ''
  const IsExplained = !kind.IsTest && (isAnswered || !attempt)
  return {
    Number: index + 1,
    Count: questions.length,
    Question_HTML: row?.Question_HTML ?? NO_BYTES,
    choices: choicesOf(kind, question, IsExplained),
    IsExplained,
    Question_Feedback: (IsExplained && explanationOf(MoodleQuestionId)) || NO_BYTES,
    IsOver: !attempt,
    Unanswered: questions.filter(isUnanswered).length,
    previous: neighbour(index - 1),
    next: neighbour(index + 1),
    ...timeOf(quiz, attempt),
  }
}
