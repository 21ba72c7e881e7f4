/*
 * Checks how the top scores on the phone are rebuilt from the server's grades together with the
 * trainee's own attempts. The setup gives phone and server different scores for the same quizzes,
 * so the table shows afterwards which source won. The refresh runs through the dispatcher, as a
 * queued unit would, and the failure cases call the sync directly.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { OfflineDataSync } from '@/download/dispatcher'
import { TARVO_LocalAttempt_createorUpdate, TARVO_LocalUserTopscore_createorUpdateAll } from '@/localdb/attempts'
import { TARVO_LocalChapter_Practice_createorUpdateALL } from '@/localdb/practice'
import { TARVO_LocalChapter_Test_createorUpdateALL } from '@/localdb/tests'
import { store } from '@/platform/store'
import { SyncTestTopScores } from '@/progress/topScores'
import { ActivityType, SyncUnit } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { TARVO_TopScores, type UserAttempt } from '@/records/tables'
import { server } from '@/service/server'
import { logIn, usePhone } from './support/phone'

const phone = usePhone()

const scores = () =>
  Object.fromEntries(
    store
      .all(TARVO_TopScores, sql`order by Id`)
      .map((row) => [`${row.UserId}: ${row.Moodle_QuizId}`, [row.Top1Score, row.Top2Score, row.Top3Score]]),
  )

const attempt = (ActivityId: number, Score: number, IsSynced: boolean, state: Partial<UserAttempt> = {}) =>
  TARVO_LocalAttempt_createorUpdate({
    Userid: 7,
    ActivityTypeId: ActivityType.quiz,
    ActivityId,
    Score,
    IsSynced,
    IsDone: true,
    ...state,
  })

beforeEach(async () => {
  await logIn(7)
  TARVO_LocalChapter_Practice_createorUpdateALL([{ Moodle_QuizId: 11 }])
  TARVO_LocalChapter_Test_createorUpdateALL([21, 22, 23, 24].map((id) => ({ Moodle_QuizId: id, Userid: 7 })))
  // The 9s are old values that the server does not know; its own grade is 4. A 9 that is still
  // there after a refresh was either left alone or comes from an attempt. The row of trainee 8
  // must survive the refresh of trainee 7.
  TARVO_LocalUserTopscore_createorUpdateAll([
    ...[11, 21, 22, 23].map((id) => ({ UserId: 7, Moodle_QuizId: id, Top1Score: 9 })),
    { UserId: 8, Moodle_QuizId: 21, Top1Score: 9 },
  ])
  for (const Moodle_QuizId of [11, 21, 22, 24]) await server.SubmitTestQuiz({ Moodle_QuizId, Grade: 4 })
})

it('takes the server’s best scores, and keeps what only the phone knows', async () => {
  // Finished attempts join the server's 4, sent or not: test 21 becomes 4, 2 and test 22 becomes
  // 9, 4. For test 23 there is only an attempt of trainee 8, so the row of trainee 7 goes. The
  // unfinished 5 at test 24 does not count.
  attempt(21, 2, true)
  attempt(22, 9, false)
  attempt(23, 9, true, { Userid: 8 })
  attempt(24, 3, false)
  attempt(24, 5, false, { IsDone: false })
  const refresh = (IsSingleActivity: boolean) =>
    OfflineDataSync(JSON.stringify({ SyncUnitId: SyncUnit.topScores, IsSingleActivity }), new AbortController().signal)
  // With IsSingleActivity the practice, quiz 11, keeps its old 9. Only the full refresh below
  // brings it to 4.
  await refresh(true)
  const tests = { '7: 21': [4, 2, 0], '7: 22': [9, 4, 0], '7: 24': [4, 3, 0], '8: 21': [9, 0, 0] }
  expect(scores()).toEqual({ '7: 11': [9, 0, 0], ...tests })
  await refresh(false)
  expect(scores()).toEqual({ '7: 11': [4, 0, 0], ...tests })
})

it('changes nothing when the server fails or gives out no scores', async () => {
  const before = scores()
  // A failing request rejects, while an answer marked as unsuccessful gives false. Neither may
  // clear the table, although the second one carries an empty list.
  phone.server.controls.trouble('SyncTopScore_All', { fail: true })
  await expect(SyncTestTopScores()).rejects.toThrow()
  vi.spyOn(server, 'SyncTopScore_All').mockResolvedValueOnce({ TARVO_TopScoresList: [], IsSucessfull: false })
  expect(await SyncTestTopScores()).toBe(false)
  expect(scores()).toEqual(before)
})
