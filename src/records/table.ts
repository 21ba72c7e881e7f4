import { type Column, type Columns, long, type RecordColumn, record, type Values } from './columns'

type WithId<C extends Columns> = { readonly Id: Column<number> } & C

/** A table of the phone's database. Its rows are records whose first attribute is `Id`. */
export interface Table<C extends Columns = Columns> extends RecordColumn<WithId<C>> {
  readonly tableName: string
}

export type RowOf<R> = R extends RecordColumn<infer C> ? Values<C> : never

const id: Column<number> = {
  ...long,
  sql: 'INTEGER PRIMARY KEY AUTOINCREMENT NOT NULL',
  store: (value) => long.store(value) || null,
}

export function table<C extends Columns>(name: string, columns: C): Table<C> {
  const tableName = `OSUSR_IQJ_${name.toUpperCase()}`
  return { ...record({ Id: id, ...columns }), tableName }
}

/** A table whose rows take their `Id` from the row that they belong to. */
export function attachedTable<C extends Columns>(name: string, columns: C): Table<C> {
  const given = { ...id, sql: 'BIGINT PRIMARY KEY NOT NULL' }
  return { ...table(name, columns), ...record({ Id: given, ...columns }) }
}

/**
 * Some columns of a table's rows: a query for them reads no others, such as a page or picture in the same row.
 * @__NO_SIDE_EFFECTS__
 */
export function part<C extends Columns, Name extends keyof WithId<C> & string>(
  { columns, tableName }: Table<C>,
  ...names: Name[]
) {
  const chosen = Object.fromEntries(names.map((name) => [name, columns[name]])) as unknown as Pick<WithId<C>, Name>
  return { ...record(chosen), tableName }
}
