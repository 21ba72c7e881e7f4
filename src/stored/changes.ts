import { TARVO_LocalUserCourse_change } from '@/localdb/courses'
import { Moodle_FeedBack_Chapter_change } from '@/localdb/feedback'
import { Moodle_Chapter_change, UserScormProgress_change } from '@/localdb/learning'
import { Moodle_QuizChapter_Practice_change } from '@/localdb/practice'
import { Moodle_QuizChapter_Test_change } from '@/localdb/tests'
import { type Sql, sql } from '@/records/sql'
import { Moodle_Chapter } from '@/records/tables'
import { isMine } from './mine'

/**
 * Changes some columns of the stored rows that an id finds: one package or quiz can stand in several places. Where there
 * is no row, nothing is written. A condition leaves out some of the places.
 */
const changer =
  <Change>(write: (change: Change, where: Sql) => void, find: (id: number) => Sql) =>
  (id: number, change: Change, among = sql`true`) =>
    write(change, sql`${find(id)} and ${among}`)

export const changeCourse = changer(TARVO_LocalUserCourse_change, (id) => sql`Moodle_Course_Id = ${id}`)
export const changeChapter = changer(Moodle_Chapter_change, (id) => sql`Moodle_ScormId = ${id}`)
export const changeFirstChapter = changer(
  Moodle_Chapter_change,
  (courseId) => sql`Id = (select Id from ${Moodle_Chapter} where Moodle_Course_Id = ${courseId} order by Name limit 1)`,
)
/** Whoever's they are. */
export const changeLaunchPages = changer(UserScormProgress_change, (id) => sql`Moodle_ScormId = ${id}`)
export const changePractice = changer(Moodle_QuizChapter_Practice_change, (id) => sql`Moodle_QuizId = ${id}`)
export const changeTest = changer(Moodle_QuizChapter_Test_change, (id) => sql`Moodle_QuizId = ${id} and ${isMine()}`)
export const changeFeedback = changer(Moodle_FeedBack_Chapter_change, (id) => sql`Moodle_FeedBack_Id = ${id}`)
