import { onMounted, onUnmounted, shallowRef } from 'vue'
import { isOnline } from '../network'

/** Whether the phone is online, for as long as the screen or block is there. */
export function useOnline() {
  const online = shallowRef(isOnline())
  const update = () => {
    online.value = isOnline()
  }
  const events = ['online', 'offline']
  onMounted(() => {
    for (const event of events) addEventListener(event, update)
  })
  onUnmounted(() => {
    for (const event of events) removeEventListener(event, update)
  })
  return online
}
