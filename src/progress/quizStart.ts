import { orLog } from '@/platform/log'
import { isOnline } from '@/platform/network'
import { serviceClock } from '@/platform/serviceClock'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import type { UserAttempt } from '@/records/tables'
import { NULL_DATE_TIME, now } from '@/records/time'
import { CheckIfActivityIsRestricted } from '@/rules/availability'
import { RefreshTestRules } from '@/service/activityLists'
import { Sync_TARVO_Question_Test } from '@/service/questions'
import { server } from '@/service/server'
import { type QuizKind, type QuizKindName, quizKinds } from '@/stored/quizKinds'
import { changeAttempt, currentAttempt, StartAttempt } from './attempts'
import { activityOf, openAttempt, type Quiz, quizOf } from './quizzes'
import { GetQuizData } from './resume'

/** Why a test stays closed. */
export type Refusal = 'restricted' | 'timed'

/** A connection in name only holds nobody up for longer. */
export const patience = () => AbortSignal.timeout(5000)

export const isRestricted = ({ Moodle_Course_Id, Moodle_QuizId }: Quiz) =>
  CheckIfActivityIsRestricted(Moodle_Course_Id, Moodle_QuizId, ActivityType.quiz)

/** Whether a test opens in none of its courses. It can have moved, and the phone may still have it in the old one, too. */
export const isClosed = ({ quizzes, isShown }: QuizKind, { Moodle_QuizId }: Quiz) =>
  store.all(quizzes, sql`where Moodle_QuizId = ${Moodle_QuizId} and ${isShown()}`).every(isRestricted)

/** The time of a test runs for everybody alike, so it begins only in touch with the server. */
export const needsNetwork = ({ IsTest }: QuizKind, { Timelimit }: Quiz) => IsTest && Timelimit > 0 && !isOnline()

/** Leads to the trainee's current attempt at a quiz, or opens the first one. */
export async function OpenQuiz(name: QuizKindName, MoodleQuizId: number): Promise<number | Refusal> {
  const kind = quizKinds[name]
  const quiz = quizOf(kind, MoodleQuizId)
  const activity = activityOf(quiz)
  if (kind.IsTest && isClosed(kind, quiz) && !currentAttempt(activity)?.IsStarted) return 'restricted'
  if (needsNetwork(kind, quiz) && !isBegun(currentAttempt(activity))) return 'timed'
  if (isOnline()) await takeFromServer(kind, quiz)
  return currentAttempt(activity)?.Id ?? StartAttempt(activity)
}

const isBegun = (attempt?: UserAttempt) => Boolean(attempt?.IsStarted || attempt?.IsDone)

/** The phone has all that it needs, so a server that cannot be asked is no reason to stop. */
async function takeFromServer({ IsTest }: QuizKind, quiz: Quiz) {
  const checkUser = session.watch()
  const activity = activityOf(quiz)
  const questions = IsTest && !isBegun(currentAttempt(activity)) ? refreshTest(quiz) : undefined
  await Promise.all([questions, orLog('GetQuizData', GetQuizData(activity, patience(), questions))])
  checkUser()
}

/** Brings a test as it is today, before it begins: the server marks it by that. False when the stored questions serve. */
export async function refreshTest({ Moodle_QuizId, Moodle_Course_Id }: Quiz, signal = patience()): Promise<boolean> {
  const [isFresh] = await Promise.all([
    Sync_TARVO_Question_Test(Moodle_QuizId, true, Moodle_Course_Id, signal),
    orLog('RefreshTestRules', RefreshTestRules(Moodle_QuizId, Moodle_Course_Id, signal)),
  ])
  return isFresh
}

/** Has the service tell its time, as any of its answers does. One that is too slow leaves what is known so far. */
export async function AskTime(MoodleQuizId: number) {
  const signal = patience()
  const ask = () => orLog('GetQuizData', server.GetQuizData({ moodle_QuizId: MoodleQuizId, MoodleCourseId: 0 }, signal))
  if (isOnline() && (await ask()) && !serviceClock.isTold()) await ask()
}

/** Begins to answer, which starts the clock of a timed quiz; false when that takes a network. */
export function StartAnswering(name: QuizKindName, MoodleQuizId: number, UserAttemptId: number): boolean {
  const kind = quizKinds[name]
  const quiz = quizOf(kind, MoodleQuizId)
  if (openAttempt(quiz, UserAttemptId)?.IsStarted !== false) return true
  if (needsNetwork(kind, quiz)) return false
  const StartDate = quiz.Timelimit > 0 ? serviceClock.begin() : NULL_DATE_TIME
  store.atomically(() => {
    kind.change(MoodleQuizId, { IsStarted: true, StartDate: now() })
    changeAttempt(UserAttemptId, { IsStarted: true, StartDate })
  })
  return true
}
