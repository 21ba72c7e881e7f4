import { session } from '@/platform/session'
import { orNull, type Sql, sql } from '@/records/sql'

/**
 * The condition that a row of a per-user table is the logged-in user's; with nobody logged in, that it is nobody's. Some
 * tables spell the column `UserId`, which is the same to SQLite.
 */
export const isMine = (): Sql => sql`Userid is ${orNull(session.userId())}`
