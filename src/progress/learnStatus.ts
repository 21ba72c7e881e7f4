import { server } from '@/coreservices/server'
import { store } from '@/platform/store'
import { changeAttempt } from './attempts'
import { noteLearned } from './chapters'

/** Chapters that the trainee learned elsewhere are learned on the phone, too. None is taken away. */
export async function UpdatelearnStatus(MoodleCourseId: number) {
  const { ScormIdStatusList } = await server.UpdateMobileStatus({ MoodleCourseId })
  store.atomically(() => {
    for (const { ScomId, Status } of ScormIdStatusList) {
      if (Status > 0) changeAttempt(noteLearned(ScomId, MoodleCourseId), { IsSynced: true })
    }
  })
}
