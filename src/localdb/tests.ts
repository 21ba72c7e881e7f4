import { Moodle_Answer_Test, Moodle_Question_Test, Moodle_QuizChapter_Test } from '@/records/tables/tests'
import { change, clear, put, putAll, remove } from './makers'

/** Nobody calls it yet. */
export const TARVO_LocalChapter_Test_createorUpdate = put(Moodle_QuizChapter_Test)
export const TARVO_LocalChapter_Test_createorUpdateALL = putAll(Moodle_QuizChapter_Test)
export const Moodle_QuizChapter_Test_change = change(Moodle_QuizChapter_Test)
export const TARVO_DeleteLocalChapters_Test = remove(Moodle_QuizChapter_Test)
/** Nobody calls it yet. */
export const TARVO_DeleteLocalChapters_TestAll = clear(Moodle_QuizChapter_Test)

/** Nobody calls it yet. */
export const TARVO_TestQuestions_createorUpdate = put(Moodle_Question_Test)
export const TARVO_TestQuestions_createorUpdateALL = putAll(Moodle_Question_Test)
export const TARVO_DeleteLocalTestQuestions = remove(Moodle_Question_Test)
/** Nobody calls it yet. */
export const TARVO_DeleteLocalTestQuestionsALL = clear(Moodle_Question_Test)

/** Nobody calls it yet. */
export const TARVO_TestAnswers_createorUpdate = put(Moodle_Answer_Test)
export const TARVO_TestAnswers_createorUpdateALL = putAll(Moodle_Answer_Test)
export const TARVO_DeleteLocalTestAnswers = remove(Moodle_Answer_Test)
/** Nobody calls it yet. */
export const TARVO_DeleteLocalTestAnswersALL = clear(Moodle_Answer_Test)
