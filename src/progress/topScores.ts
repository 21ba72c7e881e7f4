import { TARVO_LocalUserTopscore_createorUpdate, TARVO_LocalUserTopscore_createorUpdateAll } from '@/localdb/attempts'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { oneOf, type Sql, sql } from '@/records/sql'
import { Moodle_QuizChapter_Practice, Moodle_QuizChapter_Test, TARVO_TopScores, UserAttempt } from '@/records/tables'
import { server } from '@/service/server'
import { isMine } from '@/stored/mine'
import { DeleteLocalTopScores } from '@/stored/purges'

export const SyncPracticeTopScores = () =>
  refresh(sql`select distinct Moodle_QuizId from ${Moodle_QuizChapter_Practice}`)

export const SyncTestTopScores = (signal?: AbortSignal) =>
  refresh(sql`select distinct Moodle_QuizId from ${Moodle_QuizChapter_Test} where ${isMine()}`, signal)

/**
 * Replaces the trainee's best scores in these quizzes by the server's; false when it gives out none. The server may not
 * know all results of the phone: some have not been sent yet, and of a test only the best one ever is.
 */
async function refresh(quizzes: Sql, signal?: AbortSignal): Promise<boolean> {
  const Moodle_QuizIdList = store.numbers(quizzes)
  const { TARVO_TopScoresList, IsSucessfull } = await server.SyncTopScore_All({ Moodle_QuizIdList }, signal)
  if (!IsSucessfull) return false
  store.atomically(() => {
    DeleteLocalTopScores(Moodle_QuizIdList)
    TARVO_LocalUserTopscore_createorUpdateAll(TARVO_TopScoresList)
    const finished = store.all(
      UserAttempt,
      sql`where ${isMine()} and ActivityTypeId = ${ActivityType.quiz} and IsDone
          and ActivityId in ${oneOf(Moodle_QuizIdList)}`,
    )
    for (const { Score, ActivityId } of finished) UpdateTopScore(Score, ActivityId)
  })
  return true
}

/** The trainee's best scores in a quiz, if there are any. */
export const topScoresIn = (MoodleQuizId: number) =>
  store.first(TARVO_TopScores, sql`where ${isMine()} and Moodle_QuizId = ${MoodleQuizId} order by Id`)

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
