import { type QuizKind, type QuizKindName, quizKinds } from '@/coreservices/quizKinds'
import { tell } from '@/platform/events'
import { log, orLog } from '@/platform/log'
import { isOnline } from '@/platform/network'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import type { UserAttempt } from '@/records/tables'
import { now } from '@/records/time'
import { CheckIfActivityIsRestricted } from '@/rules/availability'
import { answerTo, SetAttemptAnswer } from './answers'
import { type Activity, changeAttempt, currentAttempt, StartAttempt } from './attempts'
import { inTurn } from './inTurn'
import { activityOf, deadlineOf, openAttempt, type Quiz, questionsIn, quizOf } from './quizzes'
import { GetQuizData, isServerBehind } from './resume'
import { answersIn, isBeingSubmitted, SubmitAnswers, sendAgain } from './submitAnswers'

/** Why a test stays closed. */
export type Refusal = 'restricted' | 'timed'

/** A connection in name only holds nobody up for longer. */
const LONGEST_WAIT_MS = 5000

export const isRestricted = ({ Moodle_Course_Id, Moodle_QuizId }: Quiz) =>
  CheckIfActivityIsRestricted(Moodle_Course_Id, Moodle_QuizId, ActivityType.quiz)

/** The time of a test runs for everybody alike, so it begins only in touch with the server. */
export const needsNetwork = ({ IsTest }: QuizKind, { Timelimit }: Quiz) => IsTest && Timelimit > 0 && !isOnline()

/** Leads to the trainee's current attempt at a quiz, or opens the first one. */
export async function OpenQuiz(name: QuizKindName, MoodleQuizId: number): Promise<number | Refusal> {
  const kind = quizKinds[name]
  const quiz = quizOf(kind, MoodleQuizId)
  const activity = activityOf(quiz)
  if (kind.IsTest && isRestricted(quiz)) return 'restricted'
  if (needsNetwork(kind, quiz) && !isBegun(currentAttempt(activity))) return 'timed'
  if (isOnline()) await takeFromServer(activity)
  return currentAttempt(activity)?.Id ?? StartAttempt(activity)
}

const isBegun = (attempt?: UserAttempt) => Boolean(attempt?.IsStarted || attempt?.IsDone)

/** The phone has all that it needs, so a server that cannot be asked is no reason to stop. */
async function takeFromServer(activity: Activity) {
  const checkUser = session.watch()
  await orLog('GetQuizData', GetQuizData(activity, AbortSignal.timeout(LONGEST_WAIT_MS)))
  checkUser()
}

/** Begins to answer, which starts the clock of a timed quiz; false when that takes a network. */
export function StartAnswering(name: QuizKindName, MoodleQuizId: number, UserAttemptId: number): boolean {
  const kind = quizKinds[name]
  const quiz = quizOf(kind, MoodleQuizId)
  const attempt = openAttempt(quiz, UserAttemptId)
  if (!attempt || attempt.IsStarted) return true
  if (needsNetwork(kind, quiz)) return false
  const start = { IsStarted: true, StartDate: now() }
  store.atomically(() => {
    kind.change(MoodleQuizId, start)
    changeAttempt(UserAttemptId, start)
  })
  return true
}

/** The attempt that takes answers now, if it is this one. */
export function runningAttempt(quiz: Quiz, UserAttemptId: number) {
  const attempt = openAttempt(quiz, UserAttemptId)
  if (!attempt?.IsStarted || isBeingSubmitted(attempt)) return undefined
  return Date.now() < (deadlineOf(quiz, attempt) ?? Number.POSITIVE_INFINITY) ? attempt : undefined
}

export interface QuestionPlace {
  readonly MoodleQuizId: number
  readonly MoodleQuestionId: number
  readonly UserAttemptId: number
}

/** Stores the trainee's choice. In a practice the first one counts, in a test the last. */
export function AnswerQuestion(name: QuizKindName, place: QuestionPlace, MoodleAnswerId: number) {
  const kind = quizKinds[name]
  const quiz = quizOf(kind, place.MoodleQuizId)
  const isStored = store.atomically(() => {
    const attempt = runningAttempt(quiz, place.UserAttemptId)
    const isOfQuestion = sql`Moodle_QuestionId = ${place.MoodleQuestionId} and ${kind.isShown()}`
    const choice = store.first(kind.choices, sql`where ${isOfQuestion} and Moodle_AnswerId = ${MoodleAnswerId}`)
    const answer = {
      ...activityOf(quiz),
      ActivityItemId: place.MoodleQuestionId,
      UserAttemptId: place.UserAttemptId,
    }
    if (!attempt || !choice || (!kind.IsTest && answerTo(answer)?.Answer)) return false
    sendAgain(attempt)
    const IsCorrectAnswer = choice.Fraction > 0
    SetAttemptAnswer({
      ...answer,
      Answer: choice.Answer,
      AttemptNo: attempt.AttemptCount,
      Moodle_AnswerId: MoodleAnswerId,
      IsCorrectAnswer,
    })
    kind.putQuestions(
      store
        .all(kind.questions, sql`where Moodle_QuizId = ${place.MoodleQuizId} and ${isOfQuestion}`)
        .map((question) => ({
          ...question,
          IsAnswered: true,
          IsAnsweredCorrectly: IsCorrectAnswer,
          DatetimeAnswered: now(),
          Moodle_AnswerId: MoodleAnswerId,
        })),
    )
    return true
  })
  if (!isStored || kind.IsTest) return
  inTurn(() => sendBatch(kind, quiz, place.UserAttemptId)).catch((error) => log.error('Quiz.SubmitAnswers', error))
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
