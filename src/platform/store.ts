import type { Database, PreparedStatement, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import type { Cell, Column, Columns, RecordColumn, Values } from '@/records/columns'
import { columnNames, queryFor } from '@/records/query'
import { type Sql, sql } from '@/records/sql'
import type { RowOf, Table } from '@/records/table'
import { ifThereIsRoom } from './errors'
import { log } from './log'

/**
 * The phone's database. Every call is synchronous: read a row, decide, write a row.
 * `atomically` is a plain function too, so nothing can come between its steps.
 */

let database: Database | undefined
let capi: Sqlite3Static['capi']
let checkFailure = (_error: unknown) => {}
const statements = new Map<string, PreparedStatement>()

/**
 * Versions until December 2026 had a write-ahead log. Where a full phone's database cannot grow, that never starts anew, and
 * once it is full, too, nothing can be written or deleted any more. A journal only refuses what finds no room.
 */
const leaveLog = () => database?.exec('PRAGMA journal_mode = persist')

const columnsOf = (table: Table): [string, Column<unknown>][] => Object.entries(table.columns)

/**
 * Takes an opened database and makes it match the tables: what is missing is added, nothing is ever dropped. `check` runs
 * after each failure, and fails itself when the database has lost its files: SQLite takes that for a full disk.
 */
function open(sqlite: Sqlite3Static, opened: Database, tables: readonly Table[], check: typeof checkFailure) {
  database = opened
  capi = sqlite.capi
  checkFailure = check
  ifThereIsRoom(leaveLog)
  const present = new Set(
    rows(sql`select upper(m.name) || '.' || upper(c.name) from sqlite_schema m, pragma_table_info(m.name) c`).map(
      ([name]) => name,
    ),
  )
  atomically(() => {
    for (const table of tables) {
      const definitions = columnsOf(table).map(([name, column]) => [name, `"${name}" ${column.sql}`] as const)
      const missing = definitions.filter(([name]) => !present.has(`${table.tableName}.${name.toUpperCase()}`))
      if (missing.length === definitions.length) {
        opened.exec(`CREATE TABLE "${table.tableName}" (${definitions.map(([, sql]) => sql).join(', ')})`)
      } else {
        for (const [, definition] of missing) opened.exec(`ALTER TABLE "${table.tableName}" ADD ${definition}`)
      }
    }
  })
  tables.forEach(addIndexes)
}

function addIndexes(table: Table) {
  for (const [name] of columnsOf(table).filter(([, column]) => column.isIndexed)) {
    const index = `"${table.tableName}_${name}" ON "${table.tableName}" ("${name}")`
    // One by one, so that the journal stays small. A full phone works without them, only slower.
    ifThereIsRoom(() => atomically(() => database?.exec(`CREATE INDEX IF NOT EXISTS ${index}`)))
  }
}

function close() {
  for (const statement of statements.values()) statement.finalize()
  statements.clear()
  database?.close()
  database = undefined
}

function prepared(text: string): PreparedStatement {
  if (!database) throw new Error('The database is not open')
  let statement = statements.get(text)
  if (!statement) {
    statement = database.prepare(text)
    statements.set(text, statement)
  }
  return statement
}

function run<T>({ text, values }: Sql, use: (statement: PreparedStatement) => T): T {
  try {
    const statement = prepared(text)
    try {
      if (values.length) statement.bind(values as Cell[])
      return use(statement)
    } finally {
      statement.reset(true)
    }
  } catch (error) {
    checkFailure(error)
    throw error
  }
}

/** The cells of a reading query. The page sends its own queries here, so one that would write is refused. */
function rows(query: Sql): Cell[][] {
  return run(query, (statement) => {
    if (!capi.sqlite3_stmt_readonly(statement)) throw new Error(`Only entity actions write: ${query.text.slice(0, 80)}`)
    const found: Cell[][] = []
    while (statement.step()) found.push(statement.get([]) as Cell[])
    return found
  })
}

function all<C extends Columns>(shape: RecordColumn<C>, query?: Sql): Values<C>[] {
  return rows(queryFor(shape, query)).map((row) => shape.read(row, 0))
}

function first<C extends Columns>(shape: RecordColumn<C>, query?: Sql): Values<C> | undefined {
  return all(shape, { text: `${query?.text ?? ''} limit 1`, values: query?.values ?? [] })[0]
}

/** One value of one row: a count, a sum, a single column. Nothing found, or NULL, is 0. */
function number(query: Sql): number {
  const value = rows(query)[0]?.[0] ?? 0
  if (typeof value !== 'number') throw new TypeError(`Not a number: ${query.text.slice(0, 80)}`)
  return value
}

/** The numbers in the first column: ids, mostly. */
const numbers = (query: Sql) => rows(query).map(([value]) => value as number)

const exists = (query: Sql) => number(sql`select exists(${query})`) === 1

function cellsOf(table: Table, row: Readonly<Record<string, unknown>>): Cell[] {
  return columnsOf(table).map(([name, column]) => column.store(row[name] ?? column.initial))
}

function insertInto(table: Table) {
  return `INSERT OR REPLACE INTO ${table.tableName} (${columnNames(table)})`
}

/** Writes the row that has the record's `Id`, whole; `Id` 0 makes a new row. Returns the row's `Id`. */
function put<T extends Table>(table: T, row: Partial<RowOf<T>>): number {
  const values = cellsOf(table, row)
  const text = `${insertInto(table)} VALUES (${values.map(() => '?')}) RETURNING "Id"`
  return run({ text, values }, (statement) => {
    statement.step()
    return statement.getInt(0) as number
  })
}

/** Writes every row as `put` does, all or none. One statement for the whole list is three times as fast. */
function putAll<T extends Table>(table: T, list: readonly Partial<RowOf<T>>[]) {
  const columns = columnsOf(table)
  if (columns.some(([, column]) => column.sql.startsWith('BLOB'))) {
    atomically(() => {
      for (const row of list) put(table, row)
    })
    return
  }
  const values = list.map((row) => cellsOf(table, row))
  const cells = columns.map((_, index) => `value ->> ${index}`)
  const text = `${insertInto(table)} SELECT ${cells} FROM json_each(?) WHERE true ORDER BY key`
  run({ text, values: [JSON.stringify(values)] }, (statement) => statement.step())
}

/** Sets these columns in the rows that a condition finds. Rows that have the values already are not written. */
function change<T extends Table>(table: T, change: Partial<RowOf<T>>, where: Sql) {
  const names = Object.keys(change)
  const values = names.map((name) => table.columns[name]?.store(change[name as keyof RowOf<T>]) ?? null)
  const each = (operator: string, separator: string): Sql => ({
    text: names.map((name) => `"${name}" ${operator} ?`).join(separator),
    values,
  })
  const update = sql`update ${table} set ${each('=', ', ')} where (${where}) and not (${each('is', ' and ')})`
  run(update, (statement) => statement.step())
}

function remove(table: Table, id: number) {
  run(sql`delete from ${table} where Id = ${id}`, (statement) => statement.step())
}

function clear(table: Table) {
  run(sql`delete from ${table}`, (statement) => statement.step())
}

/** All steps or none: an error undoes what the steps wrote and goes on to the caller. Calls may nest. */
function atomically<T>(steps: () => T extends Promise<unknown> ? never : T): T {
  if (!database) throw new Error('The database is not open')
  database.exec('SAVEPOINT step')
  try {
    const result = steps()
    database.exec('RELEASE step')
    return result
  } catch (error) {
    checkFailure(error)
    // SQLite has undone everything by itself when the disk is full; the savepoint is gone then.
    if (!capi.sqlite3_get_autocommit(database)) database.exec('ROLLBACK TO step; RELEASE step')
    throw error
  }
}

/** Some 150 tests of 25 questions take half of it. An older version's log was a little longer: a full phone has these bytes. */
const RESERVE = 720_896

/** The number stands in the database once its journal is long, too. */
const hasReserve = () =>
  number(sql`select freelist_count * page_size from pragma_freelist_count, pragma_page_size`) > RESERVE / 2 &&
  number(sql`select user_version from pragma_user_version`) === 1

/** Really written bytes: both the database and its journal keep their size when the rows go. */
function makeReserve(size: number) {
  leaveLog()
  atomically(() => {
    // The last of these is an older version's.
    database?.exec('DROP TABLE IF EXISTS "RESERVE"; DROP TABLE IF EXISTS "LAST_RESERVE"')
    database?.exec(`CREATE TABLE "RESERVE" AS SELECT randomblob(${size}) AS BYTES`)
  })
  try {
    // The journal takes what was there before.
    database?.exec(`UPDATE "RESERVE" SET BYTES = randomblob(${size})`)
  } catch (error) {
    // Now it has the disk's last bytes, too. Without any, browsers cannot even open what they have stored.
    database?.exec(`PRAGMA journal_size_limit = ${size / 4}`)
    throw error
  } finally {
    database?.exec('DROP TABLE "RESERVE"; PRAGMA journal_size_limit = -1')
  }
  database?.exec('PRAGMA user_version = 1')
}

/**
 * A full phone takes no other bytes than what its files already have. So the database gets free pages, and its journal gets
 * as long: without them, neither a trainee's answer nor the removal of a course could be noted.
 */
function keepReserve() {
  for (const size of [RESERVE, RESERVE / 4]) {
    try {
      if (!hasReserve()) makeReserve(size)
      return
    } catch (error) {
      log.error('reserve', error)
    }
  }
}

export const store = {
  open,
  close,
  rows,
  all,
  first,
  number,
  numbers,
  exists,
  put,
  putAll,
  change,
  remove,
  clear,
  atomically,
  keepReserve,
}
