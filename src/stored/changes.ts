import { TARVO_LocalUserCourse_createorUpdate } from '@/localdb/courses'
import { TARVO_LocalChapter_FeedBack_reateorUpdate } from '@/localdb/feedback'
import { TARVO_CreateOrUpdateMoodle_Chapter, TARVO_CreateOrUpdateMoodle_ScormProgress } from '@/localdb/learning'
import { TARVO_LocalChapter_Practice_createorUpdate } from '@/localdb/practice'
import { TARVO_LocalChapter_Test_createorUpdate } from '@/localdb/tests'
import { store } from '@/platform/store'
import { type Sql, sql } from '@/records/sql'
import type { RowOf, Table } from '@/records/table'
import {
  Moodle_Chapter,
  Moodle_FeedBack_Chapter,
  Moodle_QuizChapter_Practice,
  Moodle_QuizChapter_Test,
  TARVO_LocalUserCourse,
  UserScormProgress,
} from '@/records/tables'
import { isMine } from './mine'

/** Rows that have these values already are not even read: a chapter's can hold megabytes. */
const lacks = (table: Table, values: object): Sql => ({
  text: `not (${Object.keys(values)
    .map((name) => `"${name}" is ?`)
    .join(' and ')})`,
  values: Object.entries(values).map(([name, value]) => table.columns[name]?.store(value) ?? null),
})

/**
 * Changes some columns of the stored rows that an id finds: one package or quiz can stand in several places. Where there
 * is no row, nothing is written. A condition leaves out some of the places.
 */
const changer =
  <T extends Table>(table: T, put: (row: RowOf<T>) => unknown, find: (id: number) => Sql) =>
  (id: number, change: Partial<RowOf<T>>, among = sql`true`) => {
    const rows = store.all(table, sql`where ${find(id)} and ${among} and ${lacks(table, change)}`) as RowOf<T>[]
    for (const row of rows) put({ ...row, ...change })
  }

export const changeCourse = changer(
  TARVO_LocalUserCourse,
  TARVO_LocalUserCourse_createorUpdate,
  (id) => sql`Moodle_Course_Id = ${id}`,
)
export const changeChapter = changer(
  Moodle_Chapter,
  TARVO_CreateOrUpdateMoodle_Chapter,
  (id) => sql`Moodle_ScormId = ${id}`,
)
export const changeFirstChapter = changer(
  Moodle_Chapter,
  TARVO_CreateOrUpdateMoodle_Chapter,
  (courseId) => sql`Id = (select Id from ${Moodle_Chapter} where Moodle_Course_Id = ${courseId} order by Name limit 1)`,
)
/** Whoever's they are. */
export const changeLaunchPages = changer(
  UserScormProgress,
  TARVO_CreateOrUpdateMoodle_ScormProgress,
  (id) => sql`Moodle_ScormId = ${id}`,
)
export const changePractice = changer(
  Moodle_QuizChapter_Practice,
  TARVO_LocalChapter_Practice_createorUpdate,
  (id) => sql`Moodle_QuizId = ${id}`,
)
export const changeTest = changer(
  Moodle_QuizChapter_Test,
  TARVO_LocalChapter_Test_createorUpdate,
  (id) => sql`Moodle_QuizId = ${id} and ${isMine()}`,
)
export const changeFeedback = changer(
  Moodle_FeedBack_Chapter,
  TARVO_LocalChapter_FeedBack_reateorUpdate,
  (id) => sql`Moodle_FeedBack_Id = ${id}`,
)
