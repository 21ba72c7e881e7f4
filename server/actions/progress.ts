import { ActivityType } from '@/records/enumerations'
import type { LocalAnswer, LocalFeedback, QuizList } from '@/records/progress'
import { UserAnswer } from '@/records/tables'
import { now } from '@/records/time'
import type { Catalogue } from '../content/catalogue'
import { row } from '../content/rows'
import type { QuizWork, Trainee } from '../trainee'
import type { Visit } from '../visit'
import type { Handlers } from './handler'

function take(work: QuizWork, answers: LocalAnswer[]) {
  for (const { MoodleQuestionId, MoodleAnswer } of answers) work.answers.set(Number(MoodleQuestionId), MoodleAnswer)
  work.answeredAt = now()
}

const chosen = (catalogue: Catalogue, questionId: number, answer: string) =>
  catalogue.choices([questionId]).find(({ Answer }) => Answer === answer)

const isRight = (catalogue: Catalogue, questionId: number, answer: string) =>
  (chosen(catalogue, questionId, answer)?.Fraction ?? 0) > 0

function finish(work: QuizWork, score: number) {
  work.scores.push(score)
  work.ended = work.answers
  work.answers = new Map()
}

function takeAttempt(quizId: number, answers: LocalAnswer[], { trainee, catalogue }: Visit) {
  const work = trainee.at(quizId)
  take(work, answers)
  finish(work, [...work.answers].filter(([question, answer]) => isRight(catalogue, question, answer)).length)
}

const isQuizOpen = (quizId: number, { catalogue, service }: Visit) =>
  catalogue.courseOfQuiz(quizId) !== undefined && !service.isClosed(ActivityType.quiz, quizId)

/** Takes the finished attempts at quizzes that the server knows, each once, and names these quizzes. */
function takeAttempts(attempts: QuizList[], visit: Visit): number[] {
  const { trainee } = visit
  const taken = attempts.filter(({ Moodle_QuizId }) => isQuizOpen(Moodle_QuizId, visit))
  for (const attempt of taken) {
    // Phones number their attempts each for itself, so the answers have to be the same, too.
    const upload = JSON.stringify(attempt)
    if (trainee.uploads.has(upload)) continue
    trainee.uploads.add(upload)
    trainee.at(attempt.Moodle_QuizId).answers.clear()
    takeAttempt(attempt.Moodle_QuizId, attempt.LocalAnswerList, visit)
  }
  return taken.map(({ Moodle_QuizId }) => Moodle_QuizId)
}

const textOf = (answers: LocalFeedback[]) =>
  JSON.stringify(answers.map(({ MoodleFeedbackItemId, Feedbackanswer }) => [MoodleFeedbackItemId, Feedbackanswer]))

/**
 * The same answers once more are those of a phone that did not hear that they were taken. It may have lost the form, and
 * with it the kinds of the questions, in between.
 */
function takeFeedback(formId: number, answers: LocalFeedback[], { trainee, catalogue, service }: Visit): boolean {
  if (!catalogue.hasForm(formId) || service.isClosed(ActivityType.feedback, formId)) return false
  const before = trainee.feedback.get(formId) ?? []
  const isRepeated = before.some((taken) => textOf(taken) === textOf(answers))
  if (!isRepeated) trainee.feedback.set(formId, [...before, answers])
  return true
}

function learn(scormId: number, { trainee, catalogue, service }: Visit): boolean {
  if (!catalogue.courseOfChapter(scormId) || service.isClosed(ActivityType.scorm, scormId)) return false
  trainee.learned.add(scormId)
  return true
}

/** The three best different scores. */
function topScores(trainee: Trainee, quizId: number) {
  const { scores } = trainee.at(quizId)
  const [Top1Score = 0, Top2Score = 0, Top3Score = 0] = [...new Set(scores)].sort((a, b) => b - a)
  return {
    Id: 0,
    UserId: trainee.id,
    Moodle_QuizId: quizId,
    Top1Score,
    Top2Score,
    Top3Score,
    AttemptsInWeb: scores.length,
  }
}

export const progress = {
  SyncProgress: ({ Moodle_Activity_Id, Status, IsQuiz }, visit) => ({
    IsSuccess: !IsQuiz && Status > 0 && learn(Moodle_Activity_Id, visit),
  }),

  UpdateMobileStatus: ({ MoodleCourseId }, { trainee, catalogue }) => ({
    ScormIdStatusList: (catalogue.course(MoodleCourseId)?.chapters ?? []).map(({ Moodle_ScormId }) => ({
      courseid: MoodleCourseId,
      ScomId: Moodle_ScormId,
      Status: trainee.learned.has(Moodle_ScormId) ? 1 : 0,
    })),
  }),

  /**
   * Only an attempt under way can be gone on with: a finished one would end the next one on the phone, too. Its answers tell
   * a phone that missed the answer to its end that it has arrived.
   */
  GetQuizData({ moodle_QuizId }, { trainee, catalogue }) {
    const work = trainee.at(moodle_QuizId)
    const HasAnswers = work.answers.size > 0
    const IsAttemptFinished = !HasAnswers && work.scores.length > 0
    const UserAnswerList = [...(HasAnswers ? work.answers : work.ended)].map(([questionId, answer]) =>
      row(UserAnswer, {
        Userid: trainee.id,
        ActivityTypeId: ActivityType.quiz,
        ActivityId: moodle_QuizId,
        ActivityItemId: questionId,
        Moodle_CourseId: catalogue.courseOfQuiz(moodle_QuizId)?.course.Moodle_Course_Id,
        Answer: answer,
        AttemptNo: work.scores.length + (HasAnswers ? 1 : 0),
        Moodle_AnswerId: chosen(catalogue, questionId, answer)?.Moodle_AnswerId,
        DatetimeAnswered: work.answeredAt,
        IsCorrectAnswer: isRight(catalogue, questionId, answer),
        IsSynced: true,
      }),
    )
    return { UserAnswerList, IsAttemptFinished, HasAnswers, LastModified: work.answeredAt }
  },

  SubmitQuizAnswer({ moodle_QuizId, Moodle_QuestionId, UserAnswer }, { trainee }) {
    take(trainee.at(moodle_QuizId), [{ MoodleQuestionId: String(Moodle_QuestionId), MoodleAnswer: UserAnswer }])
    return {}
  },

  SubmitQuizAnswers({ LocalAnswerList, Moodle_QuizId, IsOngoing, IsSubmit }, visit) {
    if (!isQuizOpen(Moodle_QuizId, visit)) return { IsSuccessful: false }
    const work = visit.trainee.at(Moodle_QuizId)
    if (!IsOngoing) work.answers.clear()
    // The rest of an attempt of which nothing is here any more: it has arrived before, and the phone missed the answer.
    else if (IsSubmit && !work.answers.size) return { IsSuccessful: true }
    if (IsSubmit) takeAttempt(Moodle_QuizId, LocalAnswerList, visit)
    else take(work, LocalAnswerList)
    return { IsSuccessful: true }
  },

  SubmitTestQuiz({ Moodle_QuizId, Grade }, { trainee }) {
    finish(trainee.at(Moodle_QuizId), Grade)
    return {}
  },

  SubmitPracticeQuiz: () => ({}),

  SubmitFeedBackData: ({ LocalFeedbackList, feedbackId }, visit) => ({
    IsSuccessful: takeFeedback(feedbackId, LocalFeedbackList, visit),
  }),

  SyncTopScore_All: ({ Moodle_QuizIdList }, { trainee }) => ({
    TARVO_TopScoresList: Moodle_QuizIdList.filter((id) => trainee.at(id).scores.length).map((id) =>
      topScores(trainee, id),
    ),
    IsSucessfull: true,
  }),

  SyncAllProgress({ LearnList, PracticeList, TestList, FeedbackList }, visit) {
    const learned = LearnList.filter(({ MoodleScromId, Status }) => Status > 0 && learn(MoodleScromId, visit))
    const practices = takeAttempts(PracticeList, visit)
    const tests = takeAttempts(TestList, visit)
    const forms = FeedbackList.filter((form) => takeFeedback(form.feedbackId, form.LocalFeedbackList, visit))
    return {
      IsSuccessfullLearn: learned.length === LearnList.length,
      IsSuccessfullPractice: practices.length === PracticeList.length,
      IsSuccessfullTest: tests.length === TestList.length,
      IsSuccessfullFeedback: forms.length === FeedbackList.length,
      ISError: false,
      LearnSuccessfullList: learned.map(({ MoodleScromId, AttemptId }) => ({ ScormId: MoodleScromId, AttemptId })),
      PracticeSuccessfullList: practices,
      TestSuccessfullList: tests,
      FeedbackSuccessfullList: forms.map(({ feedbackId }) => feedbackId),
    }
  },
} satisfies Partial<Handlers>
