import { UserAttempt_change } from '@/localdb/attempts'
import { serviceClock } from '@/platform/serviceClock'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { UserAttempt } from '@/records/tables'
import { NULL_DATE_TIME, toDate, toMoment } from '@/records/time'
import { hasAnswers } from './answers'
import type { Quiz } from './quizzes'

/** The time of a running attempt. */
export interface QuizTime {
  /** In seconds. */
  readonly Timelimit: number
  /** The seconds that are left, below 0 once the time is up; undefined while none runs. */
  readonly Left?: number
}

/** An attempt that began without a limit goes on without one, and has no `StartDate`. */
const hasTime = ({ Timelimit }: Quiz, { IsStarted, StartDate }: UserAttempt) =>
  Timelimit > 0 && IsStarted && StartDate !== NULL_DATE_TIME

// Where a test began while the service was too slow to tell the time, its next answer puts that right, whoever's it is.
serviceClock.onCorrection((since, by) => {
  for (const { Id, StartDate } of store.all(UserAttempt, sql`where IsStarted`)) {
    const begun = toDate(StartDate).getTime()
    if (begun >= since) UserAttempt_change({ StartDate: toMoment(new Date(begun - by)) }, sql`Id = ${Id}`)
  }
})

/** Whether giving up an attempt makes a result. Once its time runs, it does so also without answers. */
export const isCounted = (quiz: Quiz, attempt: UserAttempt) => hasAnswers(attempt) || hasTime(quiz, attempt)

/** The seconds that are left of an attempt; undefined when no time runs. */
function secondsLeft(quiz: Quiz, attempt: UserAttempt): number | undefined {
  if (!hasTime(quiz, attempt)) return undefined
  const spent = (serviceClock.now() - toDate(attempt.StartDate).getTime()) / 1000
  return quiz.Timelimit - Math.max(0, spent)
}

export const isTimeOver = (quiz: Quiz, attempt: UserAttempt) =>
  (secondsLeft(quiz, attempt) ?? Number.POSITIVE_INFINITY) <= 0

export const timeOf = (quiz: Quiz, attempt?: UserAttempt): QuizTime => ({
  Timelimit: quiz.Timelimit,
  Left: attempt && secondsLeft(quiz, attempt),
})
