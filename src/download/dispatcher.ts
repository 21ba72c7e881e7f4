import {
  Sync_TARVO_Chapter_Feedback,
  Sync_TARVO_Chapter_Practice,
  Sync_TARVO_Chapter_test,
} from '@/coreservices/activityLists'
import { forms, type PartKind, practices, tests } from '@/coreservices/downloadState'
import { Sync_TARVO_FAQ } from '@/coreservices/faq'
import { isMine } from '@/coreservices/mine'
import { systemInfo } from '@/coreservices/systemInfo'
import { isStorageFull } from '@/platform/errors'
import { log } from '@/platform/log'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { UpdatelearnStatus } from '@/progress/learnStatus'
import { SyncPracticeTopScores, SyncTestTopScores } from '@/progress/topScores'
import { SyncAllMobileProgressToServer } from '@/progress/upload'
import { ActivityType, SyncUnit } from '@/records/enumerations'
import { type Sql, sql } from '@/records/sql'
import { readSyncUnit, type SyncUnitStruc } from '@/records/syncUnit'
import {
  Moodle_Chapter,
  Moodle_FeedBack_Chapter,
  Moodle_QuizChapter_Practice,
  Moodle_QuizChapter_Test,
  TARVO_LocalUserCourse,
} from '@/records/tables'
import { now } from '@/records/time'
import { CheckIfActivityIsRestricted } from '@/rules/availability'
import { StopForLackOfRoom } from './allocator'
import { FetchLateList, sequential_1_download_ChapterTitles } from './lists'
import { Sync_All_Scorm } from './packages'
import { noteRun } from './patience'
import {
  CheckIfAllScormIsLoaded,
  chaptersOf,
  emptyTests,
  missingForms,
  missingPractices,
  missingTests,
} from './presence'
import { Sync_All_FeedbackQuestions, Sync_All_PracticeQuestions, Sync_All_TestQuestions } from './quizzes'
import { TriggerOfflineDataSync } from './syncUnits'
import { NOTHING, unlessEnded, type Walked } from './walk'

interface Task {
  readonly unit: SyncUnitStruc
  readonly courseId: number
  readonly isCurrent: boolean
  /** A cancel or a removal ends the work. */
  readonly signal: AbortSignal
}

type Work = (task: Task) => Promise<Walked>

/** Work beside the downloads. Whoever ends it does not wait for the server. */
const refreshing =
  (work: (task: Task) => Promise<unknown>): Work =>
  async (task) => {
    await unlessEnded(task.signal, work(task))
    return NOTHING
  }

/** A course can get its first quiz or form after it has come onto the phone, so an empty list is fetched again. */
const afterLateList =
  (kind: PartKind, fetchList: (courseId: number) => Promise<unknown>, work: Work): Work =>
  async (task) => {
    const { courseId, signal } = task
    if (isDownloaded(courseId)) await unlessEnded(signal, FetchLateList(kind, fetchList, courseId))
    return work(task)
  }

/**
 * What each kind of unit does. Parts of a whole-course download run only for the recorded course; what a trainee asked
 * for runs in any case.
 */
const WORK: { [kind: number]: Work } = {
  [SyncUnit.chapter]: fetchLists,
  [SyncUnit.downloadAllScorm]: fetchPackages,
  [SyncUnit.download_Chapter]: ({ unit, signal }) => Sync_All_Scorm([unit.Moodle_ScormId], signal),
  [SyncUnit.questions_Practice_ALL]: afterLateList(practices, Sync_TARVO_Chapter_Practice, fetchPractices),
  [SyncUnit.questions_Test_ALL]: afterLateList(tests, Sync_TARVO_Chapter_test, fetchTests),
  [SyncUnit.questions_Feedback]: afterLateList(forms, Sync_TARVO_Chapter_Feedback, ({ unit, courseId, signal }) =>
    Sync_All_FeedbackQuestions(notYetWalked(missingForms(courseId), unit), signal),
  ),
  [SyncUnit.fAQ]: refreshing(Sync_TARVO_FAQ),
  [SyncUnit.progress]: refreshing(async () => {
    await SyncAllMobileProgressToServer()
    askForOpenedTests()
  }),
  [SyncUnit.scormProgress]: refreshing(({ courseId }) => UpdatelearnStatus(courseId)),
  [SyncUnit.topScores]: refreshing(async ({ unit }) => {
    if (!unit.IsSingleActivity) await SyncPracticeTopScores()
    await SyncTestTopScores()
  }),
}

/** The unit that goes on with a walk names the quiz or form at which it stopped. */
const notYetWalked = (ids: readonly number[], { MoodleQuizId }: SyncUnitStruc) => ids.filter((id) => id > MoodleQuizId)

async function fetchLists({ unit, courseId, isCurrent, signal }: Task) {
  const hasNews = await unlessEnded(signal, sequential_1_download_ChapterTitles(unit, isCurrent, signal))
  if (hasNews && !unit.IsSingleActivity) await askWhatIsLearned(courseId)
  return { hasNews, stoppedAt: 0 }
}

/** What the trainee learned elsewhere counts here once all packages are there, whoever has fetched them. */
async function askWhatIsLearned(MoodleCourseId: number) {
  if (!(await CheckIfAllScormIsLoaded(MoodleCourseId))) return
  TriggerOfflineDataSync({ SyncUnitId: SyncUnit.scormProgress, MoodleCourseId })
}

async function fetchPackages({ unit, courseId, isCurrent, signal }: Task) {
  if (unit.IsAuto && !isCurrent) return NOTHING
  const ids = chaptersOf(courseId, unit.TextIndex).map((chapter) => chapter.Moodle_ScormId)
  const walked = await Sync_All_Scorm(ids.slice(ids.indexOf(unit.Moodle_ScormId) + 1), signal)
  if (walked.hasNews) await askWhatIsLearned(courseId)
  return walked
}

async function fetchPractices({ unit, courseId, isCurrent, signal }: Task) {
  if (!isCurrent && !isDownloaded(courseId)) return NOTHING
  return Sync_All_PracticeQuestions(notYetWalked(missingPractices(courseId), unit), signal)
}

async function fetchTests({ unit, courseId, isCurrent, signal }: Task) {
  log.server('OfflineDataSync-alltest', `${now()} ${session.userId()}`)
  if (!isCurrent && !isDownloaded(courseId)) return NOTHING
  // Outside a download, also tests are asked for that the server has kept back until now.
  const ids = unit.IsAuto ? missingTests(courseId) : emptyTests(courseId)
  return Sync_All_TestQuestions(notYetWalked(ids, unit), signal, courseId)
}

/** What was learned offline has opened tests whose questions the server kept back until it heard of that. */
function askForOpenedTests() {
  const courses = store.numbers(sql`select Moodle_Course_Id from ${TARVO_LocalUserCourse} where IsDownloaded`)
  for (const MoodleCourseId of courses) {
    const isOpen = (id: number) => !CheckIfActivityIsRestricted(MoodleCourseId, id, ActivityType.quiz)
    if (!emptyTests(MoodleCourseId).some(isOpen)) continue
    TriggerOfflineDataSync({ SyncUnitId: SyncUnit.questions_Test_ALL, MoodleCourseId })
  }
}

/** Does the work of one unit. What a slice of two seconds leaves over follows in a unit like it. */
export async function OfflineDataSync(text: string, signal: AbortSignal) {
  const unit = readSyncUnit(text)
  const courseId = courseOf(unit)
  const isCurrent = courseId !== 0 && courseId === systemInfo().Down_Moodle_Course
  let walked = NOTHING
  try {
    walked = (await WORK[unit.SyncUnitId]?.({ unit, courseId, isCurrent, signal })) ?? NOTHING
  } catch (error) {
    // A refresh that finds no room takes nothing away from a course that is complete.
    if (!unit.IsAuto || !isStorageFull(error)) throw error
    await StopForLackOfRoom(courseId)
  } finally {
    if (unit.IsAuto && !signal.aborted) noteRun(courseId, unit.SyncUnitId, walked)
  }
  if (walked.stoppedAt)
    TriggerOfflineDataSync({ ...unit, MoodleCourseId: courseId, ...position(unit, walked.stoppedAt) })
}

const position = (unit: SyncUnitStruc, stoppedAt: number) =>
  unit.SyncUnitId === SyncUnit.downloadAllScorm ? { Moodle_ScormId: stoppedAt } : { MoodleQuizId: stoppedAt }

const isDownloaded = (courseId: number) =>
  store.exists(sql`select 1 from ${TARVO_LocalUserCourse} where Moodle_Course_Id = ${courseId} and IsDownloaded`)

/** A unit's course: its own, or that of the quiz, chapter or form that it names. */
function courseOf(unit: SyncUnitStruc): number {
  const { MoodleCourseId, MoodleQuizId, Moodle_ScormId, Moodle_FeedbackId } = unit
  const lookUps: Sql[] = [
    sql`select Moodle_Course_Id from ${Moodle_QuizChapter_Practice} where Moodle_QuizId = ${MoodleQuizId}`,
    sql`select Moodle_Course_Id from ${Moodle_QuizChapter_Test} where Moodle_QuizId = ${MoodleQuizId} and ${isMine()}`,
    sql`select Moodle_Course_Id from ${Moodle_Chapter} where Moodle_ScormId = ${Moodle_ScormId}`,
    sql`select Moodle_Course_Id from ${Moodle_FeedBack_Chapter} where Moodle_FeedBack_Id = ${Moodle_FeedbackId}`,
    // Some units name the course itself there.
    sql`select Moodle_Course_Id from ${TARVO_LocalUserCourse} where Moodle_Course_Id = ${Moodle_FeedbackId}`,
  ]
  return lookUps.reduce((found, lookUp) => found || store.number(lookUp), MoodleCourseId)
}
