import { store } from '@/platform/store'
import { boolean, integer, long, record, text } from '@/records/columns'
import { ActivityType } from '@/records/enumerations'
import { oneOf, sql } from '@/records/sql'
import type { RowOf } from '@/records/table'
import { type Moodle_QuizChapter_Practice, UserAnswer, UserAttempt } from '@/records/tables'
import { resultOf } from '@/rules/quizzes'
import { isMine } from '@/stored/mine'
import { hasChoices, type QuizKind } from '@/stored/quizKinds'
import { type Activity, currentAttempt } from './attempts'

export type Quiz = Moodle_QuizChapter_Practice

/** What an address names can be gone: the course has left the phone, or another trainee has come. */
export class QuizGone extends Error {
  override name = 'QuizGone'
}

/** A quiz that has moved to another course can still stand in the old one, too. */
export const findQuiz = ({ quizzes, isShown }: QuizKind, MoodleQuizId: number): Quiz | undefined =>
  store.first(quizzes, sql`where Moodle_QuizId = ${MoodleQuizId} and ${isShown()} order by IsUnlisted, Id`)

export function quizOf(kind: QuizKind, MoodleQuizId: number): Quiz {
  const quiz = findQuiz(kind, MoodleQuizId)
  if (!quiz) throw new QuizGone(`Quiz ${MoodleQuizId} is not on this phone`)
  return quiz
}

export const activityOf = ({ Moodle_QuizId, Moodle_Course_Id }: Quiz): Activity => ({
  ActivityTypeId: ActivityType.quiz,
  ActivityId: Moodle_QuizId,
  Moodle_CourseId: Moodle_Course_Id,
})

/** The trainee's current attempt, if it is this one and not done. All others can only be looked at. */
export function openAttempt(quiz: Quiz, UserAttemptId: number): UserAttempt | undefined {
  const attempt = currentAttempt(activityOf(quiz))
  return attempt?.Id === UserAttemptId && !attempt.IsDone ? attempt : undefined
}

/** The trainee's attempt at the quiz, which may be over. */
export function attemptOf({ Moodle_QuizId }: Quiz, UserAttemptId: number): UserAttempt {
  const attempt = store.first(
    UserAttempt,
    sql`where Id = ${UserAttemptId} and ${isMine()}
        and ActivityTypeId = ${ActivityType.quiz} and ActivityId = ${Moodle_QuizId}`,
  )
  if (!attempt) throw new QuizGone(`The trainee has no attempt ${UserAttemptId} at quiz ${Moodle_QuizId}`)
  return attempt
}

/** A question, and what the trainee has answered to it in one attempt. */
const AttemptQuestion = record({
  Moodle_QuizId: long,
  Moodle_QuestionId: long,
  Order: integer,
  /** Without choices it is a page that only tells something. */
  HasChoices: boolean,
  Answer: text(),
  Moodle_AnswerId: long,
  IsCorrectAnswer: boolean,
})
export type AttemptQuestion = RowOf<typeof AttemptQuestion>

/** The questions of these quizzes in their order, with what the trainee has answered in these attempts. */
export const questionsIn = (
  kind: QuizKind,
  quizIds: readonly number[],
  attemptIds: readonly number[],
): AttemptQuestion[] =>
  store.all(
    AttemptQuestion,
    sql`select question.Moodle_QuizId, question.Moodle_QuestionId, question."Order",
          ${hasChoices(kind)}, answer.Answer, answer.Moodle_AnswerId, answer.IsCorrectAnswer
        from (select * from ${kind.questions} where Moodle_QuizId in ${oneOf(quizIds)} and ${kind.isShown()}) question
        left join (select * from ${UserAnswer} where ${isMine()} and ActivityTypeId = ${ActivityType.quiz}
                   and UserAttemptId in ${oneOf(attemptIds)}) answer
          on answer.ActivityId = question.Moodle_QuizId and answer.ActivityItemId = question.Moodle_QuestionId
        order by question.Moodle_QuizId, question."Order", question.Id`,
  )

export const isUnanswered = ({ HasChoices, Answer }: AttemptQuestion) => HasChoices && Answer === ''
export const isRight = ({ HasChoices, Answer, IsCorrectAnswer }: AttemptQuestion) =>
  HasChoices && Answer !== '' && IsCorrectAnswer

/**
 * The result of an attempt: so far, or as it stood at its end. What an older client ended does not tell its measure, and a
 * pass mark that the service has lowered since counts here, too.
 */
export function resultIn(attempt: UserAttempt, questions: readonly AttemptQuestion[]) {
  const { ActivityId, IsDone, IsPassed, Score, Questions } = attempt
  if (!IsDone) return resultOf(ActivityId, questions.filter(isRight).length)
  if (IsPassed && Questions) return attempt
  const today = resultOf(ActivityId, Score)
  if (Questions && !(today.IsPassed && today.Questions === Questions)) return attempt
  return { ...today, IsPassed: IsPassed || today.IsPassed }
}
