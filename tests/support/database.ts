import sqlite3InitModule, { type Database } from '@sqlite.org/sqlite-wasm'
import { allTables } from '@/engine/database'
import { serviceClock } from '@/platform/serviceClock'
import { session } from '@/platform/session'
import { store } from '@/platform/store'

const sqlite = await sqlite3InitModule()

/** A fresh database in memory, with nobody logged in. Returns the bare database, for a look past the store. */
export function openDatabase(database: Database = new sqlite.oo1.DB()): Database {
  store.open(sqlite, database, allTables, () => {})
  session.restore()
  serviceClock.restore()
  // A late answer to the test before is not this one's.
  session.renew()
  return database
}

export const emptyDatabase = (): Database => new sqlite.oo1.DB()
