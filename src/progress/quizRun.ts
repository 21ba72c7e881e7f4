import { tell } from '@/platform/events'
import { log } from '@/platform/log'
import { isOnline } from '@/platform/network'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { now } from '@/records/time'
import { type QuizKind, type QuizKindName, quizKinds } from '@/stored/quizKinds'
import { answerTo, SetAttemptAnswer } from './answers'
import { inTurn } from './inTurn'
import { isTimeOver } from './quizTime'
import { activityOf, findQuiz, openAttempt, type Quiz, questionsIn } from './quizzes'
import { isServerBehind } from './resume'
import { answersIn, isBeingSubmitted, SubmitAnswers } from './submitAnswers'

/** The attempt that takes answers now, if it is this one. */
export function runningAttempt(quiz: Quiz, UserAttemptId: number) {
  const attempt = openAttempt(quiz, UserAttemptId)
  return attempt?.IsStarted && !isBeingSubmitted(attempt) && !isTimeOver(quiz, attempt) ? attempt : undefined
}

export interface QuestionPlace {
  readonly MoodleQuizId: number
  readonly MoodleQuestionId: number
  readonly UserAttemptId: number
}

/** Stores the trainee's choice. In a practice the first one counts, in a test the last. False when none is taken now. */
export function AnswerQuestion(name: QuizKindName, place: QuestionPlace, MoodleAnswerId: number): boolean {
  const kind = quizKinds[name]
  const quiz = findQuiz(kind, place.MoodleQuizId)
  // The course's list came anew without it, before anything was answered.
  if (!quiz) return false
  const isStored = store.atomically(() => storeChoice(kind, quiz, place, MoodleAnswerId))
  if (isStored && !kind.IsTest) {
    inTurn(() => sendBatch(kind, quiz, place.UserAttemptId)).catch((error) => log.error('Quiz.SubmitAnswers', error))
  }
  return isStored
}

function storeChoice(kind: QuizKind, quiz: Quiz, place: QuestionPlace, Moodle_AnswerId: number): boolean {
  const { MoodleQuestionId, UserAttemptId } = place
  const attempt = runningAttempt(quiz, UserAttemptId)
  const isOfQuestion = sql`Moodle_QuestionId = ${MoodleQuestionId} and ${kind.isShown()}`
  const choice = store.first(
    kind.choices,
    sql`where ${isOfQuestion} and Moodle_AnswerId = ${Moodle_AnswerId} order by Id`,
  )
  const item = { ...activityOf(quiz), ActivityItemId: MoodleQuestionId, UserAttemptId }
  if (!attempt || !choice) return false
  const given = kind.IsTest ? undefined : answerTo(item)
  // An engine may have stored the choice and ended before it could say so.
  if (given?.Answer) return given.Moodle_AnswerId === Moodle_AnswerId
  const IsCorrectAnswer = choice.Fraction > 0
  SetAttemptAnswer({
    ...item,
    Answer: choice.Answer,
    AttemptNo: attempt.AttemptCount,
    Moodle_AnswerId,
    IsCorrectAnswer,
  })
  const answered = {
    IsAnswered: true,
    IsAnsweredCorrectly: IsCorrectAnswer,
    DatetimeAnswered: now(),
    Moodle_AnswerId,
  }
  const rows = store.all(kind.questions, sql`where Moodle_QuizId = ${quiz.Moodle_QuizId} and ${isOfQuestion}`)
  kind.putQuestions(rows.map((question) => ({ ...question, ...answered })))
  return true
}

const BATCH = 10

/** A long practice goes to the server in parts. One that does not arrive goes with the rest at the end. */
async function sendBatch(kind: QuizKind, quiz: Quiz, UserAttemptId: number) {
  const attempt = openAttempt(quiz, UserAttemptId)
  if (!isOnline() || !attempt || answersIn(UserAttemptId, false).length !== BATCH) return
  const questions = questionsIn(kind, [quiz.Moodle_QuizId], [UserAttemptId]).filter(({ HasChoices }) => HasChoices)
  if (questions.length <= BATCH || isServerBehind(activityOf(quiz))) return
  tell('message', { text: 'Sending answers please wait...', style: 'info' })
  await SubmitAnswers(attempt, { IsTest: false, IsSubmit: false, IsPassed: false })
}
