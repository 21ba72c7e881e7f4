import { mdl_course_modules } from '@/records/learningServer/tables'
import { row } from '../content/rows'
import { Refusal } from '../http'
import { isMet } from '../rules'
import type { Trainee } from '../trainee'
import type { Visit } from '../visit'
import type { Handlers } from './handler'

const SPEED_NEEDED = 64

/** The courses in the order in which the person was enrolled. */
function enrolments(userId: number, { trainee, catalogue }: Visit) {
  if (userId !== trainee.id) throw new Refusal(403, "These are another person's courses")
  return { TAVR_User_Course: [...trainee.courses].flatMap((id) => catalogue.course(id)?.course ?? []) }
}

const mine = <Row extends object>(rows: Row[], { id }: Trainee) => rows.map((row) => ({ ...row, Userid: id }))

export const courses = {
  Sync_TAVR_User_Course: ({ Userid }, visit) => enrolments(Userid, visit),
  Sync_TAVR_Test: ({ Userid }, visit) => enrolments(Userid, visit),
  GetEnrolledLastEnrollmentModification: (_, { trainee }) => ({ DateTime: trainee.enrolledAt }),

  CheckifAbletoDownload({ MoodleCourseId }, { trainee, catalogue }) {
    const id = Number(MoodleCourseId)
    const course = trainee.courses.has(id) ? catalogue.course(id) : undefined
    return { SpeedNeeded: SPEED_NEEDED, CanDownload: course !== undefined && !course.isDownloadRefused }
  },

  Sync_Availability: ({ MoodleCourseId }, { catalogue }) => ({
    ModuleAvailabilityList: catalogue.course(MoodleCourseId)?.rules ?? [],
  }),

  /** Of the activities of the trainee's courses those that have a rule. */
  GetMdlCourseModules: (_, { trainee, catalogue }) => ({
    GetMdlCourseModules: [...trainee.courses]
      .flatMap((id) => catalogue.course(id)?.modules ?? [])
      .filter(({ availability }) => availability)
      .map(({ cmId, availability }) => ({ mdl_course_modules: row(mdl_course_modules, { id: cmId, availability }) })),
  }),

  CheckAvailability: ({ Availability }, visit) => ({ ISAvailable: isMet(Availability, visit) }),

  Sync_TAVR_Chapter_ALL: ({ MoodleCourseId }, { trainee, catalogue }) => ({
    Moodle_ChapterList: (catalogue.course(MoodleCourseId)?.chapters ?? []).map((chapter) => ({
      ...chapter,
      IsRead: trainee.learned.has(chapter.Moodle_ScormId),
    })),
  }),

  Sync_TAVR_Chapter_Practice_ALL: ({ MoodleCourseId }, { catalogue }) => ({
    Moodle_Chapter_Practice: catalogue.course(MoodleCourseId)?.practices ?? [],
  }),

  Sync_TAVR_Question_Practice_ALL({ MoodleQuizId }, { catalogue }) {
    const questions = catalogue.questions(MoodleQuizId)
    return {
      Moodle_Questionlist: questions.map(({ question }) => question),
      Moodle_Question_Feedback_List: questions.map(({ explanation }) => explanation),
    }
  },

  Sync_TAVR_Answer_Practice_ALL: ({ MoodleQuestionIdList }, { catalogue }) => ({
    Moodle_AnswerList: catalogue.choices(MoodleQuestionIdList),
  }),

  Sync_TAVR_Chapter_Test_ALL: ({ MoodleCourseId }, { trainee, catalogue }) => ({
    Moodle_Chapter_Test: mine(catalogue.course(MoodleCourseId)?.tests ?? [], trainee),
  }),

  /** A test that waits for the learning part is not given out yet. */
  Sync_TAVR_Question_Test_ALL({ MoodleQuizId }, { trainee, catalogue }) {
    const course = catalogue.courseOfQuiz(MoodleQuizId)
    const isGivenOut =
      course !== undefined &&
      (!course.isLearningFirst || course.chapters.every(({ Moodle_ScormId }) => trainee.learned.has(Moodle_ScormId)))
    const questions = isGivenOut ? catalogue.questions(MoodleQuizId) : []
    return {
      Moodle_Questionlist: mine(
        questions.map(({ question }) => question),
        trainee,
      ),
      Moodle_AnswerList: mine(
        questions.flatMap(({ choices }) => choices),
        trainee,
      ),
      Issuccessfull: isGivenOut,
    }
  },

  Sync_TAVR_Answer_Test_ALL: ({ MoodleQuestionIdList }, { trainee, catalogue }) => ({
    Moodle_AnswerList: mine(catalogue.choices(MoodleQuestionIdList), trainee),
  }),

  Sync_TAVR_Chapter_Feedback: ({ Moodle_CourseId }, { catalogue }) => ({
    Moodle_Chapter_Feedback: catalogue.course(Moodle_CourseId)?.forms ?? [],
  }),

  Sync_FeedBack_Question: ({ Moodle_FeedbackId }, { catalogue }) => ({
    Moodle_FeedBack_Question: catalogue.items(Moodle_FeedbackId).map(({ item }) => item),
  }),

  Sync_Feedback_Answer_ALL: ({ MoodleFeedback_ItemIdList }, { catalogue }) => ({
    AnswerValueList: catalogue.itemChoices(MoodleFeedback_ItemIdList),
  }),
} satisfies Partial<Handlers>
