import { computed, onBeforeMount, reactive, ref, shallowRef, watch } from 'vue'
import type { Cell, Columns, RecordColumn, Values } from '@/records/columns'
import { queryFor } from '@/records/query'
import type { Sql } from '@/records/sql'
import { ask, takeovers } from './connection'

/**
 * The rows that a screen or block shows. They are fetched when it opens, at each `refresh` and
 * from each new engine; `first` is a row of defaults while there is none.
 */
export function useQuery<C extends Columns>(shape: RecordColumn<C>, query: () => Sql) {
  const rows = shallowRef<Values<C>[]>([])
  const isFetched = ref(false)

  async function refresh() {
    const cells = (await ask('rows', [queryFor(shape, query())])) as Cell[][]
    rows.value = cells.map((row) => shape.read(row, 0))
    isFetched.value = true
  }

  onBeforeMount(refresh)
  watch(takeovers, refresh)
  return reactive({ rows, first: computed(() => rows.value[0] ?? shape.initial), isFetched, refresh })
}
