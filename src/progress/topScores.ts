import { isMine } from '@/coreservices/mine'
import { DeleteLocalTopScores } from '@/coreservices/purges'
import { server } from '@/coreservices/server'
import { TARVO_LocalUserTopscore_createorUpdate, TARVO_LocalUserTopscore_createorUpdateAll } from '@/localdb/attempts'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { oneOf, type Sql, sql } from '@/records/sql'
import { Moodle_QuizChapter_Practice, Moodle_QuizChapter_Test, TARVO_TopScores } from '@/records/tables'
import { unsentAttempts } from './upload'

export const SyncPracticeTopScores = () =>
  refresh(sql`select distinct Moodle_QuizId from ${Moodle_QuizChapter_Practice}`)

export const SyncTestTopScores = (signal?: AbortSignal) =>
  refresh(sql`select distinct Moodle_QuizId from ${Moodle_QuizChapter_Test} where ${isMine()}`, signal)

/** Replaces the trainee's best scores in these quizzes by the server's; false when it gives out none. */
async function refresh(quizzes: Sql, signal?: AbortSignal): Promise<boolean> {
  const Moodle_QuizIdList = store.numbers(quizzes)
  const newerBefore = newerThanServer()
  const { TARVO_TopScoresList, IsSucessfull } = await server.SyncTopScore_All({ Moodle_QuizIdList }, signal)
  if (!IsSucessfull) return false
  store.atomically(() => {
    // What the server accepted while it was asked may be missing in its answer, too.
    const newer = new Set([...newerBefore, ...newerThanServer()])
    DeleteLocalTopScores(Moodle_QuizIdList.filter((id) => !newer.has(id)))
    TARVO_LocalUserTopscore_createorUpdateAll(
      TARVO_TopScoresList.filter(({ Moodle_QuizId }) => !newer.has(Moodle_QuizId)),
    )
  })
  return true
}

/** The quizzes whose best scores on the phone may come from an attempt that the server has not seen yet. */
function newerThanServer() {
  const quizzes = unsentAttempts().filter(({ ActivityTypeId }) => ActivityTypeId === ActivityType.quiz)
  return store.numbers(sql`
    select Moodle_QuizId from ${TARVO_TopScores}
    where ${isMine('UserId')} and Moodle_QuizId in ${oneOf(quizzes.map(({ ActivityId }) => ActivityId))}`)
}

/** The trainee's best scores in a quiz, if there are any. */
export const topScoresIn = (MoodleQuizId: number) =>
  store.first(TARVO_TopScores, sql`where ${isMine('UserId')} and Moodle_QuizId = ${MoodleQuizId} order by Id`)

/** Enters a result into the trainee's three best ones. Equal results take one place. */
export function UpdateTopScore(Score: number, MoodleQuizId: number) {
  const stored = topScoresIn(MoodleQuizId)
  const best = stored ? [stored.Top1Score, stored.Top2Score, stored.Top3Score] : []
  if (best.includes(Score)) return
  const [Top1Score = 0, Top2Score = 0, Top3Score = 0] = [...best, Score].sort((a, b) => b - a)
  TARVO_LocalUserTopscore_createorUpdate({
    ...stored,
    UserId: session.userId(),
    Moodle_QuizId: MoodleQuizId,
    Top1Score,
    Top2Score,
    Top3Score,
  })
}
