import type { User } from './session'

/** What the engine tells the page. */
export interface EngineEvents {
  message: { text: string; style: 'info' | 'error' }
  session: User
  syncStart: { unit: string }
  syncComplete: { unit: string }
  syncError: { unit: string; message: string }
}

export type Listener = <Name extends keyof EngineEvents>(name: Name, detail: EngineEvents[Name]) => unknown

const listeners = new Set<Listener>()

export function tell<Name extends keyof EngineEvents>(name: Name, detail: EngineEvents[Name]) {
  for (const listener of listeners) listener(name, detail)
}

export function listen(listener: Listener): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}
