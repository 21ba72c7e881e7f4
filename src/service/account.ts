import { NotLoggedIn, PROBLEM, passOnPlatformFailure, ServerFailure } from '@/platform/errors'
import { log, orLog } from '@/platform/log'
import { isOnline } from '@/platform/network'
import { session } from '@/platform/session'
import { Sync_TARVO_LocalUserCourse } from './enrolments'
import { server } from './server'
import { DoubtProfile, Sync_TARVO_UserExtension } from './user'

/** Full-width and Arabic digits, which some keyboards write. The last four bits of each are its value. */
const FOREIGN_DIGITS = /[\uff10-\uff19\u0660-\u0669\u06f0-\u06f9]/g

/** A typed code as the server compares it, which is as a number. Apps show it in two groups. */
function codeFrom(typed: string) {
  const digits = typed.replace(/\s/g, '').replace(FOREIGN_DIGITS, (digit) => String(digit.charCodeAt(0) & 15))
  return String(Number(digits) || 0)
}

export async function DoLogin({ Token, ...credentials }: Parameters<typeof server.DoLogin>[0]) {
  const before = session.user()
  const result = await server.DoLogin({ ...credentials, Token: codeFrom(Token) })
  if (result.IsValid) {
    // The phone would go on as nobody, or as the trainee before.
    if (!session.isNamed()) {
      log.server('DoLogin', 'The answer lacks X-User')
      throw new ServerFailure(PROBLEM)
    }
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

/** Every answer of the server tells the trainee's roles, so the smallest one will do. */
export async function RefreshRoles() {
  if (isOnline()) await orLog('RefreshRoles', server.GetRequestDomain())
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
