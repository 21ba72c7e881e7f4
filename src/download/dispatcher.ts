import { isStorageFull } from '@/platform/errors'
import { log } from '@/platform/log'
import { isOnline } from '@/platform/network'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { unlessEnded, unlessLong } from '@/platform/waits'
import { UpdatelearnStatus } from '@/progress/learnStatus'
import { SyncPracticeTopScores, SyncTestTopScores } from '@/progress/topScores'
import { SyncAllMobileProgressToServer } from '@/progress/upload'
import { ActivityType, SyncUnit } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { isOfPickedParts, readSyncUnit, type SyncUnitStruc } from '@/records/syncUnit'
import { Moodle_QuizChapter_Test } from '@/records/tables'
import { now } from '@/records/time'
import { CheckIfActivityIsRestricted } from '@/rules/availability'
import {
  Sync_TARVO_Chapter_Feedback,
  Sync_TARVO_Chapter_Practice,
  Sync_TARVO_Chapter_test,
  Sync_TARVO_LocalChapter,
} from '@/service/activityLists'
import { Sync_TARVO_FAQ } from '@/service/faq'
import { isSingleActivity } from '@/stored/activities'
import { isCourseDownloaded, isCourseDownloading } from '@/stored/downloadState'
import { isMine } from '@/stored/mine'
import { noteArrival } from './allocator'
import { StopForLackOfRoom } from './courses'
import { FetchLateList, sequential_1_download_ChapterTitles } from './lists'
import { Sync_All_Scorm } from './packages'
import { noteRun } from './patience'
import {
  CheckIfAllCourseIsDownloaded,
  CheckIfAllScormIsLoaded,
  chaptersOf,
  emptyForms,
  emptyPractices,
  emptyTests,
  keptBackTests,
  missingForms,
  missingPractices,
  missingTests,
} from './presence'
import { Sync_All_FeedbackQuestions, Sync_All_PracticeQuestions, Sync_All_TestQuestions } from './quizzes'
import { courseOf, DetermineCourse, TriggerOfflineDataSync } from './syncUnits'
import { NOTHING, type Walked } from './walk'

/** A cancel or a removal ends the work by the signal. */
type Work = (unit: SyncUnitStruc, signal: AbortSignal) => Promise<Walked>

/** Work beside the downloads, which a slow service holds up for a while only. Whoever ends it waits no longer. */
const refreshing =
  (work: (unit: SyncUnitStruc) => Promise<unknown>): Work =>
  async (unit, signal) => {
    await unlessEnded(signal, unlessLong(work(unit)))
    return NOTHING
  }

/** A course can get its first chapter, quiz or form after it has come onto the phone, so an empty list is fetched again. */
const afterLateList =
  (Title: string, fetchList: (courseId: number) => Promise<unknown>, work: Work): Work =>
  async (unit, signal) => {
    const { MoodleCourseId } = unit
    if (isCourseDownloaded(MoodleCourseId)) {
      await unlessEnded(signal, FetchLateList(Title, fetchList, MoodleCourseId))
    }
    return work(unit, signal)
  }

/** What each kind of unit does. */
const WORK: { readonly [kind: number]: Work } = {
  [SyncUnit.chapter]: fetchLists,
  [SyncUnit.downloadAllScorm]: afterLateList('Learn', Sync_TARVO_LocalChapter, fetchPackages),
  [SyncUnit.download_Chapter]: ({ Moodle_ScormId }, signal) => Sync_All_Scorm([Moodle_ScormId], signal),
  [SyncUnit.questions_Practice_ALL]: afterLateList(
    'Practice',
    Sync_TARVO_Chapter_Practice,
    fetchQuestions(missingPractices, emptyPractices, Sync_All_PracticeQuestions),
  ),
  [SyncUnit.questions_Test_ALL]: afterLateList('Test', Sync_TARVO_Chapter_test, fetchTests),
  [SyncUnit.questions_Feedback]: afterLateList(
    'Feedback',
    Sync_TARVO_Chapter_Feedback,
    fetchQuestions(missingForms, emptyForms, Sync_All_FeedbackQuestions),
  ),
  [SyncUnit.fAQ]: refreshing(Sync_TARVO_FAQ),
  [SyncUnit.progress]: refreshing(async () => {
    await SyncAllMobileProgressToServer()
    askForOpenedTests()
  }),
  [SyncUnit.scormProgress]: refreshing(({ MoodleCourseId }) => UpdatelearnStatus(MoodleCourseId)),
  [SyncUnit.topScores]: refreshing(async ({ IsSingleActivity }) => {
    if (!IsSingleActivity) await SyncPracticeTopScores()
    await SyncTestTopScores()
  }),
}

/** The unit that goes on with a walk names the quiz or form at which it stopped. */
const notYetWalked = (ids: readonly number[], { MoodleQuizId }: SyncUnitStruc) => ids.filter((id) => id > MoodleQuizId)

async function fetchLists({ MoodleCourseId }: SyncUnitStruc, signal: AbortSignal) {
  const hasNews = await unlessEnded(signal, sequential_1_download_ChapterTitles(MoodleCourseId, signal))
  if (hasNews && !isSingleActivity(MoodleCourseId)) await askWhatIsLearned(MoodleCourseId)
  return { hasNews, stoppedAt: 0 }
}

/** What the trainee learned elsewhere counts here once all packages are there, whoever has fetched them. */
async function askWhatIsLearned(MoodleCourseId: number) {
  if (!(await CheckIfAllScormIsLoaded(MoodleCourseId))) return
  TriggerOfflineDataSync({ SyncUnitId: SyncUnit.scormProgress, MoodleCourseId })
}

async function fetchPackages({ MoodleCourseId, TextIndex, Moodle_ScormId }: SyncUnitStruc, signal: AbortSignal) {
  const ids = chaptersOf(MoodleCourseId, TextIndex).map((chapter) => chapter.Moodle_ScormId)
  const walked = await Sync_All_Scorm(ids.slice(ids.indexOf(Moodle_ScormId) + 1), signal)
  if (walked.hasNews) await askWhatIsLearned(MoodleCourseId)
  return walked
}

type Listing = (courseId: number) => number[]

/** Outside a download, also what the server has kept back until now, or sent empty, is asked for. */
function fetchQuestions(missing: Listing, empty: Listing, walkAll: typeof Sync_All_TestQuestions): Work {
  return async (unit, signal) => {
    const { MoodleCourseId, IsAuto } = unit
    const ids = missing(MoodleCourseId)
    if (!IsAuto) ids.push(...empty(MoodleCourseId).filter((id) => !ids.includes(id)))
    ids.sort((one, other) => one - other)
    return walkAll(notYetWalked(ids, unit), signal, MoodleCourseId)
  }
}

function fetchTests(unit: SyncUnitStruc, signal: AbortSignal) {
  log.server('OfflineDataSync-alltest', `${now()} ${session.userId()}`)
  return fetchQuestions(missingTests, emptyTests, Sync_All_TestQuestions)(unit, signal)
}

/** What was learned offline has opened tests whose questions the server kept back until it heard of that. */
function askForOpenedTests() {
  const courses = store.numbers(
    sql`select distinct Moodle_Course_Id from ${Moodle_QuizChapter_Test} where IsDownloaded and ${isMine()}`,
  )
  for (const MoodleCourseId of courses) {
    const isOpen = (id: number) => !CheckIfActivityIsRestricted(MoodleCourseId, id, ActivityType.quiz)
    if (!keptBackTests(MoodleCourseId).some(isOpen)) continue
    TriggerOfflineDataSync({ SyncUnitId: SyncUnit.questions_Test_ALL, MoodleCourseId })
  }
}

/** A course can also come part by part. */
async function noteLastPart(courseId: number, signal: AbortSignal) {
  if (isCourseDownloaded(courseId) || !(await CheckIfAllCourseIsDownloaded(courseId)) || signal.aborted) return
  noteArrival(courseId)
}

/** Does the work of one unit. What a slice of two seconds leaves over follows in a unit like it. */
export async function OfflineDataSync(text: string, signal: AbortSignal) {
  const queued = readSyncUnit(text)
  const unit = { ...queued, MoodleCourseId: courseOf(queued) }
  const { SyncUnitId, MoodleCourseId, IsAuto } = unit
  // The download may have been cancelled, or have given way to another, while its next step was being decided.
  if (IsAuto && !(DetermineCourse(unit) && isCourseDownloading(MoodleCourseId))) return
  let walked = NOTHING
  try {
    walked = (await WORK[SyncUnitId]?.(unit, signal)) ?? NOTHING
  } catch (error) {
    // A refresh that finds no room takes nothing away from a course that is complete.
    if (!IsAuto || !isStorageFull(error)) throw error
    await StopForLackOfRoom(MoodleCourseId)
  } finally {
    if (IsAuto && !signal.aborted) noteRun(MoodleCourseId, SyncUnitId, walked)
    // A course's download finds by itself what is missing once the network is back.
    if (isOfPickedParts(unit) && !isOnline()) TriggerOfflineDataSync(unit)
  }
  if (signal.aborted) return
  if (!walked.stoppedAt) return isOfPickedParts(unit) && noteLastPart(MoodleCourseId, signal)
  const place = SyncUnitId === SyncUnit.downloadAllScorm ? 'Moodle_ScormId' : 'MoodleQuizId'
  TriggerOfflineDataSync({ ...unit, [place]: walked.stoppedAt })
}
