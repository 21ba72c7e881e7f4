import { shallowRef } from 'vue'

/** How far the start has come, in per cent: the loading bar. */
export const percentage = shallowRef(0)

/** `Completed` of `Total` steps are done. */
export function onUpgradeProgress(Completed: number, Total: number) {
  percentage.value = Math.trunc((Completed / Total) * 100)
}
