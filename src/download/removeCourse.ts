import { TARVO_LocalAnswer_Delete, TARVO_LocalAttempt_Delete } from '@/localdb/attempts'
import { CourseLists_Delete } from '@/localdb/courses'
import { isStorageFull } from '@/platform/errors'
import { makeQueue } from '@/platform/queue'
import { store } from '@/platform/store'
import { NO_BYTES } from '@/records/columns'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import {
  CourseLists,
  Moodle_Chapter,
  Moodle_QuizChapter_Practice,
  Moodle_QuizChapter_Test,
  UserAnswer,
  UserAttempt,
} from '@/records/tables'
import { changeLaunchPages } from '@/stored/changes'
import { CourseDownloadingFail, chapters, forms, practices, tests } from '@/stored/downloadState'
import { isMine } from '@/stored/mine'
import { DeletePackagesOf } from '@/stored/packageFolder'
import {
  Delete_LocalAnswer_Feedback,
  Delete_LocalChapter,
  Delete_LocalChapter_Feedback,
  Delete_LocalChapter_Practice,
  Delete_LocalChapter_Test,
  Delete_LocalQuestion_FeedBack,
  Delete_LocalQuestion_Practice,
  Delete_LocalQuestion_Test,
  DeleteLocalTopScores,
  DeleteStrayExplanations,
  DeleteStrayPracticeChoices,
  DeleteStrayTestChoices,
} from '@/stored/purges'
import { UpdateNextCourseDownloading } from './currentCourse'
import { EndSyncUnits } from './syncUnits'

/**
 * Takes a course off the phone. It stays in the list and can be downloaded again. Results that the server has not
 * accepted yet stay, and so does what other trainees did, and what another course on the phone has, too.
 */
export function RemoveCourse(Moodle_CourseId: number): Promise<void> {
  const removal = remove(Moodle_CourseId)
  return removals(() => removal)
}

const removals = makeQueue()

/** A download that begins before all of its course has gone would lose its marks. */
export const untilRemoved = () => removals(async () => {})

async function remove(Moodle_CourseId: number) {
  try {
    EndSyncUnits(Moodle_CourseId)
    // If the app is closed in the middle, what is missing then must not be fetched again.
    CourseDownloadingFail(Moodle_CourseId)
    forgetLists(Moodle_CourseId)
  } catch (error) {
    // A full phone takes no row before there is some room.
    if (!isStorageFull(error)) throw error
  }
  await RemoveLearn('', Moodle_CourseId)
  store.atomically(() => {
    RemovePractice(Moodle_CourseId)
    RemoveTest(Moodle_CourseId)
    RemoveFeedback(Moodle_CourseId)
    RemoveAnswers(Moodle_CourseId)
    CourseDownloadingFail(Moodle_CourseId)
    UpdateNextCourseDownloading()
  })
  store.keepReserve()
}

/** Returns the name of the last package's folder, or the given one where the course has no chapter. */
export async function RemoveLearn(DirectoryName: string, Moodle_CourseId: number): Promise<string> {
  const names = await DeletePackagesOf(Moodle_CourseId)
  store.atomically(() => {
    RemoveLaunchPages(Moodle_CourseId)
    Delete_LocalChapter(Moodle_CourseId)
    // Else a course without chapters would pass for one that never had any, should the app be closed now.
    forgetLists(Moodle_CourseId)
  })
  return names.at(-1) ?? DirectoryName
}

/** Nobody's lists of the course count as fetched any more. */
function forgetLists(courseId: number) {
  const notes = store.numbers(sql`select Id from ${CourseLists} where Moodle_Course_Id = ${courseId}`)
  notes.forEach(CourseLists_Delete)
}

/** The trainees' places in the packages stay, for when the course comes back. */
function RemoveLaunchPages(courseId: number) {
  for (const id of store.numbers(chapters.ownIdsOf(courseId))) changeLaunchPages(id, { HtmlBinary: NO_BYTES })
}

function RemovePractice(courseId: number) {
  const quizzes = store.numbers(practices.ownIdsOf(courseId))
  quizzes.forEach(Delete_LocalQuestion_Practice)
  DeleteStrayPracticeChoices()
  DeleteStrayExplanations()
  removeAcceptedScores(quizzes)
  Delete_LocalChapter_Practice(courseId)
}

function RemoveTest(courseId: number) {
  const quizzes = store.numbers(tests.ownIdsOf(courseId))
  quizzes.forEach(Delete_LocalQuestion_Test)
  DeleteStrayTestChoices()
  removeAcceptedScores(quizzes)
  Delete_LocalChapter_Test(courseId)
}

/** Best scores come back with the next refresh, unless the server has yet to hear of them. */
function removeAcceptedScores(quizzes: number[]) {
  const unsent = store.numbers(
    sql`select ActivityId from ${UserAttempt}
        where ${isMine()} and ActivityTypeId = ${ActivityType.quiz} and not IsSynced`,
  )
  DeleteLocalTopScores(quizzes.filter((quiz) => !unsent.includes(quiz)))
}

function RemoveFeedback(courseId: number) {
  for (const form of store.numbers(forms.ownIdsOf(courseId))) {
    Delete_LocalAnswer_Feedback(form)
    Delete_LocalQuestion_FeedBack(form)
  }
  Delete_LocalChapter_Feedback(courseId)
}

/**
 * What the server has accepted comes back with the course, except which forms are done. Here, the quizzes and chapters that
 * are still listed are those of other courses.
 */
function RemoveAnswers(courseId: number) {
  const quizzes = sql`select Moodle_QuizId from ${Moodle_QuizChapter_Practice}
    union select Moodle_QuizId from ${Moodle_QuizChapter_Test} where ${isMine()}`
  const learned = sql`select UserAttemptId from ${UserAnswer} where ActivityTypeId = ${ActivityType.scorm}
    and UserAttemptId is not null and ActivityItemId in (select Moodle_ScormId from ${Moodle_Chapter})`
  const accepted = sql`select Id from ${UserAttempt}
    where Moodle_CourseId = ${courseId} and ${isMine()} and IsSynced and (
      ActivityTypeId = ${ActivityType.quiz} and ActivityId not in (${quizzes})
      or ActivityTypeId = ${ActivityType.scorm} and Id not in (${learned}))`
  const answers = store.numbers(
    sql`select Id from ${UserAnswer} where Moodle_CourseId = ${courseId} and ${isMine()}
        and (UserAttemptId in (${accepted}) or (UserAttemptId is null and IsSynced))`,
  )
  answers.forEach(TARVO_LocalAnswer_Delete)
  store.numbers(accepted).forEach(TARVO_LocalAttempt_Delete)
}
