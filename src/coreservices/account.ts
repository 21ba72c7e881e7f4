import { NotLoggedIn } from '@/platform/errors'
import { session } from '@/platform/session'
import { server } from './server'
import { DoubtProfile } from './user'

export async function DoLogin(credentials: Parameters<typeof server.DoLogin>[0]) {
  const before = session.user()
  const result = await server.DoLogin(credentials)
  if (result.IsValid) {
    session.renew()
    DoubtProfile()
  } else {
    // The answer can name somebody whose own login was accepted without the phone hearing of it.
    session.become(before)
  }
  return result
}

export async function DoLogout() {
  try {
    await server.DoLogout()
  } catch (error) {
    // The server has ended the session already.
    if (!(error instanceof NotLoggedIn)) throw error
  }
  session.end()
}
