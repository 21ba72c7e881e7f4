import { TARVO_LocalChapter_FeedBack_reateorUpdateALL } from '@/localdb/feedback'
import { TARVO_LocalChapter_createorUpdateALL } from '@/localdb/learning'
import { TARVO_LocalChapter_Practice_createorUpdateALL } from '@/localdb/practice'
import { TARVO_LocalChapter_Test_createorUpdateALL } from '@/localdb/tests'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import {
  Moodle_Chapter,
  Moodle_FeedBack_Chapter,
  Moodle_QuizChapter_Practice,
  Moodle_QuizChapter_Test,
} from '@/records/tables'
import { isBeingAnswered } from '@/stored/attemptUnderWay'
import { changeTest } from '@/stored/changes'
import { isBelieved } from '@/stored/courseLists'
import { isMine } from '@/stored/mine'
import {
  Delete_LocalChapter,
  Delete_LocalChapter_Feedback,
  Delete_LocalChapter_Practice,
  Delete_LocalChapter_Test,
} from '@/stored/purges'
import { server } from './server'

/** Replaces a course's chapters. What the phone knows of a package stays, whichever course it came with. */
export async function Sync_TARVO_LocalChapter(MoodleCourseId: number) {
  const { Moodle_ChapterList } = await server.Sync_TAVR_Chapter_ALL({ MoodleCourseId })
  store.atomically(() => {
    if (!isBelieved(MoodleCourseId, 'Learn', Moodle_ChapterList)) return
    const chapters = Moodle_ChapterList.map((chapter) => ({
      ...chapter,
      ...packageOf(chapter.Moodle_ScormId),
      IsViewed: false,
    }))
    Delete_LocalChapter(MoodleCourseId)
    TARVO_LocalChapter_createorUpdateALL(chapters)
  })
}

function packageOf(scormId: number) {
  const stored = store.first(Moodle_Chapter, sql`where Moodle_ScormId = ${scormId} order by IsDownloaded desc`)
  const { IsDownloading, IsDownloaded, Launch, Directory, HTMLBInary } = stored ?? Moodle_Chapter.initial
  return { IsDownloading, IsDownloaded, Launch, Directory, HTMLBInary }
}

interface Activity {
  readonly IsDownloading: boolean
  readonly IsDownloaded: boolean
}

/**
 * Replaces a course's quizzes or forms by the server's rows as they come. Only a download state that changed while the
 * server was asked, by a cancel for instance, is newer than the server's.
 */
async function replace<Row extends Activity>(
  stored: () => Row[],
  idOf: (row: Row) => number,
  ask: () => Promise<Row[]>,
  write: (rows: Row[]) => void,
) {
  const states = () => new Map(stored().map((row) => [idOf(row), row]))
  const before = states()
  const rows = await ask()
  store.atomically(() => {
    const current = states()
    write(rows.map((row) => ({ ...row, ...newerState(before.get(idOf(row)), current.get(idOf(row))) })))
  })
}

function newerState(before: Activity | undefined, current: Activity | undefined) {
  if (!before || !current) return {}
  const { IsDownloading, IsDownloaded } = current
  const isSame = IsDownloading === before.IsDownloading && IsDownloaded === before.IsDownloaded
  return isSame ? {} : { IsDownloading, IsDownloaded }
}

export const Sync_TARVO_Chapter_Practice = (MoodleCourseId: number) =>
  replace(
    () => store.all(Moodle_QuizChapter_Practice),
    (quiz) => quiz.Moodle_QuizId,
    async () => (await server.Sync_TAVR_Chapter_Practice_ALL({ MoodleCourseId })).Moodle_Chapter_Practice,
    (quizzes) => {
      if (!isBelieved(MoodleCourseId, 'Practice', quizzes)) return
      Delete_LocalChapter_Practice(MoodleCourseId)
      TARVO_LocalChapter_Practice_createorUpdateALL(quizzes)
    },
  )

export const Sync_TARVO_Chapter_test = (MoodleCourseId: number) =>
  replace(
    () => store.all(Moodle_QuizChapter_Test, sql`where ${isMine()}`),
    (quiz) => quiz.Moodle_QuizId,
    async () => (await server.Sync_TAVR_Chapter_Test_ALL({ MoodleCourseId })).Moodle_Chapter_Test,
    (quizzes) => {
      if (!isBelieved(MoodleCourseId, 'Test', quizzes)) return
      const tests = quizzes.map((test) => ({ ...test, ...rulesUnderWay(test) }))
      Delete_LocalChapter_Test(MoodleCourseId)
      TARVO_LocalChapter_Test_createorUpdateALL(tests)
    },
  )

const rulesIn = ({ PassingScore, Timelimit }: Moodle_QuizChapter_Test) => ({ PassingScore, Timelimit })

function rulesUnderWay({ Moodle_QuizId }: Moodle_QuizChapter_Test) {
  const isIt = sql`Moodle_QuizId = ${Moodle_QuizId} and ${isMine()} and ${isBeingAnswered(Moodle_QuizId)}`
  const test = store.first(Moodle_QuizChapter_Test, sql`where ${isIt}`)
  return test && rulesIn(test)
}

/** Brings the pass mark and the time limit of one test, unless the trainee is in the middle of it. */
export async function RefreshTestRules(MoodleQuizId: number, MoodleCourseId: number, signal: AbortSignal) {
  const { Moodle_Chapter_Test } = await server.Sync_TAVR_Chapter_Test_ALL({ MoodleCourseId }, signal)
  const test = Moodle_Chapter_Test.find(({ Moodle_QuizId }) => Moodle_QuizId === MoodleQuizId)
  if (test) changeTest(MoodleQuizId, rulesIn(test), sql`not ${isBeingAnswered(MoodleQuizId)}`)
}

export const Sync_TARVO_Chapter_Feedback = (MoodleCourseId: number) =>
  replace(
    () => store.all(Moodle_FeedBack_Chapter),
    (form) => form.Moodle_FeedBack_Id,
    async () => (await server.Sync_TAVR_Chapter_Feedback({ Moodle_CourseId: MoodleCourseId })).Moodle_Chapter_Feedback,
    (forms) => {
      if (!isBelieved(MoodleCourseId, 'Feedback', forms)) return
      Delete_LocalChapter_Feedback(MoodleCourseId)
      TARVO_LocalChapter_FeedBack_reateorUpdateALL(forms)
    },
  )
