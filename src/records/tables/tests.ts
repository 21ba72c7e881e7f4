import { text, user } from '../columns'
import { type RowOf, table } from '../table'
import { choiceColumns, questionColumns, quizColumns } from './quizColumns'

const { Name, Moodle_Course_Id, Moodle_QuizId, IsDone, MoodleCMID, MoodleGradeItemID, ...state } = quizColumns

export const Moodle_QuizChapter_Test = table('Moodle_QuizChapter_Test', {
  ...{ Name, Moodle_Course_Id, Moodle_QuizId, IsDone },
  NoofSlots: text(),
  ...state,
  Userid: user,
  ...{ MoodleCMID, MoodleGradeItemID },
})
export type Moodle_QuizChapter_Test = RowOf<typeof Moodle_QuizChapter_Test>

export const Moodle_Question_Test = table('Moodle_Question_Test', { ...questionColumns, Userid: user })
export type Moodle_Question_Test = RowOf<typeof Moodle_Question_Test>

export const Moodle_Answer_Test = table('Moodle_Answer_Test', { ...choiceColumns, Userid: user })
export type Moodle_Answer_Test = RowOf<typeof Moodle_Answer_Test>
