import { TARVO_LocalAnswer_createorUpdate, UserAnswer_change } from '@/localdb/attempts'
import { isRefusal } from '@/platform/errors'
import { log, orLog } from '@/platform/log'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { UserAnswer, type UserAttempt } from '@/records/tables'
import { toDate } from '@/records/time'
import { server } from '@/service/server'
import { isMine } from '@/stored/mine'
import { changeAttempt } from './attempts'

const isAnswerIn = (UserAttemptId: number, IsSynced: boolean) =>
  sql`${isMine()} and ActivityTypeId = ${ActivityType.quiz} and UserAttemptId = ${UserAttemptId}
      and IsSynced = ${IsSynced} and Answer <> ''`

export const answersIn = (UserAttemptId: number, IsSynced: boolean) =>
  store.all(UserAnswer, sql`where ${isAnswerIn(UserAttemptId, IsSynced)} order by Id`)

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
 * them as sent. False when the server did not take them: then the attempt goes on, and they wait for the next try.
 */
export async function SubmitAnswers(attempt: UserAttempt, submission: Submission, accepted = () => {}) {
  if (submission.IsSubmit) submitted = attempt.Id
  const sending = send(attempt, submission).finally(() => {
    submitted = 0
  })
  const answers = await orLog('Quiz.SubmitAnswers', sending)
  if (!answers) return false
  store.atomically(() => {
    for (const answer of answers) TARVO_LocalAnswer_createorUpdate({ ...answer, IsSynced: true })
    accepted()
  })
  return true
}

/** Gives the answers that the server has accepted. Unless it says no, the end of an attempt may have arrived unheard of. */
async function send(attempt: UserAttempt, submission: Submission): Promise<UserAnswer[] | undefined> {
  if (submission.IsSubmit) {
    const found = await findOnServer(attempt)
    if (found === 'all') return answersIn(attempt.Id, false)
    if (found === 'other') markUnsent(attempt.Id)
    changeAttempt(attempt.Id, { IsHandedIn: true })
  }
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
  try {
    const { IsSuccessful } = await server.SubmitQuizAnswers(inputs)
    if (IsSuccessful) return answers
  } catch (error) {
    if (!isRefusal(error)) throw error
    log.error('Quiz.SubmitAnswers', error)
  }
  changeAttempt(attempt.Id, { IsHandedIn: false })
}

/** The phone hears the service's time in whole seconds, and some time after it was told. */
const CLOCKS_APART_MS = 2000

/**
 * What the server has of an attempt before its end goes out: just the parts that it got, or all, from a try whose answer was
 * lost. Otherwise another phone of the trainee has ended or changed it: the rest alone would be dropped or make a wrong
 * result. In doubt, an attempt counts twice rather than not at all.
 */
export async function findOnServer(attempt: UserAttempt): Promise<'parts' | 'all' | 'other'> {
  const { Id, ActivityId, Moodle_CourseId, StartDate, IsHandedIn } = attempt
  const sent = answersIn(Id, true)
  if (!sent.length && !IsHandedIn) return 'parts'
  const reply = await server.GetQuizData({ moodle_QuizId: ActivityId, MoodleCourseId: Moodle_CourseId })
  const held = new Map(reply.UserAnswerList.map(({ ActivityItemId, Answer }) => [ActivityItemId, Answer]))
  const isHeld = (answers: UserAnswer[]) =>
    held.size === answers.length && answers.every((own) => held.get(own.ActivityItemId) === own.Answer)
  if (!reply.IsAttemptFinished) return isHeld(sent) ? 'parts' : 'other'
  const answers = [...sent, ...answersIn(Id, false)]
  // What ended before was an earlier attempt, which can have had the same answers.
  const times = [StartDate, ...answers.map(({ DatetimeAnswered }) => DatetimeAnswered)]
  const ended = toDate(reply.LastModified).getTime() + CLOCKS_APART_MS
  const isLater = times.every((time) => toDate(time).getTime() <= ended)
  return IsHandedIn && isLater && isHeld(answers) ? 'all' : 'other'
}

const markUnsent = (attemptId: number) => UserAnswer_change({ IsSynced: false }, isAnswerIn(attemptId, true))

/** Nobody calls it yet. One answer by itself. */
export const SubmitSingleAnswer = (moodle_QuizId: number, Moodle_QuestionId: number, UserAnswer: string) =>
  server.SubmitQuizAnswer({ moodle_QuizId, Moodle_QuestionId, UserAnswer })
