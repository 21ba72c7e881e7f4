import { onBeforeUnmount } from 'vue'

/** Whether the trainee is still at this screen: who has gone on meanwhile is not called away. */
export function useIsHere() {
  let isHere = true
  onBeforeUnmount(() => {
    isHere = false
  })
  return () => isHere
}
