import { integer, listOf, record, text } from '@/records/columns'
import type { RowOf } from '@/records/table'
import { sessionChanged } from './errors'
import { setting } from './setting'

/**
 * The logged-in user; id 0 is nobody. Whose roles are not told is let in: the service decides on each call anyway, and
 * its next answer tells.
 */
const User = record({ id: integer, roles: { ...listOf(text()), initial: ['TARVO_User'] } })
type User = Readonly<RowOf<typeof User>>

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

/** From an answer's header, or from the phone's own memory. */
export function readUser(text: string): User {
  const user = User.fromWire(JSON.parse(text))
  if (!user.id) throw new TypeError('Nobody is named')
  return user
}

/** Whether the server's last answer said whose it is. */
let isNamed = false

export const session = {
  user: () => current,
  userId: () => current.id,
  generation: () => generation,
  /** Gives a check that fails once somebody has logged in or out: work for one user must not go on for the next. */
  watch() {
    const begun = generation
    return () => {
      if (generation !== begun) throw sessionChanged()
    }
  },
  /** At a start, also offline, the phone's last user is the user. */
  restore() {
    const stored = setting.get(SETTING) ?? ''
    try {
      current = readUser(stored)
    } catch {
      current = NOBODY
    }
  },
  become,
  /** Whom an answer names, if anybody. */
  hear(user?: User) {
    isNamed = user !== undefined
    if (user) become(user)
  },
  isNamed: () => isNamed,
  /** After a login, also of the same user: what failed without a session is worth another try. */
  renew() {
    generation++
  },
  end: () => become(NOBODY),
}
