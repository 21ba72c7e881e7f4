import { Moodle_FeedBack_Answer, Moodle_FeedBack_Chapter, Moodle_FeedBack_Question } from '@/records/tables/feedback'
import { change, put, putAll, remove } from './makers'

/** Nobody calls it yet. */
export const TARVO_LocalChapter_FeedBack_reateorUpdate = put(Moodle_FeedBack_Chapter)
export const TARVO_LocalChapter_FeedBack_reateorUpdateALL = putAll(Moodle_FeedBack_Chapter)
export const Moodle_FeedBack_Chapter_change = change(Moodle_FeedBack_Chapter)
export const TARVO_DeleteLocalChapters_FeedBack = remove(Moodle_FeedBack_Chapter)

export const TARVO_FeedbackQuestions_createorUpdate = put(Moodle_FeedBack_Question)
export const TARVO_FeedbackQuestions_createorUpdateALL = putAll(Moodle_FeedBack_Question)
export const TARVO_DeleteLocalFeedbackQuestions = remove(Moodle_FeedBack_Question)

export const TARVO_Feedback_Answers_createorUpdateALL = putAll(Moodle_FeedBack_Answer)
export const TARVO_DeleteLocalFeedbackAnswers = remove(Moodle_FeedBack_Answer)
