import { CheckIfAllChaptersDownloaded, isCourseMarked, isPartlyThere } from '@/download/presence'
import { isUnderWay } from '@/download/syncUnits'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { CheckIfActivityIsRestricted } from '@/rules/availability'
import { CheckIfLearnIsEnabled } from '@/rules/courseCompletion'
import { bestScore, isQuizPassed } from '@/rules/quizzes'
import { activitiesOf, isSingleActivity, partOf } from '@/stored/activities'
import { isBeingAnswered } from '@/stored/attemptUnderWay'
import { isCourseDownloaded, isCourseDownloading } from '@/stored/downloadState'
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

const idsOf = (courseId: number, Title: string) =>
  sql`select Activity from ${activitiesOf(courseId)} where Title = ${Title}`

/** Whether the rules let the trainee into one of these activities. A rule that closes one later does not end what has begun. */
const isAnyOpen = (courseId: number, kind: number, Title: string) =>
  store.exists(sql`${idsOf(courseId, Title)} and ${isBeingAnswered(sql`Activity`, kind)}`) ||
  store.numbers(idsOf(courseId, Title)).some((id) => !CheckIfActivityIsRestricted(courseId, id, kind))

const isPracticeEnabled = (id: number) => isAnyOpen(id, ActivityType.quiz, 'Practice')

const isFeedbackEnabled = (id: number) => isAnyOpen(id, ActivityType.feedback, 'Feedback')

const isTestEnabled = (id: number) =>
  isSingleActivity(id) || CheckIfLearnIsEnabled(id) || isAnyOpen(id, ActivityType.quiz, 'Test')

const isTestFailed = (id: number) => !store.numbers(idsOf(id, 'Test')).every(isQuizPassed)

const isTestTaken = (id: number) => store.numbers(idsOf(id, 'Test')).some((test) => bestScore(test) !== undefined)
