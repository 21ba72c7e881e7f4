import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import type { ScormStatus } from '@/records/progress'
import { sql } from '@/records/sql'
import { UserAttempt } from '@/records/tables'
import { learnedChapters } from '@/rules/completion'
import { server } from '@/service/server'
import { changeChapter } from '@/stored/changes'
import { chapters } from '@/stored/downloadState'
import { isMine } from '@/stored/mine'
import { changeAttempt } from './attempts'
import { noteLearned } from './chapters'

const statusesOf = async (MoodleCourseId: number): Promise<ScormStatus[]> =>
  (await server.UpdateMobileStatus({ MoodleCourseId })).ScormIdStatusList

/** Chapters that the trainee learned elsewhere are learned on the phone, too. None is taken away. */
export const UpdatelearnStatus = async (MoodleCourseId: number) =>
  noteDone(await statusesOf(MoodleCourseId), MoodleCourseId)

function noteDone(statuses: readonly ScormStatus[], courseId: number) {
  const known = new Set(store.numbers(sql`${learnedChapters()} and IsSynced`))
  const news = statuses.filter(({ ScomId, Status }) => Status > 0 && !known.has(ScomId))
  store.atomically(() => {
    for (const { ScomId } of news) changeAttempt(noteLearned(ScomId, courseId), { IsSynced: true })
  })
}

/** Nobody calls it yet. The same news as the chapters' mark "read", which all trainees of the phone share. */
export async function UpdatelearnStatus2(MoodleCourseId: number) {
  const statuses = await statusesOf(MoodleCourseId)
  const isDone = (id: number) => (statuses.find(({ ScomId }) => ScomId === id)?.Status ?? 0) > 0
  store.atomically(() => {
    for (const id of store.numbers(chapters.idsOf(MoodleCourseId))) changeChapter(id, { IsRead: isDone(id) })
  })
}

/**
 * Nobody calls it yet. As `UpdatelearnStatus`. When the trainee begins with the course, what is left to learn is noted
 * as well.
 */
export async function UpdatelearnStatus3(MoodleCourseId: number) {
  const statuses = await statusesOf(MoodleCourseId)
  const isBegun = store.exists(sql`select 1 from ${UserAttempt}
    where ${isMine()} and Moodle_CourseId = ${MoodleCourseId} and ActivityTypeId = ${ActivityType.scorm}`)
  store.atomically(() => {
    noteDone(statuses, MoodleCourseId)
    if (isBegun) return
    for (const { ScomId, Status } of statuses) if (Status <= 0) noteLearned(ScomId, MoodleCourseId, false)
  })
}
