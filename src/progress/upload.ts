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

async function upload() {
  RemoveInvalidAttempts()
  const checkUser = session.watch()
  const forms = unsentAttempts().filter(({ ActivityTypeId }) => ActivityTypeId === ActivityType.feedback)
  for (const { ActivityId, Id } of forms) {
    await SubmitFeedback(ActivityId, Id)
    // The rest would go up as the work of whoever has logged in meanwhile.
    checkUser()
  }

  const unsent = unsentAttempts()
  const chapters = unsent.filter(({ ActivityTypeId }) => ActivityTypeId === ActivityType.scorm)
  const quizzes = unsent.filter(({ ActivityTypeId }) => ActivityTypeId === ActivityType.quiz)
  const practices = quizzes.filter(({ IsTest }) => !IsTest)
  const tests = quizzes.filter(({ IsTest }) => IsTest)
  const results = {
    LearnList: learned(chapters),
    PracticeList: await resultsOf(practices),
    TestList: await resultsOf(bestOfEach(tests)),
    FeedbackList: [],
  }
  checkUser()
  const reply = await server.SyncAllProgress(results)
  if (reply.ISError) return
  const accepted = reply.LearnSuccessfullList.map(({ AttemptId }) => AttemptId)
  await mark({ IsSynced: true }, [
    ...chapters.filter(({ Id }) => accepted.includes(Id)),
    ...practices.filter(({ ActivityId }) => reply.PracticeSuccessfullList.includes(ActivityId)),
    ...tests.filter(({ ActivityId }) => reply.TestSuccessfullList.includes(ActivityId)),
  ])
  const tried = [...forms, ...chapters, ...quizzes].map(({ Id }) => Id)
  const refused = unsentAttempts().filter(({ Id, IsRefused }) => !IsRefused && tried.includes(Id))
  await mark({ IsRefused: true }, refused)
}

const learned = (chapters: UserAttempt[]) =>
  store.all(
    LearnProgress,
    sql`select UserAttemptId, Moodle_CourseId, ActivityItemId, 1 from ${UserAnswer}
        where UserAttemptId in ${oneOf(chapters.map(({ Id }) => Id))} order by Id`,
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

/** As with `mark`, there can be hundreds, and the trainee goes on meanwhile. */
async function resultsOf(attempts: readonly UserAttempt[]) {
  const results = []
  for (const attempt of attempts) {
    results.push(result(attempt))
    await giveWay()
  }
  return results
}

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
