import { server } from '@/coreservices/server'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { learnedChapters } from '@/rules/completion'
import { changeAttempt } from './attempts'
import { noteLearned } from './chapters'

/** Chapters that the trainee learned elsewhere are learned on the phone, too. None is taken away. */
export async function UpdatelearnStatus(MoodleCourseId: number) {
  const { ScormIdStatusList } = await server.UpdateMobileStatus({ MoodleCourseId })
  const known = new Set(store.numbers(sql`${learnedChapters()} and IsSynced`))
  const news = ScormIdStatusList.filter(({ ScomId, Status }) => Status > 0 && !known.has(ScomId))
  store.atomically(() => {
    for (const { ScomId } of news) changeAttempt(noteLearned(ScomId, MoodleCourseId), { IsSynced: true })
  })
}
