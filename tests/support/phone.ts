import { afterEach, beforeEach, vi } from 'vitest'
import { tellNetworkChange } from '@/platform/network'
import { useServerAt } from '@/platform/serverAddress'
import { store } from '@/platform/store'
import { server } from '@/service/server'
import type { TrainingServer } from '../../server/app'
import { CREDENTIALS } from './credentials'
import { openDatabase } from './database'
import { PhoneStorage } from './phoneStorage'
import { phoneFetch, startTrainingServer } from './trainingServer'

export const logIn = (trainee: keyof typeof CREDENTIALS) => server.DoLogin(CREDENTIALS[trainee])

export function setOnline(onLine: boolean) {
  Object.assign(navigator, { onLine })
  tellNetworkChange(onLine ? 'online' : 'offline')
}

export const files = new PhoneStorage()

/** Takes the room for any other row from the database, and returns what gives it back. */
export function fillDatabase() {
  const writes = (['put', 'change'] as const).map((name) =>
    vi.spyOn(store, name).mockImplementation(() => {
      throw new DOMException('', 'QuotaExceededError')
    }),
  )
  return () => {
    for (const write of writes) write.mockRestore()
  }
}

/** For each test an empty phone that is online, with a server of its own. */
export function usePhone(): { readonly server: TrainingServer } {
  const phone = {} as { server: TrainingServer }
  beforeEach(async () => {
    files.install()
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
