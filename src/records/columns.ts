import { fromBase64, toBase64 } from './base64'
import { fromWireTime, NULL_DATE, NULL_DATE_TIME, toMoment, toWireTime } from './time'

/** What the database takes and gives for one cell. */
export type Cell = string | number | bigint | Uint8Array | null

/**
 * One attribute: its default, its column in the database, and its form on the line to the server.
 * A whole record is a column too, one that spans several cells.
 */
export interface Column<T> {
  readonly initial: T
  /** How many cells of a database row it takes. */
  readonly cells: number
  /** Type and default of the column in SQL; a record has none. */
  readonly sql: string
  readonly isIndexed?: boolean
  read(row: readonly Cell[], at: number): T
  store(value: T): Cell
  fromWire(value: unknown): T
  toWire(value: T): unknown
}

// biome-ignore lint/suspicious/noExplicitAny: the one place where columns of all types meet
export type Columns = Readonly<Record<string, Column<any>>>
export type ValueOf<C> = C extends Column<infer T> ? T : never
export type Values<C extends Columns> = { -readonly [Name in keyof C]: ValueOf<C[Name]> }

function expected(what: string, value: unknown): never {
  throw new TypeError(`Expected ${what}, got ${JSON.stringify(value)?.slice(0, 80)}`)
}

/** A number that cannot be held exactly is refused: a rounded id would name another row. */
function wholeNumber(value: unknown): number {
  const number = typeof value === 'string' && /^-?\d+$/.test(value) ? Number(value) : value
  return Number.isSafeInteger(number) ? (number as number) : expected('a whole number', String(value))
}

function plain<T extends string | number | boolean>(
  sql: string,
  initial: T,
  convert: (value: unknown) => T,
): Column<T> {
  return {
    initial,
    cells: 1,
    sql,
    read: (row, at) => (row[at] === null ? initial : convert(row[at])),
    store: (value) => (typeof value === 'boolean' ? Number(value) : (convert(value) as Cell)),
    fromWire: convert,
    toWire: (value) => value,
  }
}

const asText = (value: unknown) => (typeof value === 'string' ? value : expected('a text', value))

/* @__NO_SIDE_EFFECTS__ */
export const text = (length = 250): Column<string> => plain(`TEXT(${length}) DEFAULT ''`, '', asText)
export const integer = plain('INTEGER DEFAULT 0', 0, wholeNumber)
export const long = plain('BIGINT DEFAULT 0', 0, wholeNumber)
export const decimal = plain('REAL DEFAULT 0', 0, (value) =>
  Number.isFinite(value) ? (value as number) : expected('a number', value),
)
export const boolean = plain<boolean>('BOOLEAN DEFAULT 0', false, (value) =>
  value === true || value === 1 ? true : value === false || value === 0 ? false : expected('true or false', value),
)

/** For columns by which rows are found in tables that grow with each course on the phone. */
export const indexed = <T>(column: Column<T>): Column<T> => ({ ...column, isIndexed: true })

export const dateTime: Column<string> = {
  ...plain(`DATETIME DEFAULT '${NULL_DATE_TIME}'`, NULL_DATE_TIME, asText),
  fromWire: (value) => fromWireTime(asText(value)),
  toWire: toWireTime,
}

/** A date-time that does not depend on the phone's time zone. What older clients have stored does. */
export const moment: Column<string> = { ...dateTime, fromWire: (value) => fromWireTime(asText(value), toMoment) }

export const date: Column<string> = {
  ...plain(`DATE DEFAULT '${NULL_DATE}'`, NULL_DATE, asText),
  // A plain date means the same day everywhere; a moment is the day that it is on this phone.
  fromWire: (value) =>
    asText(value).length === NULL_DATE.length ? asText(value) : fromWireTime(asText(value)).slice(0, 10),
}

/** A reference holds 0 for "none", which the database keeps as NULL. */
function reference(sqlType: string): Column<number> {
  return { ...plain(`${sqlType} DEFAULT NULL`, 0, wholeNumber), store: (value) => wholeNumber(value) || null }
}

export const user = reference('INTEGER')
export const enumeration = reference('INTEGER')
export const entity = reference('BIGINT')

export const NO_BYTES = new Uint8Array(0)

/** Bytes: empty and missing are the same thing, and the database keeps it as NULL. */
export const bytes: Column<Uint8Array> = {
  initial: NO_BYTES,
  cells: 1,
  sql: 'BLOB DEFAULT NULL',
  read: (row, at) => (row[at] as Uint8Array | null) ?? NO_BYTES,
  store: (value) => (value.length ? value : null),
  fromWire: (value) => fromBase64(asText(value)),
  toWire: toBase64,
}

/** Several columns as one value: a row of a table, a joined row, a structure in a server's reply. */
export interface RecordColumn<C extends Columns> extends Column<Values<C>> {
  readonly columns: C
}

/**
 * `keyOf` gives an attribute's key on the line, where that is not its name.
 * @__NO_SIDE_EFFECTS__ A record that nothing uses is left out of the client.
 */
export function record<C extends Columns>(columns: C, keyOf = (name: string) => name): RecordColumn<C> {
  const entries = Object.entries(columns)
  const mapped = (convert: (name: string, column: Column<unknown>) => unknown) =>
    Object.fromEntries(entries.map(([name, column]) => [name, convert(name, column)])) as Values<C>
  // Frozen, since whoever needs a default gets this very one.
  const initial = Object.freeze(mapped((_, column) => column.initial))
  return {
    columns,
    initial,
    cells: entries.reduce((sum, [, column]) => sum + column.cells, 0),
    sql: '',
    read(row, at) {
      const result: Record<string, unknown> = {}
      let next = at
      for (const [name, column] of entries) {
        result[name] = column.read(row, next)
        next += column.cells
      }
      return result as Values<C>
    },
    store: () => expected('a single value', 'a record'),
    fromWire(value) {
      if (typeof value !== 'object' || value === null || Array.isArray(value)) return expected('an object', value)
      const members = value as Record<string, unknown>
      let key = ''
      try {
        return mapped((name, column) => {
          key = keyOf(name)
          const member = members[key]
          return member === undefined || member === null ? column.initial : column.fromWire(member)
        })
      } catch (error) {
        throw new TypeError(`${key}: ${(error as Error).message}`)
      }
    },
    toWire: (value) =>
      Object.fromEntries(
        entries.map(([name, column]) => [keyOf(name), column.toWire((value as Record<string, unknown>)[name])]),
      ),
  }
}

/** A list, on the line only: the database keeps lists as rows. */
export function listOf<T>(element: Column<T>): Column<T[]> {
  return {
    initial: Object.freeze([]) as unknown as T[],
    cells: 0,
    sql: '',
    read: () => expected('a single value', 'a list'),
    store: () => expected('a single value', 'a list'),
    fromWire: (value) =>
      Array.isArray(value) ? value.map((item) => element.fromWire(item)) : expected('a list', value),
    toWire: (value) => value.map((item) => element.toWire(item)),
  }
}
