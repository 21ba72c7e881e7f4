/** What the engine tells the page. */
export interface EngineEvents {
  /** The database is open in another window; the engine waits for it. */
  elsewhere: object
  message: { text: string; style: 'info' | 'error' }
  /** The list of courses, or the trainee's own record, has been written anew. */
  refreshed: object
  /** An attempt at a quiz has been handed in, which the trainee may still be looking at. */
  quizEnded: object
  /**
   * Another chapter, quiz or form is being fetched now, or none until the next try. What was fetched before is there, or
   * has failed.
   */
  partStarted: object
  /** How much of the package that is being fetched has come. */
  ScormProgress: { ProgressValue: string; ProgressPercentage: number }
  courseDownloaded: { courseId: number }
  /** Nothing more comes for now, or at all: the phone has no room for the course. */
  downloadStopped: { courseId: number; isStorageFull: boolean }
  syncStart: { unit: string }
  syncComplete: { unit: string }
  syncError: { unit: string; message: string; isSessionEnded: boolean }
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
