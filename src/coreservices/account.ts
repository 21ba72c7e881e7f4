import { NotLoggedIn, passOnPlatformFailure } from '@/platform/errors'
import { session } from '@/platform/session'
import { Sync_TARVO_LocalUserCourse } from './enrolments'
import { server } from './server'
import { DoubtProfile, Sync_TARVO_UserExtension } from './user'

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

/** For a login that is to bring the trainee's courses and record with it: without them, it does not stand. */
export async function SyncOnLogin() {
  try {
    await Sync_TARVO_LocalUserCourse()
    await Sync_TARVO_UserExtension()
  } catch (error) {
    passOnPlatformFailure(error)
    await logOut(server.DoLogout_Login)
    throw error
  }
}

export const DoLogout = () => logOut(server.DoLogout)

async function logOut(ask: typeof server.DoLogout) {
  try {
    await ask()
  } catch (error) {
    // The server has ended the session already.
    if (!(error instanceof NotLoggedIn)) throw error
  }
  session.end()
}
