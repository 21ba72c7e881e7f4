import {
  EndSyncUnits,
  SetCourseAsCurrentDownloading,
  UpdateNextCourseDownloading,
} from '@/coreservices/currentDownload'
import {
  ChapterDownloading,
  CourseCancelDownloaded,
  CourseDownloaded,
  CourseDownloading,
} from '@/coreservices/downloadState'
import { systemInfo } from '@/coreservices/systemInfo'
import { log } from '@/platform/log'
import { isOnline } from '@/platform/network'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { SyncUnit } from '@/records/enumerations'
import { type Sql, sql } from '@/records/sql'
import { TARVO_LocalUserCourse } from '@/records/tables'
import { DoubtCourseLists } from './lists'
import {
  CheckIfAllChaptersDownloaded,
  CheckIfAllCourseIsDownloaded,
  CheckIfAllFeedbackLoaded,
  CheckIfAllPracticeIsLoaded,
  CheckIfAllScormIsLoaded,
  CheckIfAllTestLoaded,
  chaptersOf,
} from './presence'
import { isUnderWay, TriggerOfflineDataSync } from './syncUnits'
import type { Walked } from './walk'

/**
 * Keeps course downloads going. Each finished unit of work leads here, and the next kind of content that is missing is
 * queued, until nothing is missing. So there is one place that decides, and no chain that could break or run in circles.
 */

/** The kinds of content in the order in which they are fetched. */
const KINDS = [
  { unit: SyncUnit.chapter, isStored: CheckIfAllChaptersDownloaded },
  { unit: SyncUnit.downloadAllScorm, isStored: CheckIfAllScormIsLoaded },
  { unit: SyncUnit.questions_Practice_ALL, isStored: CheckIfAllPracticeIsLoaded },
  { unit: SyncUnit.questions_Test_ALL, isStored: CheckIfAllTestLoaded },
  { unit: SyncUnit.questions_Feedback, isStored: CheckIfAllFeedbackLoaded },
]

const FIRST_REST_MS = 30_000

let rest = FIRST_REST_MS
let timer: ReturnType<typeof setTimeout> | undefined
/** Kinds that have brought something in the run that is going on. */
const fruitful = new Set<number>()
/** Kinds whose last full run brought nothing: they are passed over until there is a reason to try again. */
const fruitless = new Set<number>()

const subjectOf = (MoodleCourseId: number) => `${session.userId()} ${MoodleCourseId}`

let subject = ''
/** What was learnt about one trainee's course tells nothing about the next. */
function forget(next: string) {
  if (next === subject) return
  subject = next
  rest = FIRST_REST_MS
  fruitful.clear()
  fruitless.clear()
}

/** Takes note of what a run of a kind has brought; one that failed has brought nothing. */
export function noteRun(MoodleCourseId: number, kind: number, { hasNews, stoppedAt }: Walked) {
  if (subjectOf(MoodleCourseId) !== subject) return
  if (hasNews) {
    fruitful.add(kind)
    // The lists alone are no progress: they are fetched again after each rest.
    if (kind !== SyncUnit.chapter) rest = FIRST_REST_MS
  }
  if (!stoppedAt && !fruitful.delete(kind)) fruitless.add(kind)
}

function tryAgain() {
  clearTimeout(timer)
  timer = undefined
  fruitful.clear()
  fruitless.clear()
  return ResumeDownloads()
}

/** The network is back, or the trainee asks: a reason to try everything at once. */
export function startAfresh() {
  rest = FIRST_REST_MS
  return tryAgain()
}

/** Gets the background download of a course going again, from where it is. */
export async function DownloadAllocator(MoodleCourseId: number, IsSingleActivity: boolean) {
  if (!MoodleCourseId || isUnderWay(MoodleCourseId)) return
  forget(subjectOf(MoodleCourseId))
  for (const { unit, isStored } of KINDS) {
    if (fruitless.has(unit) || (await isStored(MoodleCourseId))) continue
    if (unit === SyncUnit.downloadAllScorm) return SyncLearnChapters(MoodleCourseId, true)
    return TriggerOfflineDataSync({ SyncUnitId: unit, MoodleCourseId, IsAuto: true, IsSingleActivity })
  }
  if (fruitless.size) {
    takeRest(() => {
      DoubtCourseLists(MoodleCourseId)
      return tryAgain()
    })
  }
}

function takeRest(next: () => unknown) {
  if (timer) return
  timer = setTimeout(next, rest)
  rest *= 2
}

/** Queues the download of a course's packages, and shows the chapters that lack theirs as downloading. */
export function SyncLearnChapters(MoodleCourseId: number, IsAuto: boolean) {
  TriggerOfflineDataSync({ SyncUnitId: SyncUnit.downloadAllScorm, MoodleCourseId, IsAuto })
  store.atomically(() => {
    for (const chapter of chaptersOf(MoodleCourseId)) {
      if (!chapter.IsDownloaded) ChapterDownloading(chapter.Moodle_ScormId)
    }
  })
}

let last = Promise.resolve()

/** Marks the courses that have arrived, and goes on with the recorded one or the next. One call after another. */
export function ResumeDownloads(): Promise<void> {
  last = last.then(resume).catch((error) => {
    log.error('ResumeDownloads', error)
    takeRest(tryAgain)
  })
  return last
}

/** The course if it bears the mark now: it may have been cancelled or removed while its files were looked at. */
const courseIf = (mark: Sql, courseId: number) =>
  store.first(TARVO_LocalUserCourse, sql`where Moodle_Course_Id = ${courseId} and ${mark}`)

const downloading = (courseId: number) => courseIf(sql`IsDownloading`, courseId)

async function resume() {
  if (!session.userId() || !isOnline()) return
  for (const id of store.numbers(sql`select Moodle_Course_Id from ${TARVO_LocalUserCourse} where IsDownloading`)) {
    if ((await CheckIfAllCourseIsDownloaded(id)) && downloading(id)) CourseDownloaded(id)
  }
  UpdateNextCourseDownloading()
  const course = downloading(systemInfo().Down_Moodle_Course)
  if (course) await DownloadAllocator(course.Moodle_Course_Id, course.Type === 'singleactivity')
}

/** Starts the download of a course, at once or when the one that is under way has ended. */
export async function StartCourseDownload(MoodleCourseId: number) {
  SetCourseAsCurrentDownloading(MoodleCourseId)
  CourseDownloading(MoodleCourseId)
  await startAfresh()
}

/** Ends the download of a course, also in the middle of a package. What has arrived stays on the phone. */
export async function CancelCourseDownload(MoodleCourseId: number) {
  EndSyncUnits(MoodleCourseId)
  CourseCancelDownloaded(MoodleCourseId)
  UpdateNextCourseDownloading()
}

/** Takes up again the courses that are marked as downloaded although something of them is missing. */
export async function FixUnfinishedCourses() {
  const courses = store.all(TARVO_LocalUserCourse, sql`where IsDownloaded order by CourseName`)
  for (const { Moodle_Course_Id } of courses) {
    const isComplete = await CheckIfAllCourseIsDownloaded(Moodle_Course_Id)
    if (!isComplete && courseIf(sql`IsDownloaded`, Moodle_Course_Id)) CourseDownloading(Moodle_Course_Id)
  }
  await ResumeDownloads()
}
