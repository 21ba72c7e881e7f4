import { store } from '@/platform/store'
import type { Sql } from '@/records/sql'
import type { RowOf, Table } from '@/records/table'

/**
 * The five kinds of entity action. Every change to a table goes through one of them,
 * so that a search for a table's actions finds everybody who writes it. Some have no caller yet, and say so.
 */

/** Writes one whole row and returns its `Id`; `Id` 0 makes a new row. */
export const put =
  <T extends Table>(table: T) =>
  (row: Partial<RowOf<T>> = {}): number =>
    store.put(table, row)

/** Writes a list of whole rows, all or none. */
export const putAll =
  <T extends Table>(table: T) =>
  (rows: readonly Partial<RowOf<T>>[]): void =>
    store.putAll(table, rows)

/**
 * Changes some columns of the rows that a condition finds, and writes nothing else: beside a mark, a row can hold a whole
 * page or picture.
 */
export const change =
  <T extends Table>(table: T) =>
  (values: Partial<RowOf<T>>, where: Sql): void =>
    store.change(table, values, where)

/** Deletes the row with this `Id`, if there is one. */
export const remove =
  (table: Table) =>
  (id: number): void =>
    store.remove(table, id)

/** Deletes every row of the table, whoever's it is. */
export const clear = (table: Table) => (): void => store.clear(table)
