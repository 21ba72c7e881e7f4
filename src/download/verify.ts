import {
  ChapterDownloaded,
  ChapterDownloadedFail,
  FeedbackDownloaded,
  FeedbackDownloading,
  FeedbackDownloadingFail,
  PracticeDownloaded,
  PracticeDownloadFail,
  PracticeDownloading,
  TestDownloaded,
  TestDownloading,
  TestDownloadingFail,
} from '@/coreservices/downloadState'
import { isMine } from '@/coreservices/mine'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import {
  Moodle_FeedBack_Chapter,
  Moodle_QuizChapter_Practice,
  Moodle_QuizChapter_Test,
  TARVO_LocalUserCourse,
} from '@/records/tables'
import { chaptersOf, isLaunchable, missingForms, missingPractices, missingTests } from './presence'

/** Sets the download state of each part of a course to what is really on the phone. */
export async function CheckifComplete(courseId: number) {
  const ofCourse = sql`Moodle_Course_Id = ${courseId}`
  const isDownloading = store.exists(sql`select 1 from ${TARVO_LocalUserCourse} where ${ofCourse} and IsDownloading`)
  store.atomically(() => {
    const set = (ids: number[], missing: number[], there: Setter, onItsWay: Setter, gone: Setter) => {
      for (const id of ids) (missing.includes(id) ? (isDownloading ? onItsWay : gone) : there)(id)
    }
    set(
      store.numbers(sql`select distinct Moodle_QuizId from ${Moodle_QuizChapter_Practice} where ${ofCourse}`),
      missingPractices(courseId),
      PracticeDownloaded,
      PracticeDownloading,
      PracticeDownloadFail,
    )
    set(
      store.numbers(
        sql`select distinct Moodle_QuizId from ${Moodle_QuizChapter_Test} where ${ofCourse} and ${isMine()}`,
      ),
      missingTests(courseId),
      TestDownloaded,
      TestDownloading,
      TestDownloadingFail,
    )
    set(
      store.numbers(sql`select distinct Moodle_FeedBack_Id from ${Moodle_FeedBack_Chapter} where ${ofCourse}`),
      missingForms(courseId),
      FeedbackDownloaded,
      FeedbackDownloading,
      FeedbackDownloadingFail,
    )
  })
  for (const { Moodle_ScormId, ...chapter } of chaptersOf(courseId)) {
    if (await isLaunchable(chapter)) ChapterDownloaded(Moodle_ScormId)
    else if (chapter.IsDownloaded) ChapterDownloadedFail(Moodle_ScormId)
  }
}

type Setter = (id: number) => void
