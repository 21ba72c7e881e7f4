import { onUnmounted, shallowRef, watch } from 'vue'
import { engine } from '@/engine'
import type { EngineEvents, Listener } from '@/platform/events'
import { takeovers } from '@/platform/page/connection'
import { showMessage } from './messages'
import { router } from './navigation'
import { showNotice } from './notices'

/** Another window has the app open; this one goes on when that one closes. */
export const isOpenElsewhere = shallowRef(false)

type SyncEvent = Exclude<keyof EngineEvents, 'elsewhere' | 'message'>
type Handler = (detail: EngineEvents[SyncEvent]) => unknown

/** One handler may wait for several events. */
const waiting = new Set<{ name: SyncEvent; handler: Handler }>()

/** Runs the handler at each such event of background work, for as long as the screen or block is there. */
export function onSync<Name extends SyncEvent>(name: Name, handler: (detail: EngineEvents[Name]) => unknown) {
  const entry = { name, handler: handler as Handler }
  waiting.add(entry)
  onUnmounted(() => waiting.delete(entry))
}

/** Runs the handler whenever something may have come onto the phone, may have failed, or is being fetched now. */
export function onWork(handler: () => unknown) {
  watch(takeovers, handler)
  for (const name of ['partStarted', 'syncComplete', 'syncError'] as const) onSync(name, handler)
}

/** An open screen would wait in silence; only the start says what for. */
function waitForOtherWindow() {
  if (router.currentRoute.value.name) location.reload()
  else isOpenElsewhere.value = true
}

/** The trainee may be at the page of another course. */
async function tellOfFullStorage(courseId: number) {
  const { Course } = await engine.ReadNames(courseId, 0, 0)
  showNotice(
    'The phone’s storage is full',
    `There is no room for “${Course}”. Remove another course or other files from the phone, then download it again.`,
  )
}

export const handleEngineEvent: Listener = (name, detail) => {
  if (name === 'elsewhere') waitForOtherWindow()
  if (name === 'message' && 'text' in detail) showMessage(detail.text, detail.style)
  if ('isStorageFull' in detail && detail.isStorageFull) tellOfFullStorage(detail.courseId)
  for (const entry of waiting) if (entry.name === name) entry.handler(detail as EngineEvents[SyncEvent])
}
