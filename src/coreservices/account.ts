import { NotLoggedIn } from '@/platform/errors'
import { session } from '@/platform/session'
import { server } from './server'

export const DoLogin = server.DoLogin

export async function DoLogout() {
  try {
    await server.DoLogout()
  } catch (error) {
    // The server has ended the session already.
    if (!(error instanceof NotLoggedIn)) throw error
  }
  session.end()
}
