import { store } from '@/platform/store'
import { enumeration, long, record } from '@/records/columns'
import { ActivityType } from '@/records/enumerations'
import { type Sql, sql } from '@/records/sql'
import type { RowOf } from '@/records/table'
import {
  Moodle_Chapter,
  Moodle_FeedBack_Chapter,
  Moodle_QuizChapter_Practice,
  Moodle_QuizChapter_Test,
  UserAnswer,
  UserAttempt,
} from '@/records/tables'
import { isMine } from '@/stored/mine'
import { bestScore, isQuizPassed } from './quizzes'

/** The ids of the chapters that the trainee has learned. */
export const learnedChapters = (): Sql => sql`
  select ActivityItemId from ${UserAnswer}
  where ${isMine()} and ActivityTypeId = ${ActivityType.scorm} and IsCorrectAnswer`

export const isLearned = (chapter: number) => store.exists(sql`${learnedChapters()} and ActivityItemId = ${chapter}`)

const Activity = record({ kind: enumeration, id: long })

/** Course modules are numbered across all kinds of activity. */
function activityOf(module: number) {
  const isModule = sql`MoodleCMID = ${String(module)}`
  return store.first(
    Activity,
    sql`select ${ActivityType.scorm}, Moodle_ScormId from ${Moodle_Chapter} where ${isModule}
      union all select ${ActivityType.quiz}, Moodle_QuizId from ${Moodle_QuizChapter_Practice} where ${isModule}
      union all select ${ActivityType.quiz}, Moodle_QuizId from ${Moodle_QuizChapter_Test} where ${isModule}
      union all select ${ActivityType.feedback}, Moodle_FeedBack_Id from ${Moodle_FeedBack_Chapter} where ${isModule}`,
  )
}

/** Whether the trainee has brought a course module to this state; one that is not on the phone is in none. */
export function EvaluateState(module: number, state: number): boolean {
  const activity = activityOf(module)
  return activity !== undefined && statesOf(activity).includes(state)
}

const INCOMPLETE = 0
const COMPLETE = 1
const PASSED = 2
const FAILED = 3

function statesOf({ kind, id }: RowOf<typeof Activity>): number[] {
  if (kind === ActivityType.quiz) return quizStates(id)
  if (kind === ActivityType.feedback) return [isFormDone(id) ? COMPLETE : INCOMPLETE]
  // A learned chapter has no mark, so whichever is asked for is right.
  return isLearned(id) ? [COMPLETE, PASSED, FAILED] : [INCOMPLETE]
}

const quizStates = (id: number): number[] =>
  bestScore(id) === undefined ? [INCOMPLETE] : [COMPLETE, isQuizPassed(id) ? PASSED : FAILED]

/** Whether the trainee has sent, or finished offline, a feedback form. */
export const isFormDone = (id: number) =>
  store.exists(sql`select 1 from ${UserAttempt}
    where ${isMine()} and ActivityTypeId = ${ActivityType.feedback} and ActivityId = ${id} and IsDone`)
