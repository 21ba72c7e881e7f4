import { type QuizKindName, quizKinds } from '@/coreservices/quizKinds'
import { server } from '@/coreservices/server'
import { orLog } from '@/platform/log'
import { isOnline } from '@/platform/network'
import { serviceClock } from '@/platform/serviceClock'
import type { UserAttempt } from '@/records/tables'
import { toDate } from '@/records/time'
import { hasAnswers } from './answers'
import { openAttempt, type Quiz, quizOf } from './quizzes'

/** The time of a running attempt. */
export interface QuizTime {
  /** In seconds, as what is left. */
  readonly Timelimit: number
  /** Below 0 once the time is up; undefined while none runs. */
  readonly Left?: number
}

const hasTime = ({ Timelimit }: Quiz, { IsStarted }: UserAttempt) => Timelimit > 0 && IsStarted

/** Whether giving up an attempt makes a result. Once its time runs, it does so also without answers. */
export const isCounted = (quiz: Quiz, attempt: UserAttempt) => hasAnswers(attempt) || hasTime(quiz, attempt)

/** The seconds that are left of an attempt; undefined when no time runs. */
export function secondsLeft(quiz: Quiz, attempt: UserAttempt): number | undefined {
  if (!hasTime(quiz, attempt)) return undefined
  const spent = (serviceClock.now() - toDate(attempt.StartDate).getTime()) / 1000
  return quiz.Timelimit - Math.max(0, spent)
}

export const isTimeOver = (quiz: Quiz, attempt: UserAttempt) =>
  (secondsLeft(quiz, attempt) ?? Number.POSITIVE_INFINITY) <= 0

/** What a screen shows of the time. Whoever closes the app there finds no more of it at the next start. */
export function timeOf(quiz: Quiz, attempt?: UserAttempt): QuizTime {
  const Left = attempt && secondsLeft(quiz, attempt)
  if (Left !== undefined) serviceClock.keep()
  return { Timelimit: quiz.Timelimit, Left }
}

/** Whether an attempt has to end. Any answer of the service tells its time: the phone's clock may just have been set. */
export async function IsTimeUp(name: QuizKindName, MoodleQuizId: number, UserAttemptId: number): Promise<boolean> {
  if (isOnline()) {
    const inputs = { moodle_QuizId: MoodleQuizId, MoodleCourseId: 0 }
    await orLog('IsTimeUp', server.GetQuizData(inputs, AbortSignal.timeout(5000)))
  }
  const quiz = quizOf(quizKinds[name], MoodleQuizId)
  const attempt = openAttempt(quiz, UserAttemptId)
  return attempt !== undefined && isTimeOver(quiz, attempt)
}
