/*
 * Removes the stored rows of a course, quiz or form, with one exported function for each kind of
 * row. Each is built by purge, which looks up the matching row ids when it is called and hands
 * them one by one to the table's own delete. To clear a quiz, a caller runs the functions for its
 * choices and explanations first and the one for its questions last. The stray variants work the
 * other way round: they find what is left over once questions have gone.
 */
import { TARVO_LocalUserTopscore_Delete } from '@/localdb/attempts'
import {
  TARVO_DeleteLocalChapters_FeedBack,
  TARVO_DeleteLocalFeedbackAnswers,
  TARVO_DeleteLocalFeedbackQuestions,
} from '@/localdb/feedback'
import { TARVO_DeleteLocalChapters } from '@/localdb/learning'
import {
  TARVO_Question_Feedback as deleteExplanation,
  TARVO_DeleteLocalChapters_Practice,
  TARVO_DeleteLocalPracticeAnswers,
  TARVO_DeleteLocalPracticeQuestions,
} from '@/localdb/practice'
import {
  TARVO_DeleteLocalChapters_Test,
  TARVO_DeleteLocalTestAnswers,
  TARVO_DeleteLocalTestQuestions,
} from '@/localdb/tests'
import { store } from '@/platform/store'
import { oneOf, type Sql, sql } from '@/records/sql'
import type { Table } from '@/records/table'
import {
  Moodle_Answer_Practice,
  Moodle_Answer_Test,
  Moodle_Chapter,
  Moodle_FeedBack_Answer,
  Moodle_FeedBack_Chapter,
  Moodle_FeedBack_Question,
  Moodle_Question_Practice,
  Moodle_Question_Test,
  Moodle_QuizChapter_Practice,
  Moodle_QuizChapter_Test,
  TARVO_Question_Feedback,
  TARVO_TopScores,
} from '@/records/tables'
import { isMine } from './mine'

/**
 * Deletes what a course, quiz or form has in one table. Of per-user tables only the logged-in user's rows go.
 * "Answers" are the choices of questions, never what a trainee answered. They are found through the stored questions,
 * so they go before those.
 */
const purge =
  <Key>(table: Table, remove: (id: number) => void, condition: (key: Key) => Sql) =>
  (key: Key) => {
    // The ids are read in full before the first row goes, so deleting cannot disturb the search.
    // Where nothing matches, nothing is deleted.
    for (const id of store.numbers(sql`select Id from ${table} where ${condition(key)}`)) remove(id)
  }

const ofCourse = (courseId: number) => sql`Moodle_Course_Id = ${courseId}`
const ofQuiz = (quizId: number) => sql`Moodle_QuizId = ${quizId}`
const questionsOf = (table: Table, quizId: number) =>
  sql`(select Moodle_QuestionId from ${table} where ${ofQuiz(quizId)})`

/**
 * DeletePackagesOf reads the folder names from these rows, so it has to run before this;
 * afterwards it would find no package of the course.
 */
export const Delete_LocalChapter = purge(Moodle_Chapter, TARVO_DeleteLocalChapters, ofCourse)

export const Delete_LocalChapter_Practice = purge(
  Moodle_QuizChapter_Practice,
  TARVO_DeleteLocalChapters_Practice,
  ofCourse,
)
export const Delete_LocalQuestion_Practice = purge(Moodle_Question_Practice, TARVO_DeleteLocalPracticeQuestions, ofQuiz)
export const Delete_LocalAnswer_Practice = purge(
  Moodle_Answer_Practice,
  TARVO_DeleteLocalPracticeAnswers,
  (quizId: number) => sql`Moodle_QuestionId in ${questionsOf(Moodle_Question_Practice, quizId)}`,
)
/**
 * The explanation's Moodle_Question_Practice_Id is matched against the question's
 * Moodle_QuestionId, not against the Id of its row.
 */
export const Delete_LocalChapter_Practice_Feedback = purge(
  TARVO_Question_Feedback,
  deleteExplanation,
  (quizId: number) => sql`Moodle_Question_Practice_Id in ${questionsOf(Moodle_Question_Practice, quizId)}`,
)

export const Delete_LocalChapter_Test = purge(
  Moodle_QuizChapter_Test,
  TARVO_DeleteLocalChapters_Test,
  (courseId: number) => sql`${ofCourse(courseId)} and ${isMine()}`,
)
export const Delete_LocalQuestion_Test = purge(
  Moodle_Question_Test,
  TARVO_DeleteLocalTestQuestions,
  (quizId: number) => sql`${ofQuiz(quizId)} and ${isMine()}`,
)
/**
 * The subquery does not ask whose question it is. If trainees A and B both have quiz 7 and A is
 * logged in, it finds B's questions too, but the last condition leaves B's choices alone.
 */
export const Delete_LocalAnswer_Test = purge(
  Moodle_Answer_Test,
  TARVO_DeleteLocalTestAnswers,
  (quizId: number) => sql`Moodle_QuestionId in ${questionsOf(Moodle_Question_Test, quizId)} and ${isMine()}`,
)

export const Delete_LocalChapter_Feedback = purge(Moodle_FeedBack_Chapter, TARVO_DeleteLocalChapters_FeedBack, ofCourse)
export const Delete_LocalQuestion_FeedBack = purge(
  Moodle_FeedBack_Question,
  TARVO_DeleteLocalFeedbackQuestions,
  (formId: number) => sql`Moodle_FeedBack_Id = ${formId}`,
)
export const Delete_LocalAnswer_Feedback = purge(
  Moodle_FeedBack_Answer,
  TARVO_DeleteLocalFeedbackAnswers,
  (formId: number) =>
    sql`Moodle_FeedbackItemId in (
      select Moodle_FeedbackItemId from ${Moodle_FeedBack_Question} where Moodle_FeedBack_Id = ${formId})`,
)

/** A question can stand in quizzes of several courses. What belongs to it goes when none of them has it any more. */
export const DeleteStrayPracticeChoices = purge<void>(
  Moodle_Answer_Practice,
  TARVO_DeleteLocalPracticeAnswers,
  () => sql`Moodle_QuestionId not in (select Moodle_QuestionId from ${Moodle_Question_Practice})`,
)
/**
 * With no practice question stored the subquery is empty, so the condition holds for every row and
 * all explanations go.
 */
export const DeleteStrayExplanations = purge<void>(
  TARVO_Question_Feedback,
  deleteExplanation,
  () => sql`Moodle_Question_Practice_Id not in (select Moodle_QuestionId from ${Moodle_Question_Practice})`,
)
/**
 * The inner isMine stops another trainee's copy of a question from keeping this one's choices; the
 * outer one spares that trainee's choices.
 */
export const DeleteStrayTestChoices = purge<void>(
  Moodle_Answer_Test,
  TARVO_DeleteLocalTestAnswers,
  () =>
    sql`Moodle_QuestionId not in (select Moodle_QuestionId from ${Moodle_Question_Test} where ${isMine()}) and ${isMine()}`,
)

/**
 * Takes quiz ids, not a course, so ids that come from the quiz tables must be collected before
 * those rows are purged.
 */
export const DeleteLocalTopScores = purge(
  TARVO_TopScores,
  TARVO_LocalUserTopscore_Delete,
  (quizIds: readonly number[]) => sql`Moodle_QuizId in ${oneOf(quizIds)} and ${isMine()}`,
)
