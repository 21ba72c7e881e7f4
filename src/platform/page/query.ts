import { computed, onBeforeMount, reactive, ref, shallowRef } from 'vue'
import type { Cell, Columns, RecordColumn, Values } from '@/records/columns'
import { queryFor } from '@/records/query'
import { type Sql, sql } from '@/records/sql'
import { ask } from './connection'

interface Options {
  max?: number
  /** Runs after every fetch, whatever it brought. */
  afterFetch?: () => unknown
}

/**
 * The rows that a screen or block shows. They are fetched when it opens and at each `refresh`;
 * `first` is a row of defaults while there is none.
 */
export function useQuery<C extends Columns>(shape: RecordColumn<C>, query: () => Sql, options: Options = {}) {
  const rows = shallowRef<Values<C>[]>([])
  const isFetched = ref(false)

  async function refresh() {
    const limit = options.max ? sql`limit ${options.max}` : sql``
    const cells = (await ask('rows', [queryFor(shape, sql`${query()} ${limit}`)])) as Cell[][]
    rows.value = cells.map((row) => shape.read(row, 0))
    isFetched.value = true
    await options.afterFetch?.()
  }

  onBeforeMount(refresh)
  return reactive({ rows, first: computed(() => rows.value[0] ?? shape.initial), isFetched, refresh })
}
