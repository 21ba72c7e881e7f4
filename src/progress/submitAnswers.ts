import { isMine } from '@/coreservices/mine'
import { server } from '@/coreservices/server'
import { TARVO_LocalAnswer_createorUpdate } from '@/localdb/attempts'
import { orLog } from '@/platform/log'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { UserAnswer, type UserAttempt } from '@/records/tables'
import { NULL_DATE_TIME, now } from '@/records/time'
import { changeAttempt } from './attempts'

/** A server that takes longer is not there. */
export const LONGEST_MS = 120_000

const answersIn = (UserAttemptId: number) =>
  store.all(
    UserAnswer,
    sql`where ${isMine()} and ActivityTypeId = ${ActivityType.quiz} and UserAttemptId = ${UserAttemptId}
        and Answer <> '' order by Id`,
  )

export const unsentAnswers = (UserAttemptId: number) => answersIn(UserAttemptId).filter(({ IsSynced }) => !IsSynced)

interface Submission {
  readonly answers: readonly UserAnswer[]
  /** The server adds them to what it has of the attempt; else they take the place of that. */
  readonly IsOngoing: boolean
  readonly IsSubmit: boolean
}

/** `accepted` runs in one step with noting the answers as sent. False when the server did not take them. */
async function send(attempt: UserAttempt, { answers, ...flags }: Submission, accepted = () => {}): Promise<boolean> {
  const inputs = {
    ...flags,
    Moodle_QuizId: attempt.ActivityId,
    IsTest: attempt.IsTest,
    IsPassed: flags.IsSubmit && attempt.IsPassed,
    LocalAnswerList: answers.map(({ ActivityItemId, Answer }) => ({
      MoodleQuestionId: String(ActivityItemId),
      MoodleAnswer: Answer,
    })),
  }
  const call = server.SubmitQuizAnswers(inputs, AbortSignal.timeout(LONGEST_MS))
  if (!(await orLog('Quiz.SubmitAnswers', call))?.IsSuccessful) return false
  store.atomically(() => {
    for (const answer of answers) TARVO_LocalAnswer_createorUpdate({ ...answer, IsSynced: true })
    accepted()
  })
  return true
}

/** Sends what the server has not seen of an attempt that goes on. */
export const SubmitPart = (attempt: UserAttempt) =>
  send(attempt, { answers: unsentAnswers(attempt.Id), IsOngoing: true, IsSubmit: false })

const submitted = new Set<number>()

/** The attempt is on its way to the server, so nothing may change any more. */
export const isBeingSubmitted = (attempt: UserAttempt) => submitted.has(attempt.Id)

/** The server was asked to end the attempt. Until it confirms that, nobody can tell whether it has. */
export const isHandedIn = ({ DatetimeSubmitted }: UserAttempt) => DatetimeSubmitted !== NULL_DATE_TIME

/**
 * Hands in an attempt: first its answers, then its end. The server can take each of them twice without harm, as it must
 * when its answer was lost. False when it did not confirm the end.
 */
export async function SubmitAnswers(attempt: UserAttempt, accepted: () => void): Promise<boolean> {
  submitted.add(attempt.Id)
  try {
    if (!(await sendRest(attempt))) return false
    changeAttempt(attempt.Id, { DatetimeSubmitted: now() })
    const IsOngoing = answersIn(attempt.Id).length > 0
    return await send(attempt, { answers: [], IsOngoing, IsSubmit: true }, accepted)
  } finally {
    submitted.delete(attempt.Id)
  }
}

/** What has changed since the attempt was handed in goes with all the rest: the server may have closed that one. */
async function sendRest(attempt: UserAttempt): Promise<boolean> {
  const all = answersIn(attempt.Id)
  const unsent = unsentAnswers(attempt.Id)
  const IsOngoing = unsent.length < all.length && !isHandedIn(attempt)
  return !unsent.length || send(attempt, { answers: IsOngoing ? unsent : all, IsOngoing, IsSubmit: false })
}

/** One answer by itself. */
export const SubmitSingleAnswer = (moodle_QuizId: number, Moodle_QuestionId: number, UserAnswer: string) =>
  server.SubmitQuizAnswer({ moodle_QuizId, Moodle_QuestionId, UserAnswer })
