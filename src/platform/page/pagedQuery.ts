import type { InfiniteScrollCustomEvent } from '@ionic/vue'
import { shallowRef } from 'vue'
import type { Columns, RecordColumn } from '@/records/columns'
import { type Sql, sql } from '@/records/sql'
import { useQuery } from './query'

const STEP = 20

/** The rows of a list that grows: twenty more each time that its reader comes to the end. */
export function usePagedQuery<C extends Columns>(shape: RecordColumn<C>, query: () => Sql, max = STEP) {
  const MaxRecords = shallowRef(max)
  const list = useQuery(shape, () => sql`${query()} limit ${MaxRecords.value}`)

  async function OnScrollEnding(event: InfiniteScrollCustomEvent) {
    try {
      if (list.rows.length < MaxRecords.value - STEP) return
      MaxRecords.value += STEP
      await list.refresh()
    } finally {
      await event.target.complete()
    }
  }

  return { list, MaxRecords, OnScrollEnding }
}
