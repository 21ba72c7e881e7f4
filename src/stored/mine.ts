import { session } from '@/platform/session'
import { orNull, type Sql } from '@/records/sql'

/** The condition that a row of a per-user table is the logged-in user's; with nobody logged in, that it is nobody's. */
export const isMine = (column: 'Userid' | 'UserId' = 'Userid'): Sql => ({
  text: `${column} is ?`,
  values: [orNull(session.userId())],
})
