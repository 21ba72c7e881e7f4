import { startAfresh } from '@/download/allocator'
import { sequential_1_download_ChapterTitles } from '@/download/lists'
import { isResting } from '@/download/patience'
import {
  areAllScormMarked,
  CheckIfAllChaptersDownloaded,
  CheckIfAllPracticeIsLoaded,
  CheckIfAllTestLoaded,
  emptyForms,
  emptyPractices,
  isCourseMarked,
  isPartlyThere,
  keptBackTests,
} from '@/download/presence'
import { isUnderWay, TriggerOfflineDataSync, UploadProgress } from '@/download/syncUnits'
import { isOnline } from '@/platform/network'
import { store } from '@/platform/store'
import { ActivityType, SyncUnit } from '@/records/enumerations'
import { type Sql, sql } from '@/records/sql'
import { CheckIfActivityIsRestricted } from '@/rules/availability'
import { CheckIfLearnIsEnabled } from '@/rules/courseCompletion'
import { bestScore, isQuizPassed } from '@/rules/quizzes'
import { activitiesOf, isSingleActivity, partOf } from '@/stored/activities'
import { DoubtCourseLists } from '@/stored/courseLists'
import { forms, isCourseDownloaded, isCourseDownloading, practices, tests } from '@/stored/downloadState'
import { systemInfo } from '@/stored/systemInfo'

/** All that a course has of one kind, as one way into it. */
export interface CourseEntry {
  readonly Title: 'Learn' | 'Practice' | 'Test' | 'Feedback'
  readonly Count: number
  /** The trainee's own lists have come, so that none means none. */
  readonly IsListed: boolean
  readonly Size: number
  readonly MissingSize: number
  readonly IsDownloaded: boolean
  /** Some of it is on the phone, or all. */
  readonly IsPartlyDownloaded: boolean
  /** Some of it is on its way to the phone, or waits. */
  readonly IsDownloading: boolean
  /** None of it is being fetched now. */
  readonly IsPending: boolean
  readonly IsEnabled: boolean
}

export interface CourseOverview {
  readonly IsSingleActivity: boolean
  readonly IsDownloading: boolean
  readonly CourseIsDownloaded: boolean
  /** The trainee can open some of it, or all. */
  readonly IsPartlyThere: boolean
  /** One of the trainee's tests is not passed. */
  readonly IsTestFailed: boolean
  /** The trainee has taken one of the tests, here or elsewhere. */
  readonly IsTestTaken: boolean
  readonly entries: readonly CourseEntry[]
}

const KINDS = ['Learn', 'Practice', 'Test', 'Feedback'] as const

/** Asks the server for the course's lists if they are missing, and for what may have changed since they came. */
export async function RefreshCourse(MoodleCourseId: number) {
  if (!isOnline()) return
  // Nobody who looks at a download has to wait until it has rested.
  if (isResting() && isCourseDownloading(MoodleCourseId)) await startAfresh()
  const IsSingleActivity = isSingleActivity(MoodleCourseId)
  const isWithout = (Title: CourseEntry['Title']) => partOf(MoodleCourseId, Title).Count === 0
  // What was empty may have got its content since. Where something is on the phone, new lists would take away its marks.
  const isAnyThere = store.exists(
    sql`select 1 from ${activitiesOf(MoodleCourseId)} where IsDownloaded or IsDownloading`,
  )
  const isListed = CheckIfAllChaptersDownloaded(MoodleCourseId)
  if (isListed && !isAnyThere && KINDS.some(isWithout)) DoubtCourseLists(MoodleCourseId)
  const keptBack = keptBackTests(MoodleCourseId)
  await sequential_1_download_ChapterTitles(MoodleCourseId)
  // Nothing but these marks, which new lists lack, tells that the trainee waits for them.
  keptBack.forEach(tests.downloaded)
  // What the trainee has learned, here or elsewhere, can open tests.
  UploadProgress()
  if (!IsSingleActivity && areAllScormMarked(MoodleCourseId)) {
    TriggerOfflineDataSync({ SyncUnitId: SyncUnit.scormProgress, MoodleCourseId })
  }
  // What nobody wants on the phone does not come by a look at the screen.
  const isWanted = isCourseDownloading(MoodleCourseId) || isCourseDownloaded(MoodleCourseId)
  if (isWanted || keptBackTests(MoodleCourseId).length) {
    TriggerOfflineDataSync({ SyncUnitId: SyncUnit.questions_Test_ALL, MoodleCourseId })
  }
  const isLate = (Title: CourseEntry['Title']) =>
    !IsSingleActivity && isCourseDownloaded(MoodleCourseId) && isWithout(Title)
  if (isLate('Learn')) TriggerOfflineDataSync({ SyncUnitId: SyncUnit.downloadAllScorm, MoodleCourseId })
  if (isLate('Practice') || emptyPractices(MoodleCourseId).length) {
    TriggerOfflineDataSync({ SyncUnitId: SyncUnit.questions_Practice_ALL, MoodleCourseId })
  }
  if (isLate('Feedback') || emptyForms(MoodleCourseId).length) {
    TriggerOfflineDataSync({ SyncUnitId: SyncUnit.questions_Feedback, Moodle_FeedbackId: MoodleCourseId })
  }
  if (CheckIfAllPracticeIsLoaded(MoodleCourseId) && CheckIfAllTestLoaded(MoodleCourseId)) {
    TriggerOfflineDataSync({ SyncUnitId: SyncUnit.topScores, IsSingleActivity })
  }
}

/** What the screen of a course shows, from all that is on the phone. */
export function ReadCourse(MoodleCourseId: number): CourseOverview {
  // What the server has added to a course on the phone comes by itself, and hides nothing of the rest meanwhile.
  const isGrowing = isCourseDownloaded(MoodleCourseId) && isUnderWay(MoodleCourseId)
  const CourseIsDownloaded = isGrowing || isCourseMarked(MoodleCourseId)
  const entry = (Title: CourseEntry['Title'], IsEnabled: boolean) => ({
    Title,
    ...partOf(MoodleCourseId, Title),
    IsListed: CheckIfAllChaptersDownloaded(MoodleCourseId),
    IsPending: !isBeingFetched(MoodleCourseId, Title),
    IsEnabled,
  })
  return {
    IsSingleActivity: isSingleActivity(MoodleCourseId),
    IsDownloading: isCourseDownloading(MoodleCourseId),
    CourseIsDownloaded,
    IsPartlyThere: isPartlyThere(MoodleCourseId),
    IsTestFailed: isTestFailed(MoodleCourseId),
    IsTestTaken: isTestTaken(MoodleCourseId),
    entries: [
      entry('Learn', true),
      entry('Practice', isPracticeEnabled(MoodleCourseId)),
      entry('Test', isTestEnabled(MoodleCourseId)),
      entry('Feedback', isFeedbackEnabled(MoodleCourseId)),
    ],
  }
}

function isBeingFetched(courseId: number, Title: string) {
  const { Down_Moodle_Activity, Down_Moodle_ActivityType } = systemInfo()
  return store.exists(sql`
    select 1 from ${activitiesOf(courseId)} where Title = ${Title} and IsDownloading
      and Kind = ${Down_Moodle_ActivityType} and Activity = ${Down_Moodle_Activity}`)
}

/** Whether the rules let the trainee into one of these activities. */
const isAnyOpen = (courseId: number, kind: number, ids: Sql) =>
  store.numbers(ids).some((id) => !CheckIfActivityIsRestricted(courseId, id, kind))

const isPracticeEnabled = (id: number) => isAnyOpen(id, ActivityType.quiz, practices.idsOf(id))

const isFeedbackEnabled = (id: number) => isAnyOpen(id, ActivityType.feedback, forms.idsOf(id))

const isTestEnabled = (id: number) =>
  isSingleActivity(id) || CheckIfLearnIsEnabled(id) || isAnyOpen(id, ActivityType.quiz, tests.idsOf(id))

const isTestFailed = (id: number) => !store.numbers(tests.idsOf(id)).every(isQuizPassed)

const isTestTaken = (id: number) => store.numbers(tests.idsOf(id)).some((test) => bestScore(test) !== undefined)
