import { UpdateNextCourseDownloading } from '@/coreservices/currentDownload'
import {
  ChapterDownloaded,
  ChapterDownloadedFail,
  CourseDownloaded,
  forms,
  isCourseDownloading,
  type PartKind,
  practices,
  tests,
} from '@/coreservices/downloadState'
import { store } from '@/platform/store'
import { chaptersOf, isCourseMarked, isLaunchable, missingForms, missingPractices, missingTests } from './presence'

/** Sets the download state of a course and of each of its parts to what is really on the phone. */
export async function CheckifComplete(courseId: number) {
  const mark = ({ idsOf, downloading, downloaded, failed }: PartKind, missing: number[]) => {
    const markMissing = isCourseDownloading(courseId) ? downloading : failed
    for (const id of store.numbers(idsOf(courseId))) (missing.includes(id) ? markMissing : downloaded)(id)
  }
  const chapters = await Promise.all(
    chaptersOf(courseId).map(async (chapter) => ({ ...chapter, isThere: await isLaunchable(chapter) })),
  )
  store.atomically(() => {
    for (const { Moodle_ScormId, IsDownloaded, isThere } of chapters) {
      if (isThere) ChapterDownloaded(Moodle_ScormId)
      else if (IsDownloaded) ChapterDownloadedFail(Moodle_ScormId)
    }
    mark(practices, missingPractices(courseId))
    mark(tests, missingTests(courseId))
    mark(forms, missingForms(courseId))
  })
  if (isCourseMarked(courseId)) {
    CourseDownloaded(courseId)
    UpdateNextCourseDownloading()
  }
}
