import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { type Sql, sql } from '@/records/sql'
import { Moodle_Chapter, Moodle_QuizChapter_Test, UserAttempt } from '@/records/tables'
import { isMine } from '@/stored/mine'
import { learnedChapters } from './completion'

/** Whether there are such rows, and each has what the other query looks for. */
const areAll = (rows: Sql, sought: Sql) => store.exists(rows) && !store.exists(sql`${rows} and not exists(${sought})`)

const chaptersIn = (courseId: number) => sql`select 1 from ${Moodle_Chapter} where Moodle_Course_Id = ${courseId}`

export const CheckIfLearnIsRequired = (MoodleCourseId: number) =>
  store.exists(sql`${chaptersIn(MoodleCourseId)} and ISrequiredForCompletion`)

/** Whether the trainee has learned all chapters of a course; false when it has none. */
export const CheckIfLearnDone = (MoodleCourseId: number) =>
  areAll(chaptersIn(MoodleCourseId), sql`${learnedChapters()} and ActivityItemId = Moodle_ScormId`)

/** Whether the trainee is through with a course's learning. */
export const CheckIfLearnIsEnabled = (MoodleCourseId: number) =>
  !CheckIfLearnIsRequired(MoodleCourseId) || CheckIfLearnDone(MoodleCourseId)

/** Whether the trainee has passed all tests of a course; false when it has none. */
export function CheckIfTestDone(MoodleCourseId: number): boolean {
  const tests = sql`select 1 from ${Moodle_QuizChapter_Test} where Moodle_Course_Id = ${MoodleCourseId} and ${isMine()}`
  const passed = sql`select 1 from ${UserAttempt}
    where ActivityId = Moodle_QuizId and ${isMine()} and ActivityTypeId = ${ActivityType.quiz} and IsPassed`
  return areAll(tests, passed)
}
