import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { giveWay } from '@/platform/turns'
import { ActivityType } from '@/records/enumerations'
import { LearnProgress, LocalAnswer } from '@/records/progress'
import { oneOf, sql } from '@/records/sql'
import { UserAnswer, UserAttempt } from '@/records/tables'
import { server } from '@/service/server'
import { isMine } from '@/stored/mine'
import { changeAttempt, RemoveInvalidAttempts } from './attempts'
import { SubmitFeedback } from './feedback'
import { sharing } from './sharing'

/**
 * What the trainee has finished and the server has not accepted yet, also in courses that have left the phone. Only a
 * quiz has a result without answers, when its time ran.
 */
export const unsentAttempts = () =>
  store.all(
    UserAttempt,
    sql`where ${isMine()} and (IsDone or (IsHandedIn and ActivityTypeId = ${ActivityType.feedback})) and not IsSynced
        and (ActivityTypeId = ${ActivityType.quiz} or Id in (select UserAttemptId from ${UserAnswer})) order by Id`,
  )

export const hasUnsentWork = (): boolean => unsentAttempts().length > 0

/** Whether there is work that the server has not refused before, as it does for good when it has deleted a quiz. */
export const hasNewWork = (): boolean => unsentAttempts().some(({ IsRefused }) => !IsRefused)

/** By login. A retest can ask for an upload while one runs in the background. */
const uploading = sharing<void>()

/** Sends the trainee's finished work, and marks what the server accepts. The rest goes up with the next upload. */
export const SyncAllMobileProgressToServer = () => uploading(session.generation(), upload)

async function upload() {
  RemoveInvalidAttempts()
  const checkUser = session.watch()
  const ofKind = (kind: number) => unsentAttempts().filter(({ ActivityTypeId }) => ActivityTypeId === kind)
  const forms = ofKind(ActivityType.feedback)
  for (const { ActivityId, Id } of forms) {
    await SubmitFeedback(ActivityId, Id)
    // The rest would go up as the work of whoever has logged in meanwhile.
    checkUser()
  }

  const chapters = ofKind(ActivityType.scorm)
  const quizzes = ofKind(ActivityType.quiz)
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

/** In one step for so many, since each step has to reach the disk. */
const STEP = 20

/** What an ended app leaves unmarked goes up again. */
async function mark(change: Partial<UserAttempt>, attempts: readonly UserAttempt[]) {
  for (let at = 0; at < attempts.length; at += STEP) {
    store.atomically(() => {
      for (const { Id } of attempts.slice(at, at + STEP)) changeAttempt(Id, change)
    })
    await giveWay()
  }
}
