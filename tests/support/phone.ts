import { afterEach, beforeEach, vi } from 'vitest'
import { server } from '@/coreservices/server'
import { useServerAt } from '@/platform/serverAddress'
import { store } from '@/platform/store'
import type { TrainingServer } from '../../server/app'
import { openDatabase } from './database'
import { phoneFetch, startTrainingServer } from './trainingServer'

export const CREDENTIALS = {
  7: { Username: 'elena.vidal', Password: 'Runway-27L', Token: '12345' },
  8: { Username: 'jomar.reyes', Password: 'Taxiway-Bravo', Token: '680024' },
}

export const logIn = (trainee: keyof typeof CREDENTIALS) => server.DoLogin(CREDENTIALS[trainee])

export const setOnline = (onLine: boolean) => vi.stubGlobal('navigator', { onLine, userAgent: '' })

/** For each test an empty phone that is online, with a server of its own. */
export function usePhone(): { readonly server: TrainingServer } {
  const phone = {} as { server: TrainingServer }
  beforeEach(async () => {
    setOnline(true)
    vi.stubGlobal('fetch', phoneFetch())
    phone.server = await startTrainingServer()
    useServerAt(phone.server.url)
    openDatabase()
  })
  afterEach(async () => {
    vi.useRealTimers()
    store.close()
    await phone.server.close()
  })
  return phone
}
