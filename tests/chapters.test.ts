import { afterEach, beforeEach, expect, it } from 'vitest'
import { FailInterruptedChapters } from '@/coreservices/downloadState'
import { TARVO_LocalChapter_createorUpdateALL } from '@/localdb/learning'
import { TARVO_SystemInfo_createorUpdate } from '@/localdb/people'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { Moodle_Chapter } from '@/records/tables'
import { openDatabase } from './support/database'

beforeEach(() => {
  openDatabase()
})
afterEach(store.close)

it('marks the packages whose download was cut off, for every user, and leaves finished ones', () => {
  TARVO_LocalChapter_createorUpdateALL([
    { Moodle_ScormId: 41, IsDownloading: true },
    { Moodle_ScormId: 42, IsDownloaded: true },
    { Moodle_ScormId: 43, IsDownloading: true },
    { Moodle_ScormId: 44, IsDownloading: true },
  ])
  const marker = (UserId: number, Down_Moodle_Activity: number, Down_Moodle_ActivityType: number) =>
    TARVO_SystemInfo_createorUpdate({ UserId, Down_Moodle_Activity, Down_Moodle_ActivityType })
  marker(7, 41, ActivityType.scorm)
  marker(8, 42, ActivityType.scorm)
  marker(9, 43, ActivityType.quiz)
  marker(10, 44, ActivityType.scorm)
  FailInterruptedChapters()
  const states = store.all(Moodle_Chapter, sql`order by Moodle_ScormId`)
  expect(states.map((row) => [row.IsDownloading, row.IsDownloaded])).toEqual([
    [false, false],
    [false, true],
    [true, false],
    [false, false],
  ])
})
