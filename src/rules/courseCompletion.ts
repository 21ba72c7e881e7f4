import { isMine } from '@/coreservices/mine'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { Moodle_Chapter, Moodle_QuizChapter_Test, UserAttempt } from '@/records/tables'
import { learnedChapters } from './completion'

/** Whether the trainee is through with a course's learning: nothing of it is required, or all of it is learned. */
export function CheckIfLearnIsEnabled(MoodleCourseId: number): boolean {
  const chapters = sql`select 1 from ${Moodle_Chapter} where Moodle_Course_Id = ${MoodleCourseId}`
  return (
    !store.exists(sql`${chapters} and ISrequiredForCompletion`) ||
    !store.exists(sql`${chapters} and not exists(${learnedChapters()} and ActivityItemId = Moodle_ScormId)`)
  )
}

/** Whether the trainee has passed all tests of a course; false when it has none. */
export function CheckIfTestDone(MoodleCourseId: number): boolean {
  const tests = sql`select 1 from ${Moodle_QuizChapter_Test} where Moodle_Course_Id = ${MoodleCourseId} and ${isMine()}`
  const passed = sql`select 1 from ${UserAttempt}
    where ActivityId = Moodle_QuizId and ${isMine()} and ActivityTypeId = ${ActivityType.quiz} and IsPassed`
  return store.exists(tests) && !store.exists(sql`${tests} and not exists(${passed})`)
}
