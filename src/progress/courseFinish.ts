import { isMine } from '@/coreservices/mine'
import { server } from '@/coreservices/server'
import { TARVO_LocalUserCourse_StatuscreateorUpdate } from '@/localdb/courses'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { Moodle_Question_Test, TARVO_LocalCourseStatus, TARVO_LocalUserCourse } from '@/records/tables'

type Part = 'IsDoneOverview' | 'IsDoneProcedure' | 'FeedBackEnabled'

/** Marks a part of a stored course as finished or not. The status row bears the id of the course's row. */
const finish = (part: Part) => (TARVO_LocalUserCourseid: number, isDone: boolean) => {
  const ofCourse = sql`where Id = ${TARVO_LocalUserCourseid}`
  const course = store.first(TARVO_LocalUserCourse, ofCourse)
  if (!course) return
  TARVO_LocalUserCourse_StatuscreateorUpdate({
    ...store.first(TARVO_LocalCourseStatus, ofCourse),
    Id: course.Id,
    TARVO_CourseId: course.TARVO_CourseId,
    [part]: isDone,
  })
}

export const UserCourseFinishOverview = finish('IsDoneOverview')
export const UserCourseFinishProcedure = finish('IsDoneProcedure')
/** Feedback opens with the test. */
export const UserCourseFinishTest = finish('FeedBackEnabled')

export const UserCourseFinishPracticeQuiz = () => server.SubmitPracticeQuiz()

/** The grade is the number of questions that the trainee answered correctly. */
export const UserCourseFinishTestQuiz = (Moodle_QuizId: number) =>
  server.SubmitTestQuiz({
    Moodle_QuizId,
    Grade: store.number(
      sql`select count(*) from ${Moodle_Question_Test}
          where Moodle_QuizId = ${Moodle_QuizId} and ${isMine()} and IsAnsweredCorrectly`,
    ),
  })
