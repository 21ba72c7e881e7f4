import { TARVO_LocalChapter_FeedBack_reateorUpdateALL } from '@/localdb/feedback'
import { TARVO_LocalChapter_createorUpdateALL } from '@/localdb/learning'
import { TARVO_LocalChapter_Practice_createorUpdateALL } from '@/localdb/practice'
import { TARVO_LocalChapter_Test_createorUpdateALL } from '@/localdb/tests'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { type Sql, sql } from '@/records/sql'
import {
  Moodle_Chapter,
  Moodle_FeedBack_Chapter,
  Moodle_QuizChapter_Practice,
  Moodle_QuizChapter_Test,
} from '@/records/tables'
import { isAnybodysWork, isBeingAnswered } from '@/stored/attemptUnderWay'
import { changeTest } from '@/stored/changes'
import { isBelieved } from '@/stored/courseLists'
import { isMine } from '@/stored/mine'
import {
  Delete_LocalChapter,
  Delete_LocalChapter_Feedback,
  Delete_LocalChapter_Practice,
  Delete_LocalChapter_Test,
} from '@/stored/purges'
import { type QuizKind, quizKinds } from '@/stored/quizKinds'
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
  readonly Id: number
  readonly Moodle_Course_Id: number
  readonly IsDownloading: boolean
  readonly IsDownloaded: boolean
  readonly IsUnlisted: boolean
}

/** A course's quizzes or forms of one kind. */
interface ActivityList<Row extends Activity> {
  readonly Title: string
  readonly stored: () => Row[]
  readonly idOf: (row: Row) => number
  readonly isUnderWay: (id: number) => Sql
  readonly ask: () => Promise<Row[]>
  readonly write: (rows: Row[]) => void
}

/**
 * Replaces a course's quizzes or forms by the server's rows as they come. Only a download state that changed while the
 * server was asked, by a cancel for instance, is newer than the server's. What somebody is in the middle of stays until a
 * list comes after its end.
 */
async function replace<Row extends Activity>(courseId: number, list: ActivityList<Row>) {
  const { Title, stored, idOf, isUnderWay, ask, write } = list
  const byId = (rows: Row[]) => new Map(rows.map((row) => [idOf(row), row]))
  const before = byId(stored())
  const rows = await ask()
  store.atomically(() => {
    const present = stored()
    const [named, current] = [byId(rows), byId(present)]
    const unnamed = present.filter((row) => row.Moodle_Course_Id === courseId && !named.has(idOf(row)))
    if (!isBelieved(courseId, Title, rows, unnamed.filter(({ IsUnlisted }) => !IsUnlisted).length)) return
    const kept = unnamed.filter((row) => store.exists(sql`select 1 where ${isUnderWay(idOf(row))}`))
    write([
      ...rows.map((row) => ({ ...row, ...newerState(before.get(idOf(row)), current.get(idOf(row))) })),
      ...kept.map((row) => ({ ...row, Id: 0, IsUnlisted: true })),
    ])
  })
}

function newerState(before: Activity | undefined, current: Activity | undefined) {
  if (!before || !current) return {}
  const { IsDownloading, IsDownloaded } = current
  const isSame = IsDownloading === before.IsDownloading && IsDownloaded === before.IsDownloaded
  return isSame ? {} : { IsDownloading, IsDownloaded }
}

export const Sync_TARVO_Chapter_Practice = (MoodleCourseId: number) =>
  replace(MoodleCourseId, {
    Title: 'Practice',
    stored: () => store.all(Moodle_QuizChapter_Practice),
    idOf: (quiz) => quiz.Moodle_QuizId,
    isUnderWay: (id) => isAnybodysWork(id, ActivityType.quiz),
    ask: async () => (await server.Sync_TAVR_Chapter_Practice_ALL({ MoodleCourseId })).Moodle_Chapter_Practice,
    write(quizzes) {
      const practices = quizzes.map((quiz) => ({ ...quiz, ...rulesUnderWay(quizKinds.practice, quiz) }))
      Delete_LocalChapter_Practice(MoodleCourseId)
      TARVO_LocalChapter_Practice_createorUpdateALL(practices)
    },
  })

export const Sync_TARVO_Chapter_test = (MoodleCourseId: number) =>
  replace(MoodleCourseId, {
    Title: 'Test',
    stored: () => store.all(Moodle_QuizChapter_Test, sql`where ${isMine()}`),
    idOf: (quiz) => quiz.Moodle_QuizId,
    isUnderWay: isBeingAnswered,
    ask: async () => (await server.Sync_TAVR_Chapter_Test_ALL({ MoodleCourseId })).Moodle_Chapter_Test,
    write(quizzes) {
      const tests = quizzes.map((quiz) => ({ ...quiz, ...rulesUnderWay(quizKinds.test, quiz) }))
      Delete_LocalChapter_Test(MoodleCourseId)
      TARVO_LocalChapter_Test_createorUpdateALL(tests)
    },
  })

type Rules = Pick<Moodle_QuizChapter_Practice, 'PassingScore' | 'Timelimit'>
const rulesIn = ({ PassingScore, Timelimit }: Rules): Rules => ({ PassingScore, Timelimit })

/** A quiz keeps the pass mark and the time limit with which the trainee has begun it. */
function rulesUnderWay({ quizzes, isShown }: QuizKind, { Moodle_QuizId }: Moodle_QuizChapter_Practice) {
  const isIt = sql`Moodle_QuizId = ${Moodle_QuizId} and ${isShown()} and ${isBeingAnswered(Moodle_QuizId)}`
  const quiz = store.first(quizzes, sql`where ${isIt}`)
  return quiz && rulesIn(quiz)
}

/** Brings the pass mark and the time limit of one test, unless the trainee is in the middle of it. */
export async function RefreshTestRules(MoodleQuizId: number, MoodleCourseId: number, signal: AbortSignal) {
  const { Moodle_Chapter_Test } = await server.Sync_TAVR_Chapter_Test_ALL({ MoodleCourseId }, signal)
  const test = Moodle_Chapter_Test.find(({ Moodle_QuizId }) => Moodle_QuizId === MoodleQuizId)
  if (test) changeTest(MoodleQuizId, rulesIn(test), sql`not ${isBeingAnswered(MoodleQuizId)}`)
}

export const Sync_TARVO_Chapter_Feedback = (MoodleCourseId: number) =>
  replace(MoodleCourseId, {
    Title: 'Feedback',
    stored: () => store.all(Moodle_FeedBack_Chapter),
    idOf: (form) => form.Moodle_FeedBack_Id,
    isUnderWay: (id) => isAnybodysWork(id, ActivityType.feedback),
    ask: async () =>
      (await server.Sync_TAVR_Chapter_Feedback({ Moodle_CourseId: MoodleCourseId })).Moodle_Chapter_Feedback,
    write(forms) {
      Delete_LocalChapter_Feedback(MoodleCourseId)
      TARVO_LocalChapter_FeedBack_reateorUpdateALL(forms)
    },
  })
