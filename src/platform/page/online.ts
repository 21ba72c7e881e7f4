import { onMounted, onUnmounted, shallowRef } from 'vue'
import { isOnline, NETWORK_CHANGES } from '../network'

/** Whether the phone is online, for as long as the screen or block is there. */
export function useOnline() {
  const online = shallowRef(isOnline())
  const update = () => {
    online.value = isOnline()
  }
  onMounted(() => {
    for (const change of NETWORK_CHANGES) addEventListener(change, update)
  })
  onUnmounted(() => {
    for (const change of NETWORK_CHANGES) removeEventListener(change, update)
  })
  return online
}
