import { CourseLists_change, CourseLists_createorUpdate } from '@/localdb/courses'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { CourseLists } from '@/records/tables'
import { partOf } from './activities'
import { emptySince, isEmptyForLong } from './emptyLists'
import { isMine } from './mine'

/** Whether the lists of a course's chapters, quizzes and forms have come, and can be relied on. */

/** The trainee's own note. The removal of the course takes it away. */
export const noteOf = (courseId: number) =>
  store.first(CourseLists, sql`where Moodle_Course_Id = ${courseId} and ${isMine()}`)

const doubts = new Map<number, number>()

/** How often a course's lists have come into doubt. That can happen while they are being fetched. */
export const doubtsOf = (courseId: number) => doubts.get(courseId) ?? 0

/** Has everybody's lists of the course fetched again, since the server may have others by now. */
export function DoubtCourseLists(MoodleCourseId: number) {
  doubts.set(MoodleCourseId, doubtsOf(MoodleCourseId) + 1)
  CourseLists_change({ IsComplete: false }, sql`Moodle_Course_Id = ${MoodleCourseId}`)
}

/** Whether a list that has come may take the place of the stored one, which all who use the phone have. */
export function isBelieved(
  courseId: number,
  Title: string,
  list: readonly unknown[],
  stored = partOf(courseId, Title).Count,
): boolean {
  const note = noteOf(courseId)
  if (!note) return true
  // Older clients noted no time.
  const noted = new RegExp(` ${Title}(?: (\\d+))?`)
  const since = emptySince(noted.exec(note.EmptyOnce)?.[1])
  const isDoubtful = !list.length && !isEmptyForLong(since) && stored > 0
  const EmptyOnce = note.EmptyOnce.replace(noted, '') + (isDoubtful ? ` ${Title} ${since}` : '')
  if (EmptyOnce !== note.EmptyOnce) CourseLists_createorUpdate({ ...note, EmptyOnce })
  return !isDoubtful
}
