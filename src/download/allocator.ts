import { tell } from '@/platform/events'
import { log } from '@/platform/log'
import { isOnline } from '@/platform/network'
import { makeQueue } from '@/platform/queue'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { SyncUnit } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { TARVO_LocalUserCourse } from '@/records/tables'
import { CourseListIsAnothers } from '@/service/enrolments'
import { isSingleActivity } from '@/stored/activities'
import { DoubtCourseLists } from '@/stored/courseLists'
import { CourseDownloaded, FailStrayParts, isCourseDownloading } from '@/stored/downloadState'
import { systemInfo } from '@/stored/systemInfo'
import { SyncLearnChapters } from './chapters'
import { UpdateNextCourseDownloading } from './currentCourse'
import { isFruitless, renewPatience, takeRest, turnToTrainee } from './patience'
import {
  CheckIfAllChaptersDownloaded,
  CheckIfAllCourseIsDownloaded,
  CheckIfAllFeedbackLoaded,
  CheckIfAllPracticeIsLoaded,
  CheckIfAllScormIsLoaded,
  CheckIfAllTestLoaded,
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
async function DownloadAllocator(MoodleCourseId: number): Promise<boolean> {
  if (isUnderWay(MoodleCourseId)) return true
  let isComplete = true
  for (const { unit, isStored } of KINDS) {
    if (await isStored(MoodleCourseId)) continue
    isComplete = false
    if (isFruitless(MoodleCourseId, unit)) continue
    if (unit === SyncUnit.downloadAllScorm) SyncLearnChapters(MoodleCourseId, true)
    else TriggerOfflineDataSync({ SyncUnitId: unit, MoodleCourseId, IsAuto: true })
    return true
  }
  return isComplete
}

const inTurn = makeQueue()

/** Marks the courses that have arrived, and goes on with the recorded one or the next. One call after another. */
export const ResumeDownloads = (): Promise<void> =>
  inTurn(() =>
    resume().catch((error) => {
      log.error('ResumeDownloads', error)
      takeRest(ResumeDownloads)
    }),
  )

async function resume() {
  // By the list of the trainee before, this one's download would seem to have been given up.
  if (!session.userId() || CourseListIsAnothers()) return
  FailStrayParts(isUnderWay)
  if (!isOnline()) return
  for (const id of store.numbers(sql`select Moodle_Course_Id from ${TARVO_LocalUserCourse} where IsDownloading`)) {
    // It may have been cancelled or removed while its files were looked at.
    if (!(await CheckIfAllCourseIsDownloaded(id)) || !isCourseDownloading(id)) continue
    noteArrival(id)
  }
  await allocate()
}

/** All of the course is there. */
export function noteArrival(courseId: number) {
  CourseDownloaded(courseId)
  tell('courseDownloaded', { courseId })
  // What the trainee has reached elsewhere can open activities, also once there is no network.
  TriggerOfflineDataSync({ SyncUnitId: SyncUnit.topScores, IsSingleActivity: isSingleActivity(courseId) })
}

/** The recorded course goes first. One that is stuck does not hold up the others. */
async function allocate() {
  turnToTrainee()
  const stuck: number[] = []
  for (;;) {
    UpdateNextCourseDownloading(stuck)
    const { Down_Moodle_Course } = systemInfo()
    if (!Down_Moodle_Course) return
    if (stuck.includes(Down_Moodle_Course)) return rest(stuck)
    if (await DownloadAllocator(Down_Moodle_Course)) return
    stuck.push(Down_Moodle_Course)
  }
}

/** The server may have taken away what is missing, so the lists come again after it. */
function rest(courses: readonly number[]) {
  const isStopped = takeRest(async () => {
    for (const id of courses) {
      if (!(await CheckIfAllCourseIsDownloaded(id)) && isCourseDownloading(id)) DoubtCourseLists(id)
    }
    await ResumeDownloads()
  })
  tell('partStarted', {})
  if (isStopped) for (const courseId of courses) tell('downloadStopped', { courseId, isStorageFull: false })
}
