import { ServerFailure } from './errors'
import { setting } from './setting'

/** The logged-in user; id 0 is nobody. */
export interface User {
  readonly id: number
  readonly roles: readonly string[]
}

const NOBODY: User = { id: 0, roles: [] }
const SETTING = 'session'

let current = NOBODY
/** Counts logins and logouts, so that an answer to a call from before one of them cannot bring the old user back. */
let generation = 0

function become(user: User) {
  if (JSON.stringify(user) === JSON.stringify(current)) return
  if (user.id !== current.id) generation++
  current = user
  setting.set(SETTING, JSON.stringify(user))
}

export const session = {
  user: () => current,
  userId: () => current.id,
  generation: () => generation,
  /** Gives a check that fails once somebody has logged in or out: work for one user must not go on for the next. */
  watch() {
    const begun = generation
    return () => {
      if (generation !== begun) throw new ServerFailure('Another user has logged in meanwhile')
    }
  },
  /** At a start, also offline, the phone's last user is the user. */
  restore() {
    current = JSON.parse(setting.get(SETTING) ?? 'null') ?? NOBODY
  },
  become,
  /** After a login, also of the same user: what failed without a session is worth another try. */
  renew() {
    generation++
  },
  end: () => become(NOBODY),
}
