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
  work.answers.clear()
}

function takeAttempt(quizId: number, answers: LocalAnswer[], { trainee, catalogue }: Visit) {
  const work = trainee.at(quizId)
  take(work, answers)
  finish(work, [...work.answers].filter(([question, answer]) => isRight(catalogue, question, answer)).length)
}

/** Takes the finished attempts at quizzes that the server knows, and names these quizzes. */
function takeAttempts(attempts: QuizList[], visit: Visit): number[] {
  const known = attempts.filter(({ Moodle_QuizId }) => visit.catalogue.courseOfQuiz(Moodle_QuizId))
  for (const { Moodle_QuizId, LocalAnswerList } of known) {
    visit.trainee.at(Moodle_QuizId).answers.clear()
    takeAttempt(Moodle_QuizId, LocalAnswerList, visit)
  }
  return known.map(({ Moodle_QuizId }) => Moodle_QuizId)
}

function takeFeedback(formId: number, answers: LocalFeedback[], { trainee, catalogue }: Visit): boolean {
  if (!catalogue.hasForm(formId)) return false
  trainee.feedback.set(formId, [...(trainee.feedback.get(formId) ?? []), answers])
  return true
}

function learn(scormId: number, { trainee, catalogue }: Visit): boolean {
  if (!catalogue.courseOfChapter(scormId)) return false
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

  /** Only an attempt under way can be gone on with: a finished one would end the next one on the phone, too. */
  GetQuizData({ moodle_QuizId }, { trainee, catalogue }) {
    const work = trainee.at(moodle_QuizId)
    const answers = [...work.answers].map(([questionId, answer]) =>
      row(UserAnswer, {
        Userid: trainee.id,
        ActivityTypeId: ActivityType.quiz,
        ActivityId: moodle_QuizId,
        ActivityItemId: questionId,
        Moodle_CourseId: catalogue.courseOfQuiz(moodle_QuizId)?.course.Moodle_Course_Id,
        Answer: answer,
        AttemptNo: work.scores.length + 1,
        Moodle_AnswerId: chosen(catalogue, questionId, answer)?.Moodle_AnswerId,
        DatetimeAnswered: work.answeredAt,
        IsCorrectAnswer: isRight(catalogue, questionId, answer),
        IsSynced: true,
      }),
    )
    return {
      UserAnswerList: answers,
      IsAttemptFinished: answers.length === 0 && work.scores.length > 0,
      HasAnswers: answers.length > 0,
      LastModified: work.answeredAt,
    }
  },

  SubmitQuizAnswer({ moodle_QuizId, Moodle_QuestionId, UserAnswer }, { trainee }) {
    take(trainee.at(moodle_QuizId), [{ MoodleQuestionId: String(Moodle_QuestionId), MoodleAnswer: UserAnswer }])
    return {}
  },

  SubmitQuizAnswers({ LocalAnswerList, Moodle_QuizId, IsOngoing, IsSubmit }, visit) {
    if (!visit.catalogue.courseOfQuiz(Moodle_QuizId)) return { IsSuccessful: false }
    const work = visit.trainee.at(Moodle_QuizId)
    if (!IsOngoing) work.answers.clear()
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
