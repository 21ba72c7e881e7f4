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
  FailStrayParts,
} from '@/coreservices/downloadState'
import { CourseListIsAnothers } from '@/coreservices/enrolments'
import { DeletePackagesOf } from '@/coreservices/packageFolder'
import { systemInfo } from '@/coreservices/systemInfo'
import { isStorageFull } from '@/platform/errors'
import { tell } from '@/platform/events'
import { log } from '@/platform/log'
import { isOnline } from '@/platform/network'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { SyncUnit } from '@/records/enumerations'
import { type Sql, sql } from '@/records/sql'
import { TARVO_LocalUserCourse } from '@/records/tables'
import { DoubtCourseLists } from './lists'
import { isFruitless, renewPatience, takeRest, turnToTrainee } from './patience'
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

/** The network is back, or the trainee asks: a reason to try everything at once. */
export function startAfresh() {
  renewPatience()
  return ResumeDownloads()
}

/**
 * Gets the background download of a course going again, from where it is. False when something is missing of which
 * another try would bring nothing now.
 */
export async function DownloadAllocator(MoodleCourseId: number, IsSingleActivity: boolean): Promise<boolean> {
  if (!MoodleCourseId || isUnderWay(MoodleCourseId)) return true
  let isComplete = true
  for (const { unit, isStored } of KINDS) {
    if (await isStored(MoodleCourseId)) continue
    isComplete = false
    if (isFruitless(MoodleCourseId, unit)) continue
    if (unit === SyncUnit.downloadAllScorm) SyncLearnChapters(MoodleCourseId, true)
    else TriggerOfflineDataSync({ SyncUnitId: unit, MoodleCourseId, IsAuto: true, IsSingleActivity })
    return true
  }
  return isComplete
}

/**
 * Queues the download of a course's packages, and shows the chapters that lack theirs as downloading: all, or those whose
 * names contain the text.
 */
export function SyncLearnChapters(MoodleCourseId: number, IsAuto: boolean, TextIndex = '') {
  TriggerOfflineDataSync({ SyncUnitId: SyncUnit.downloadAllScorm, MoodleCourseId, IsAuto, TextIndex })
  store.atomically(() => {
    for (const chapter of chaptersOf(MoodleCourseId, TextIndex)) {
      if (!chapter.IsDownloaded) ChapterDownloading(chapter.Moodle_ScormId)
    }
  })
}

let last = Promise.resolve()

/** Marks the courses that have arrived, and goes on with the recorded one or the next. One call after another. */
export function ResumeDownloads(): Promise<void> {
  last = last.then(resume).catch((error) => {
    log.error('ResumeDownloads', error)
    takeRest(ResumeDownloads)
  })
  return last
}

/** The course if it bears the mark now: it may have been cancelled or removed while its files were looked at. */
const courseIf = (mark: Sql, courseId: number) =>
  store.first(TARVO_LocalUserCourse, sql`where Moodle_Course_Id = ${courseId} and ${mark}`)

const downloading = (courseId: number) => courseIf(sql`IsDownloading`, courseId)

async function resume() {
  // By the list of the trainee before, this one's download would seem to have been given up.
  if (!session.userId() || CourseListIsAnothers()) return
  FailStrayParts(isUnderWay)
  if (!isOnline()) return
  for (const id of store.numbers(sql`select Moodle_Course_Id from ${TARVO_LocalUserCourse} where IsDownloading`)) {
    const course = (await CheckIfAllCourseIsDownloaded(id)) && downloading(id)
    if (!course) continue
    CourseDownloaded(id)
    tell('courseDownloaded', { courseId: id })
    // What the trainee has reached elsewhere can open activities, also once there is no network.
    TriggerOfflineDataSync({ SyncUnitId: SyncUnit.topScores, IsSingleActivity: course.Type === 'singleactivity' })
  }
  await allocate()
}

/** The recorded course goes first. One that is stuck does not hold up the others. */
async function allocate() {
  turnToTrainee()
  const stuck: number[] = []
  for (;;) {
    UpdateNextCourseDownloading(stuck)
    const course = downloading(systemInfo().Down_Moodle_Course)
    if (!course) return
    if (stuck.includes(course.Moodle_Course_Id)) return rest(stuck)
    if (await DownloadAllocator(course.Moodle_Course_Id, course.Type === 'singleactivity')) return
    stuck.push(course.Moodle_Course_Id)
  }
}

/** The server may have taken away what is missing, so the lists come again after it. */
function rest(courses: readonly number[]) {
  const isStopped = takeRest(async () => {
    for (const id of courses) {
      if (!(await CheckIfAllCourseIsDownloaded(id)) && downloading(id)) DoubtCourseLists(id)
    }
    await ResumeDownloads()
  })
  if (isStopped) for (const courseId of courses) tell('downloadStopped', { courseId, isStorageFull: false })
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
  await markCancelled(MoodleCourseId)
}

async function markCancelled(courseId: number) {
  const mark = () => {
    CourseCancelDownloaded(courseId)
    UpdateNextCourseDownloading()
  }
  try {
    mark()
  } catch (error) {
    if (!isStorageFull(error)) throw error
    await DeletePackagesOf(courseId)
    mark()
  }
}

/** Ends a download for which the phone has no room: trying again would fetch the same for nothing. */
export async function StopForLackOfRoom(courseId: number) {
  try {
    await markCancelled(courseId)
  } finally {
    tell('downloadStopped', { courseId, isStorageFull: true })
  }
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
