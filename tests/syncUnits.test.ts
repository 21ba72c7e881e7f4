/*
 * Checks the layer that turns sync units into queued background work. One group of cases asks to
 * which course's download a unit belongs, looking it up in local tables filled beforehand. The
 * others push units through the shared scheduler with a worker that fails on purpose, and watch
 * which run, which run again and what the trainee is told. Session, settings and scheduler are
 * shared objects, so they are set up or put back around the tests.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { DetermineCourse, TriggerOfflineDataSync } from '@/download/syncUnits'
import { TARVO_LocalChapter_FeedBack_reateorUpdateALL } from '@/localdb/feedback'
import { TARVO_LocalChapter_createorUpdateALL } from '@/localdb/learning'
import { TARVO_LocalChapter_Practice_createorUpdateALL } from '@/localdb/practice'
import { TARVO_LocalChapter_Test_createorUpdateALL } from '@/localdb/tests'
import { listen } from '@/platform/events'
import { scheduler } from '@/platform/scheduler'
import { session } from '@/platform/session'
import { OfflineDataSyncConfiguration } from '@/platform/syncConfiguration'
import { SyncUnit } from '@/records/enumerations'
import { readSyncUnit, SyncUnitStruc } from '@/records/syncUnit'
import { changeSystemInfo } from '@/stored/systemInfo'
import { usePhone } from './support/phone'

usePhone()
const settings = { ...OfflineDataSyncConfiguration }
beforeEach(() => session.become({ id: 7, roles: [] }))
afterEach(() => {
  // The settings are one object shared with the code under test. Copying the saved values back
  // keeps RetryOnError = true from reaching the next test.
  Object.assign(OfflineDataSyncConfiguration, settings)
})

it.each([
  [{ MoodleCourseId: 501, MoodleQuizId: 2 }, 501],
  [{ MoodleQuizId: 1 }, 501],
  [{ MoodleQuizId: 2 }, 502],
  [{ MoodleQuizId: 3 }, 0],
  [{ Moodle_ScormId: 1 }, 503],
  [{ Moodle_FeedbackId: 1 }, 504],
  [{ SyncUnitId: SyncUnit.questions_Feedback, Moodle_FeedbackId: 501 }, 501],
  [{}, 0],
])('%j is part of the download of course %i', (unit, course) => {
  // Quiz 1 is here a practice of course 501 and below a test of course 502. The expected 501 shows
  // that the practice wins when only a quiz id is given.
  TARVO_LocalChapter_Practice_createorUpdateALL([{ Moodle_QuizId: 1, Moodle_Course_Id: 501 }])
  // Tests count only for the trainee logged in, who is 7. Quiz 3 belongs to trainee 8, so its unit
  // falls to course 0.
  TARVO_LocalChapter_Test_createorUpdateALL([
    { Userid: 7, Moodle_QuizId: 1, Moodle_Course_Id: 502 },
    { Userid: 7, Moodle_QuizId: 2, Moodle_Course_Id: 502 },
    { Userid: 8, Moodle_QuizId: 3, Moodle_Course_Id: 502 },
  ])
  TARVO_LocalChapter_createorUpdateALL([{ Moodle_ScormId: 1, Moodle_Course_Id: 503 }])
  TARVO_LocalChapter_FeedBack_reateorUpdateALL([{ Moodle_FeedBack_Id: 1, Moodle_Course_Id: 504 }])
  // Makes each course in turn the current download and keeps those for which DetermineCourse says
  // yes. Exactly one may remain, and 0 is the answer for a unit without a course.
  const current = [0, 501, 502, 503, 504].filter((Down_Moodle_Course) => {
    changeSystemInfo({ Down_Moodle_Course })
    return DetermineCourse({ ...SyncUnitStruc.initial, ...unit })
  })
  expect(current).toEqual([course])
})

it('a unit can take the place of what waits, and a failed one runs again only where that is wanted', async () => {
  // Only the global setTimeout is faked. The imported wait still runs in real time, so waiting 5
  // ms lets promises settle without moving the retry clock.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const done: number[] = []
  scheduler.configure(
    async (text) => {
      done.push(readSyncUnit(text).SyncUnitId)
      throw new Error('The server has a problem')
    },
    async () => {},
  )
  const queue = (SyncUnitId: number, isAlone?: boolean) => TriggerOfflineDataSync({ SyncUnitId }, isAlone)
  queue(1)
  // Unit 2 comes alone and drops unit 1, which was still waiting. Unit 3 joins behind it, hence 2,
  // 3.
  queue(2, true)
  queue(3)
  await wait(5)
  vi.advanceTimersByTime(30_000)
  await wait(5)
  expect(done).toEqual([2, 3])

  OfflineDataSyncConfiguration.RetryOnError = true
  queue(4)
  await wait(5)
  // The retry comes 30 seconds after the failure: nothing yet at 29,000 ms, and unit 4 a second
  // time once another 1000 ms have passed.
  vi.advanceTimersByTime(29_000)
  await wait(5)
  expect(done).toEqual([2, 3, 4])
  vi.advanceTimersByTime(1000)
  await wait(5)
  expect(done).toEqual([2, 3, 4, 4])
})

it('the trainee hears of work that cannot be queued', () => {
  const told = vi.fn()
  const stop = listen(told)
  // The error must not leave TriggerOfflineDataSync. It reaches the trainee as a message event
  // instead.
  vi.spyOn(scheduler, 'queue').mockImplementationOnce(() => {
    throw new Error('No queue')
  })
  TriggerOfflineDataSync({ SyncUnitId: SyncUnit.fAQ })
  expect(told).toHaveBeenCalledWith('message', { text: 'sync failed', style: 'info' })
  stop()
})
