/*
 * Each shape is declared once as a runtime column, and `RowOf` derives the row type of the same
 * name from it, so a changed column changes both. The item records stand above the lists built
 * from them, because `listOf` needs their value while the module loads.
 */
import { boolean, integer, listOf, long, record, text } from './columns'
import type { RowOf } from './table'

/** What the phone uploads of a trainee's work, and what the server says it has accepted. Keys are spelled as the server reads them. */

export const LocalAnswer = record({ MoodleQuestionId: text(), MoodleAnswer: text() })
export type LocalAnswer = RowOf<typeof LocalAnswer>

/**
 * Answers travel inside their attempt: they carry only a question id, as text, while the quiz and
 * attempt ids stand here once.
 */
export const QuizList = record({
  LocalAnswerList: listOf(LocalAnswer),
  Moodle_QuizId: long,
  UserAttemptId: long,
  ISpassed: boolean,
})
export type QuizList = RowOf<typeof QuizList>

export const LocalFeedback = record({ MoodleFeedbackItemId: text(), Feedbackanswer: text(), Type: integer })
export type LocalFeedback = RowOf<typeof LocalFeedback>

export const Feedbacklist = record({ LocalFeedbackList: listOf(LocalFeedback), feedbackId: long, UserAttemptId: long })
export type Feedbacklist = RowOf<typeof Feedbacklist>

export const LearnProgress = record({ AttemptId: long, MoodleCourseId: long, MoodleScromId: long, Status: integer })
export type LearnProgress = RowOf<typeof LearnProgress>

export const LearnSuccessfullist = record({ ScormId: long, AttemptId: long })
export type LearnSuccessfullist = RowOf<typeof LearnSuccessfullist>

/**
 * Its keys differ from those of `LearnProgress`, `courseid` against `MoodleCourseId`, so a row of
 * one can't stand in for the other.
 */
export const ScormStatus = record({ courseid: long, ScomId: long, Status: long })
export type ScormStatus = RowOf<typeof ScormStatus>
