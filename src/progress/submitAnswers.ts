import { TARVO_LocalAnswer_createorUpdate } from '@/localdb/attempts'
import { orLog } from '@/platform/log'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { UserAnswer, type UserAttempt } from '@/records/tables'
import { server } from '@/service/server'
import { isMine } from '@/stored/mine'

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

/** Gives the answers that the server has accepted. */
async function send(attempt: UserAttempt, submission: Submission): Promise<UserAnswer[] | undefined> {
  if (submission.IsSubmit && !(await isHeld(attempt))) markUnsent(attempt.Id)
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
  const { IsSuccessful } = await server.SubmitQuizAnswers(inputs)
  return IsSuccessful ? answers : undefined
}

/**
 * Whether the server still has just the parts of an attempt that it got before its end. Another phone of the trainee, or a
 * first try that arrived unheard of, may have ended or changed them: the rest alone would be dropped or make a wrong result.
 */
async function isHeld({ Id, ActivityId, Moodle_CourseId }: UserAttempt): Promise<boolean> {
  const sent = answersIn(Id, true)
  if (!sent.length) return true
  const quiz = { moodle_QuizId: ActivityId, MoodleCourseId: Moodle_CourseId }
  const { UserAnswerList, IsAttemptFinished } = await server.GetQuizData(quiz)
  const held = new Map(UserAnswerList.map(({ ActivityItemId, Answer }) => [ActivityItemId, Answer]))
  const isSame = held.size === sent.length && sent.every((own) => held.get(own.ActivityItemId) === own.Answer)
  return isSame && !IsAttemptFinished
}

const markUnsent = (attemptId: number) => {
  for (const answer of answersIn(attemptId, true)) TARVO_LocalAnswer_createorUpdate({ ...answer, IsSynced: false })
}

/** Nobody calls it yet. One answer by itself. */
export const SubmitSingleAnswer = (moodle_QuizId: number, Moodle_QuestionId: number, UserAnswer: string) =>
  server.SubmitQuizAnswer({ moodle_QuizId, Moodle_QuestionId, UserAnswer })
