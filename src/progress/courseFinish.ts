import { TARVO_LocalUserCourse_StatuscreateorUpdate } from '@/localdb/courses'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { Moodle_Question_Test, TARVO_LocalCourseStatus, TARVO_LocalUserCourse } from '@/records/tables'
import { server } from '@/service/server'
import { isMine } from '@/stored/mine'

type Part = 'IsDoneOverview' | 'IsDoneProcedure' | 'FeedBackEnabled'

/**
 * Nobody calls it yet. Marks a part of a stored course as finished or not. The status row bears the id of the course's row.
 */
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

/** Nobody calls it yet. */
export const UserCourseFinishPracticeQuiz = () => server.SubmitPracticeQuiz()

/** Nobody calls it yet. The grade is the number of questions that the trainee answered correctly. */
export const UserCourseFinishTestQuiz = (Moodle_QuizId: number) =>
  server.SubmitTestQuiz({
    Moodle_QuizId,
    Grade: store.number(
      sql`select count(*) from ${Moodle_Question_Test}
          where Moodle_QuizId = ${Moodle_QuizId} and ${isMine()} and IsAnsweredCorrectly`,
    ),
  })
