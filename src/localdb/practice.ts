import {
  Moodle_Answer_Practice,
  Moodle_Question_Practice,
  Moodle_QuizChapter_Practice,
  TARVO_Question_Feedback as TARVO_Question_Feedback_Table,
} from '@/records/tables/practice'
import { change, clear, put, putAll, remove } from './makers'

/** Nobody calls it yet. */
export const TARVO_LocalChapter_Practice_createorUpdate = put(Moodle_QuizChapter_Practice)
export const TARVO_LocalChapter_Practice_createorUpdateALL = putAll(Moodle_QuizChapter_Practice)
export const Moodle_QuizChapter_Practice_change = change(Moodle_QuizChapter_Practice)
export const TARVO_DeleteLocalChapters_Practice = remove(Moodle_QuizChapter_Practice)
/** Nobody calls it yet. */
export const TARVO_DeleteLocalChapters_PracticeAll = clear(Moodle_QuizChapter_Practice)

/** Nobody calls it yet. */
export const TARVO_PracticeQuestions_createorUpdate = put(Moodle_Question_Practice)
export const TARVO_PracticeQuestions_createorUpdateALL = putAll(Moodle_Question_Practice)
export const TARVO_DeleteLocalPracticeQuestions = remove(Moodle_Question_Practice)
/** Nobody calls it yet. */
export const TARVO_DeleteLocalPracticeQuestionsALL = clear(Moodle_Question_Practice)

/** Nobody calls it yet. */
export const TARVO_PracticeAnswers_createorUpdate = put(Moodle_Answer_Practice)
export const TARVO_PracticeAnswers_createorUpdateALL = putAll(Moodle_Answer_Practice)
export const TARVO_DeleteLocalPracticeAnswers = remove(Moodle_Answer_Practice)
/** Nobody calls it yet. */
export const TARVO_DeleteLocalPracticeAnswersALL = clear(Moodle_Answer_Practice)

/** Nobody calls it yet. */
export const TARVO_Question_Feedback_createorUpdate = put(TARVO_Question_Feedback_Table)
export const TARVO_Question_Feedback_createorUpdateALL = putAll(TARVO_Question_Feedback_Table)
export const TARVO_Question_Feedback = remove(TARVO_Question_Feedback_Table)
/** Nobody calls it yet. */
export const TARVO_Question_FeedbackALL = clear(TARVO_Question_Feedback_Table)
