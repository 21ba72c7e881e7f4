import sqlite3InitModule, { type Database } from '@sqlite.org/sqlite-wasm'
import { session } from '@/platform/session'
import { Setting } from '@/platform/setting'
import { store } from '@/platform/store'
import type { Table } from '@/records/table'
import * as tables from '@/records/tables'

const sqlite = await sqlite3InitModule()

export const allTables: Table[] = [...Object.values(tables), Setting]

/** A fresh database in memory, with nobody logged in. Returns the bare database, for a look past the store. */
export function openDatabase(database: Database = new sqlite.oo1.DB()): Database {
  store.open(sqlite, database, allTables)
  session.restore()
  return database
}

export const emptyDatabase = (): Database => new sqlite.oo1.DB()
