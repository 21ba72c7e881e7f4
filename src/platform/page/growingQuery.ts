import { shallowRef } from 'vue'
import type { Columns, RecordColumn } from '@/records/columns'
import { type Sql, sql } from '@/records/sql'
import { useQuery } from './query'

const STEP = 20

/** The first rows of a long list, and twenty more each time that the trainee comes to the end. */
export function useGrowingQuery<C extends Columns>(shape: RecordColumn<C>, query: () => Sql, first = STEP) {
  const MaxRecords = shallowRef(first)
  const list = useQuery(shape, () => sql`${query()} limit ${MaxRecords.value}`)

  async function OnScrollEnding() {
    // All of them are there: a search that finds few does not make the next one long.
    if (list.rows.length < MaxRecords.value) return
    MaxRecords.value += STEP
    await list.refresh()
  }

  return { list, MaxRecords, OnScrollEnding }
}
