/*
 * Builds the cards for a course's quiz list from three reads: the quizzes, the trainee's current
 * attempts at them, and the questions of those attempts. The reads cover the whole course at once
 * and are matched to each quiz in memory by Moodle_QuizId. Only a quiz with neither questions nor
 * IsDownloaded goes on to downloadOf, which looks at the download state.
 */
import { store } from '@/platform/store'
import { isRestricted } from '@/progress/quizStart'
import { type Quiz, questionsIn, resultIn } from '@/progress/quizzes'
import { ActivityType } from '@/records/enumerations'
import { oneOf, sql } from '@/records/sql'
import { UserAttempt } from '@/records/tables'
import { isQuizPassed } from '@/rules/quizzes'
import { isOffered } from '@/stored/attemptUnderWay'
import { isCourseDownloading } from '@/stored/downloadState'
import { isMine } from '@/stored/mine'
import { type QuizKindName, quizKinds } from '@/stored/quizKinds'
import { systemInfo } from '@/stored/systemInfo'

export interface QuizCard {
  readonly MoodleQuizId: number
  readonly Name: string
  /**
   * False once the current attempt has started, even if isRestricted would now hold.
   */
  readonly IsRestricted: boolean
  readonly IsPassed: boolean
  /** Of the current attempt. */
  readonly Correct: number
  /**
   * Taken from the result when there is a current attempt, else the count of the quiz's questions
   * with choices.
   */
  readonly Questions: number
  readonly Download: 'done' | 'running' | 'waiting' | 'none'
}

/** A course's quizzes of one kind, in their order. */
export function ReadQuizList(name: QuizKindName, MoodleCourseId: number): QuizCard[] {
  const kind = quizKinds[name]
  const quizzes = store.all(
    kind.quizzes,
    sql`where Moodle_Course_Id = ${MoodleCourseId} and ${kind.isShown()} and ${isOffered(sql`Moodle_QuizId`)}
        order by "Order", Id`,
  )
  const ids = quizzes.map(({ Moodle_QuizId }) => Moodle_QuizId)
  const attempts = store.all(
    UserAttempt,
    sql`where ActivityTypeId = ${ActivityType.quiz} and ActivityId in ${oneOf(ids)} and ${isMine()} and IsCurrentattempt`,
  )
  // Entries without choices are pages, so a quiz of 5 entries with 2 pages counts 3 questions.
  const questions = questionsIn(
    kind,
    ids,
    attempts.map(({ Id }) => Id),
  ).filter(({ HasChoices }) => HasChoices)
  return quizzes.map((quiz) => {
    const own = questions.filter(({ Moodle_QuizId }) => Moodle_QuizId === quiz.Moodle_QuizId)
    const attempt = attempts.find(({ ActivityId }) => ActivityId === quiz.Moodle_QuizId)
    const result = attempt && resultIn(attempt, own)
    return {
      MoodleQuizId: quiz.Moodle_QuizId,
      Name: quiz.Name,
      IsRestricted: !attempt?.IsStarted && isRestricted(quiz),
      IsPassed: isQuizPassed(quiz.Moodle_QuizId),
      Correct: result?.Score ?? 0,
      Questions: result?.Questions ?? own.length,
      Download: own.length || quiz.IsDownloaded ? 'done' : downloadOf(quiz),
    }
  })
}

/** Whether a quiz that is not on the phone is on its way, or waits until something else has come. */
function downloadOf({ Moodle_QuizId, Moodle_Course_Id, IsDownloading }: Quiz): QuizCard['Download'] {
  const { Down_Moodle_Activity, Down_Moodle_ActivityType } = systemInfo()
  // The id alone is not enough, as it is compared with an activity that may be of another type.
  const isItsTurn = Down_Moodle_ActivityType === ActivityType.quiz && Down_Moodle_Activity === Moodle_QuizId
  if (IsDownloading) return isItsTurn ? 'running' : 'waiting'
  return isCourseDownloading(Moodle_Course_Id) ? 'waiting' : 'none'
}
