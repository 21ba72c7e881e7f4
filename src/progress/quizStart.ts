import { type QuizKind, type QuizKindName, quizKinds } from '@/coreservices/quizKinds'
import { orLog } from '@/platform/log'
import { isOnline } from '@/platform/network'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import type { UserAttempt } from '@/records/tables'
import { now, thisMoment } from '@/records/time'
import { CheckIfActivityIsRestricted } from '@/rules/availability'
import { type Activity, changeAttempt, currentAttempt, StartAttempt } from './attempts'
import { activityOf, openAttempt, type Quiz, quizOf } from './quizzes'
import { GetQuizData } from './resume'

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
  store.atomically(() => {
    kind.change(MoodleQuizId, { IsStarted: true, StartDate: now() })
    changeAttempt(UserAttemptId, { IsStarted: true, StartDate: thisMoment() })
  })
  return true
}
