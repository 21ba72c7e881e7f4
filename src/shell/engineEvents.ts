import { shallowRef } from 'vue'
import type { Listener } from '@/platform/events'
import { showMessage } from './messages'

/** Another window has the app open; this one goes on when that one closes. */
export const isOpenElsewhere = shallowRef(false)

export const handleEngineEvent: Listener = (name, detail) => {
  if (name === 'elsewhere') isOpenElsewhere.value = true
  if (name === 'message' && 'text' in detail) showMessage(detail.text, detail.style)
}
