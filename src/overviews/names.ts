import { store } from '@/platform/store'
import { record, text } from '@/records/columns'
import { sql } from '@/records/sql'
import {
  Moodle_Chapter,
  Moodle_QuizChapter_Practice,
  Moodle_QuizChapter_Test,
  TARVO_LocalUserCourse,
} from '@/records/tables'
import { isMine } from '@/stored/mine'

const Names = record({ Course: text(), Activity: text() })

/** What a course and its chapter or quiz are called on the phone; empty for what is not there. */
export const ReadNames = (courseId: number, scormId: number, quizId: number) =>
  store.first(
    Names,
    sql`select (select CourseName from ${TARVO_LocalUserCourse} where Moodle_Course_Id = ${courseId}),
               (select Name from ${Moodle_Chapter} where Moodle_Course_Id = ${courseId} and Moodle_ScormId = ${scormId}
                union all select Name from ${Moodle_QuizChapter_Practice} where Moodle_QuizId = ${quizId}
                union all select Name from ${Moodle_QuizChapter_Test} where Moodle_QuizId = ${quizId} and ${isMine()})`,
  ) ?? Names.initial
