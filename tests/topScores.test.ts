import { beforeEach, expect, it, vi } from 'vitest'
import { server } from '@/coreservices/server'
import { OfflineDataSync } from '@/download/dispatcher'
import {
  TARVO_LocalAnswer_createorUpdate,
  TARVO_LocalAttempt_createorUpdate,
  TARVO_LocalUserTopscore_createorUpdateAll,
} from '@/localdb/attempts'
import { TARVO_LocalChapter_Practice_createorUpdateALL } from '@/localdb/practice'
import { TARVO_LocalChapter_Test_createorUpdateALL } from '@/localdb/tests'
import { store } from '@/platform/store'
import { SyncTestTopScores } from '@/progress/topScores'
import { ActivityType, SyncUnit } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { TARVO_TopScores } from '@/records/tables'
import { logIn, usePhone } from './support/phone'

const phone = usePhone()

const scores = () =>
  Object.fromEntries(
    store.all(TARVO_TopScores, sql`order by Id`).map((row) => [`${row.UserId}: ${row.Moodle_QuizId}`, row.Top1Score]),
  )

/** A finished attempt with an answer. */
function attempt(ActivityId: number, IsSynced: boolean, Id = 0) {
  const quiz = { Userid: 7, ActivityTypeId: ActivityType.quiz, ActivityId }
  const UserAttemptId = TARVO_LocalAttempt_createorUpdate({ ...quiz, Id, IsDone: true, IsSynced })
  TARVO_LocalAnswer_createorUpdate({ ...quiz, UserAttemptId })
  return UserAttemptId
}

beforeEach(async () => {
  await logIn(7)
  TARVO_LocalChapter_Practice_createorUpdateALL([{ Moodle_QuizId: 11 }])
  TARVO_LocalChapter_Test_createorUpdateALL([21, 22, 23, 24].map((id) => ({ Moodle_QuizId: id, Userid: 7 })))
  TARVO_LocalUserTopscore_createorUpdateAll([
    ...[11, 21, 22, 23].map((id) => ({ UserId: 7, Moodle_QuizId: id, Top1Score: 9 })),
    { UserId: 8, Moodle_QuizId: 21, Top1Score: 9 },
  ])
  for (const Moodle_QuizId of [11, 21, 22, 24]) await server.SubmitTestQuiz({ Moodle_QuizId, Grade: 4 })
})

it('takes the server’s best scores, but not in place of newer ones', async () => {
  attempt(21, true)
  attempt(22, false)
  attempt(24, false)
  const refresh = (IsSingleActivity: boolean) =>
    OfflineDataSync(JSON.stringify({ SyncUnitId: SyncUnit.topScores, IsSingleActivity }), new AbortController().signal)
  await refresh(true)
  expect(scores()).toEqual({ '7: 11': 9, '7: 21': 4, '7: 22': 9, '7: 24': 4, '8: 21': 9 })
  await refresh(false)
  expect(scores()).toMatchObject({ '7: 11': 4, '7: 21': 4, '7: 22': 9 })
})

it('keeps a score that the server accepted only after it had answered', async () => {
  const id = attempt(21, false)
  const ask = server.SyncTopScore_All
  vi.spyOn(server, 'SyncTopScore_All').mockImplementationOnce(async (inputs) => {
    const reply = await ask(inputs)
    attempt(21, true, id)
    return reply
  })
  await SyncTestTopScores()
  expect(scores()).toMatchObject({ '7: 21': 9, '7: 22': 4 })
})

it('changes nothing when the server fails or gives out no scores', async () => {
  const before = scores()
  phone.server.controls.trouble('SyncTopScore_All', { fail: true })
  await expect(SyncTestTopScores()).rejects.toThrow()
  vi.spyOn(server, 'SyncTopScore_All').mockResolvedValueOnce({ TARVO_TopScoresList: [], IsSucessfull: false })
  expect(await SyncTestTopScores()).toBe(false)
  expect(scores()).toEqual(before)
})
