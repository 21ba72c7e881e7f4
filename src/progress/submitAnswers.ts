import { isMine } from '@/coreservices/mine'
import { server } from '@/coreservices/server'
import { TARVO_LocalAnswer_createorUpdate } from '@/localdb/attempts'
import { orLog } from '@/platform/log'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { UserAnswer, type UserAttempt } from '@/records/tables'
import { changeAttempt } from './attempts'

/** A server that takes longer is not there. */
export const LONGEST_MS = 120_000

export const answersIn = (UserAttemptId: number, IsSynced: boolean) =>
  store.all(
    UserAnswer,
    sql`where ${isMine()} and ActivityTypeId = ${ActivityType.quiz} and UserAttemptId = ${UserAttemptId}
        and IsSynced = ${IsSynced} and Answer <> '' order by Id`,
  )

interface Submission {
  readonly IsTest: boolean
  /** The attempt is over. */
  readonly IsSubmit: boolean
  readonly IsPassed: boolean
}

let submitted = 0

/** The attempt's last answers are on their way, so nothing may change any more. */
export const isBeingSubmitted = (attempt: UserAttempt) => attempt.Id === submitted

/**
 * Hands over what the server has not seen of the trainee's answers in an attempt. `accepted` runs in one step with noting
 * them as sent. False when the server did not take them: then nothing has changed.
 */
export async function SubmitAnswers(attempt: UserAttempt, submission: Submission, accepted = () => {}) {
  const answers = answersIn(attempt.Id, false)
  const inputs = {
    ...submission,
    Moodle_QuizId: attempt.ActivityId,
    IsOngoing: !submission.IsSubmit || answersIn(attempt.Id, true).length > 0,
    LocalAnswerList: answers.map(({ ActivityItemId, Answer }) => ({
      MoodleQuestionId: String(ActivityItemId),
      MoodleAnswer: Answer,
    })),
  }
  if (submission.IsSubmit) {
    changeAttempt(attempt.Id, { IsHandedIn: true })
    submitted = attempt.Id
  }
  const call = server.SubmitQuizAnswers(inputs, AbortSignal.timeout(LONGEST_MS))
  const reply = await orLog('Quiz.SubmitAnswers', call).finally(() => {
    submitted = 0
  })
  if (!reply?.IsSuccessful) return false
  store.atomically(() => {
    for (const answer of answers) TARVO_LocalAnswer_createorUpdate({ ...answer, IsSynced: true })
    accepted()
  })
  return true
}

/**
 * The server may have ended an attempt that goes on here. Then it would drop what is answered from now on as the rest of
 * that one, so everything has to go out again.
 */
export function sendAgain({ Id, IsHandedIn }: UserAttempt) {
  if (!IsHandedIn) return
  for (const answer of answersIn(Id, true)) TARVO_LocalAnswer_createorUpdate({ ...answer, IsSynced: false })
  changeAttempt(Id, { IsHandedIn: false })
}

/** One answer by itself. */
export const SubmitSingleAnswer = (moodle_QuizId: number, Moodle_QuestionId: number, UserAnswer: string) =>
  server.SubmitQuizAnswer({ moodle_QuizId, Moodle_QuestionId, UserAnswer })
