import { CourseLists_change, CourseLists_createorUpdate } from '@/localdb/courses'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { CourseLists } from '@/records/tables'
import { partOf } from './activities'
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

/**
 * Whether a list that has come may take the place of the stored one. An answer can come empty by mistake, and would take
 * away what all who use the phone have: it counts when the next one is empty, too.
 */
export function isBelieved(
  courseId: number,
  Title: string,
  list: readonly unknown[],
  stored = partOf(courseId, Title).Count,
): boolean {
  const note = noteOf(courseId)
  if (!note) return true
  const wasEmpty = note.EmptyOnce.includes(Title)
  const isDoubtful = !list.length && !wasEmpty && stored > 0
  if (isDoubtful) CourseLists_createorUpdate({ ...note, EmptyOnce: `${note.EmptyOnce} ${Title}` })
  else if (wasEmpty) CourseLists_createorUpdate({ ...note, EmptyOnce: note.EmptyOnce.replace(` ${Title}`, '') })
  return !isDoubtful
}
