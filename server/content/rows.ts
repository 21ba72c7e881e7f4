import type { Columns, RecordColumn, Values } from '@/records/columns'

/** A row of a table from the columns that matter; the others have their defaults. */
export const row = <C extends Columns>(table: RecordColumn<C>, values: Partial<Values<C>>): Values<C> => ({
  ...table.initial,
  ...values,
})

/** Whole pages travel as bytes. */
export const page = (markup: string) => new TextEncoder().encode(markup)
