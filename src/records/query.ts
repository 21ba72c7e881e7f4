import type { Columns, RecordColumn } from './columns'
import { type Sql, sql } from './sql'
import type { Table } from './table'

export const columnNames = (table: Table) => Object.keys(table.columns).map((name) => `"${name}"`)

/** All columns of one of several tables that a query joins. */
export const columnsOf = (table: Table): Sql => ({
  text: columnNames(table)
    .map((name) => `${table.tableName}.${name}`)
    .join(),
  values: [],
})

/** The whole query for rows of a shape: the clauses that follow a table's rows, or for a record a select of its own. */
export function queryFor(shape: RecordColumn<Columns>, query: Sql = sql``): Sql {
  if (!('tableName' in shape)) return query
  const table = shape as Table
  return { text: `select ${columnNames(table)} from ${table.tableName} ${query.text}`, values: query.values }
}
