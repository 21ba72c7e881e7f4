import { isRefusal } from '@/platform/errors'
import { log, orLog } from '@/platform/log'
import { session } from '@/platform/session'
import { sharing } from '@/platform/sharing'
import { store } from '@/platform/store'
import { giveWay, hasTime } from '@/platform/turns'
import { ActivityType } from '@/records/enumerations'
import { LearnProgress, LocalAnswer } from '@/records/progress'
import { oneOf, sql } from '@/records/sql'
import { UserAnswer, UserAttempt } from '@/records/tables'
import { server } from '@/service/server'
import { isMine } from '@/stored/mine'
import { changeAttempt, RemoveInvalidAttempts } from './attempts'
import { SubmitFeedback } from './feedback'
import { findOnServer } from './submitAnswers'

/**
 * What the trainee has finished and the server has not accepted yet, also in courses that have left the phone. Only a
 * quiz has a result without answers, when its time ran.
 */
const isUnsent = () =>
  sql`${isMine()} and (IsDone or (IsHandedIn and ActivityTypeId = ${ActivityType.feedback})) and not IsSynced
      and (ActivityTypeId = ${ActivityType.quiz} or Id in (select UserAttemptId from ${UserAnswer}))`

export const unsentAttempts = () => store.all(UserAttempt, sql`where ${isUnsent()} order by Id`)

export const hasUnsentWork = (): boolean => store.exists(sql`select 1 from ${UserAttempt} where ${isUnsent()}`)

/** Whether there is work that the server has not refused before, as it does for good when it has deleted a quiz. */
export const hasNewWork = (): boolean =>
  store.exists(sql`select 1 from ${UserAttempt} where ${isUnsent()} and not IsRefused`)

/** By login. A retest can ask for an upload while one runs in the background. */
const uploading = sharing<void>()

/** Sends the trainee's finished work, and marks what the server accepts. The rest goes up with the next upload. */
export const SyncAllMobileProgressToServer = () => uploading(session.generation(), upload)

const isForm = ({ ActivityTypeId }: UserAttempt) => ActivityTypeId === ActivityType.feedback

async function upload() {
  RemoveInvalidAttempts()
  const checkUser = session.watch()
  const forms = unsentAttempts().filter(isForm)
  for (const { ActivityId, Id } of forms) {
    await SubmitFeedback(ActivityId, Id)
    // The rest would go up as the work of whoever has logged in meanwhile.
    checkUser()
  }

  const handedIn = unsentAttempts().filter((attempt) => attempt.IsHandedIn && !isForm(attempt))
  for (const quiz of handedIn) {
    const found = await orLog('GetQuizData', findOnServer(quiz))
    if (found === 'all') changeAttempt(quiz.Id, { IsSynced: true })
    checkUser()
  }

  const unsent = unsentAttempts().filter((attempt) => !isForm(attempt))
  const tests = unsent.filter(({ IsTest }) => IsTest)
  const waiting = partsOf([...unsent.filter(({ IsTest }) => !IsTest), ...bestOfEach(tests)])
  for (let part = waiting.shift(); part; part = waiting.shift()) {
    checkUser()
    const reply = await send(part)
    // A server that fails with nothing to do, too, is down.
    if (!reply && !part.length) return
    if (reply) await markAccepted(reply, part, tests)
    else waiting.unshift([], ...halvesOf(part))
  }
  const tried = [...forms, ...unsent].map(({ Id }) => Id)
  const refused = unsentAttempts().filter(({ Id, IsRefused }) => !IsRefused && tried.includes(Id))
  await mark({ IsRefused: true }, refused)
}

/** As many as the longest tests have, which go up whole. A slow line carries them within the time of a call. */
const ANSWERS_IN_A_CALL = 300

const answersOf = (attempts: readonly UserAttempt[]) =>
  sql`${UserAnswer} where UserAttemptId in ${oneOf(attempts.map(({ Id }) => Id))}`

const partsOf = (attempts: UserAttempt[]): UserAttempt[][] =>
  attempts.length < 2 || store.number(sql`select count(*) from ${answersOf(attempts)}`) <= ANSWERS_IN_A_CALL
    ? [attempts]
    : halvesOf(attempts).flatMap(partsOf)

/** A single attempt is never cut. */
function halvesOf(attempts: UserAttempt[]): UserAttempt[][] {
  const middle = Math.trunc(attempts.length / 2)
  return middle ? [attempts.slice(0, middle), attempts.slice(middle)] : []
}

const isPractice = ({ ActivityTypeId, IsTest }: UserAttempt) => ActivityTypeId === ActivityType.quiz && !IsTest

type Reply = Awaited<ReturnType<typeof server.SyncAllProgress>>

/** Gives nothing when the server was reached, and failed at these attempts. */
async function send(attempts: UserAttempt[]): Promise<Reply | undefined> {
  const results = {
    LearnList: learned(attempts),
    PracticeList: attempts.filter(isPractice).map(result),
    TestList: attempts.filter(({ IsTest }) => IsTest).map(result),
    FeedbackList: [],
  }
  try {
    const reply = await server.SyncAllProgress(results)
    return reply.ISError ? undefined : reply
  } catch (error) {
    if (!isRefusal(error)) throw error
    log.error('SyncAllProgress', error)
  }
}

function markAccepted(reply: Reply, sent: UserAttempt[], tests: UserAttempt[]) {
  const learned = reply.LearnSuccessfullList.map(({ AttemptId }) => AttemptId)
  return mark({ IsSynced: true }, [
    ...sent.filter(({ Id }) => learned.includes(Id)),
    ...sent.filter((attempt) => isPractice(attempt) && reply.PracticeSuccessfullList.includes(attempt.ActivityId)),
    ...tests.filter(({ ActivityId }) => reply.TestSuccessfullList.includes(ActivityId)),
  ])
}

const learned = (attempts: UserAttempt[]) =>
  store.all(
    LearnProgress,
    sql`select UserAttemptId, Moodle_CourseId, ActivityItemId, 1
        from ${answersOf(attempts)} and ActivityTypeId = ${ActivityType.scorm} order by Id`,
  )

/** The best attempt at a test stands for the others. */
function bestOfEach(tests: UserAttempt[]): UserAttempt[] {
  const worstFirst = [...tests].sort((a, b) => Number(a.IsPassed) - Number(b.IsPassed) || a.Score - b.Score)
  return [...new Map(worstFirst.map((test) => [test.ActivityId, test])).values()]
}

const result = ({ Id, ActivityId, IsPassed }: UserAttempt) => ({
  Moodle_QuizId: ActivityId,
  UserAttemptId: Id,
  ISpassed: IsPassed,
  LocalAnswerList: store.all(
    LocalAnswer,
    sql`select cast(ActivityItemId as text), Answer from ${UserAnswer} where UserAttemptId = ${Id} order by ActivityItemId`,
  ),
})

/**
 * As many in one step as there is time for, since each step has to reach the disk. What an ended app leaves unmarked goes
 * up again.
 */
async function mark(change: Partial<UserAttempt>, attempts: readonly UserAttempt[]) {
  const waiting = [...attempts]
  while (waiting.length) {
    store.atomically(() => {
      for (let next = waiting.shift(); next; next = hasTime() ? waiting.shift() : undefined) {
        changeAttempt(next.Id, change)
      }
    })
    await giveWay()
  }
}
