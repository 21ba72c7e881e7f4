import { bytes, indexed, long } from '../columns'
import { type RowOf, table } from '../table'
import { choiceColumns, questionColumns, quizColumns } from './quizColumns'

export const Moodle_QuizChapter_Practice = table('Moodle_QuizChapter_Practice', quizColumns)
export type Moodle_QuizChapter_Practice = RowOf<typeof Moodle_QuizChapter_Practice>

export const Moodle_Question_Practice = table('Moodle_Question_Practice', questionColumns)
export type Moodle_Question_Practice = RowOf<typeof Moodle_Question_Practice>

export const Moodle_Answer_Practice = table('Moodle_Answer_Practice', choiceColumns)
export type Moodle_Answer_Practice = RowOf<typeof Moodle_Answer_Practice>

export const TARVO_Question_Feedback = table('TARVO_Question_Feedback', {
  Question_Feedback: bytes,
  Moodle_Question_Practice_Id: indexed(long),
})
export type TARVO_Question_Feedback = RowOf<typeof TARVO_Question_Feedback>
