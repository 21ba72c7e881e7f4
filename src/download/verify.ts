import { orLog } from '@/platform/log'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import {
  ChapterDownloaded,
  ChapterDownloadedFail,
  CourseDownloaded,
  chapters,
  forms,
  isCourseDownloading,
  type PartKind,
  practices,
  tests,
} from '@/stored/downloadState'
import { UpdateNextCourseDownloading } from './currentCourse'
import { chapterOf, isCourseMarked, isLaunchable, isPracticeThere, isTestThere, missingForms } from './presence'
import { isUnderWay } from './syncUnits'

/** Each check sets the download state of a part to what is really on the phone, and tells whether the part is there. */
function mark(kind: PartKind, id: number, IsExisting: boolean, IsCourseDownloading: boolean): boolean {
  const markMissing = IsCourseDownloading ? kind.downloading : kind.failed
  const set = IsExisting ? kind.downloaded : markMissing
  set(id)
  return IsExisting
}

export const CheckAndSetIfdownloadedPractice = (moodle_QuizId: number, IsCourseDownloading: boolean) =>
  mark(practices, moodle_QuizId, isPracticeThere(moodle_QuizId), IsCourseDownloading)

export const CheckIfdownloadedTest = (moodle_QuizId: number, IsCourseDownloading: boolean) =>
  mark(tests, moodle_QuizId, isTestThere(moodle_QuizId), IsCourseDownloading)

/** All forms of the course; false when it has none. */
export function CheckAndSetIfdownloadedfeedback(moodle_CourseId: number, IsCourseDownloading: boolean): boolean {
  const missing = missingForms(moodle_CourseId)
  const ids = store.numbers(forms.idsOf(moodle_CourseId))
  for (const id of ids) mark(forms, id, !missing.includes(id), IsCourseDownloading)
  return ids.length > 0 && missing.length === 0
}

/**
 * A package that is on its way stays so. One that cannot be looked at holds up no other. Several are marked in one step,
 * since each step has to reach the disk.
 */
export async function CheckAndSetIfLinkExists(...ScormIds: number[]): Promise<boolean> {
  const listed = ScormIds.flatMap((id) => chapterOf(id) ?? [])
  const found = await Promise.all(listed.map((chapter) => orLog('CheckAndSetIfLinkExists', isLaunchable(chapter))))
  store.atomically(() => {
    for (const [at, { Moodle_ScormId, IsDownloaded, Launch, Directory }] of listed.entries()) {
      if (found[at]) ChapterDownloaded(Moodle_ScormId, Launch, Directory)
      if (found[at] === false && IsDownloaded) ChapterDownloadedFail(Moodle_ScormId)
    }
  })
  return found.length > 0 && found.every(Boolean)
}

/** A kind can be on its way alone, too. */
const isComing = (courseId: number, { idsOf }: PartKind) =>
  isCourseDownloading(courseId) || (isUnderWay(courseId) && store.exists(sql`${idsOf(courseId)} and IsDownloading`))

/** Checks a course with all its parts. */
export async function CheckifComplete(courseId: number) {
  await CheckAndSetIfLinkExists(...store.numbers(chapters.idsOf(courseId)))
  store.atomically(() => {
    const arePracticesComing = isComing(courseId, practices)
    const areTestsComing = isComing(courseId, tests)
    for (const id of store.numbers(practices.idsOf(courseId))) CheckAndSetIfdownloadedPractice(id, arePracticesComing)
    for (const id of store.numbers(tests.idsOf(courseId))) CheckIfdownloadedTest(id, areTestsComing)
    CheckAndSetIfdownloadedfeedback(courseId, isComing(courseId, forms))
  })
  if (isCourseMarked(courseId)) {
    CourseDownloaded(courseId)
    UpdateNextCourseDownloading()
  }
}
