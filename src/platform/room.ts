import { isStorageFull } from './errors'
import { createFile, deleteFile } from './files/files'
import { log } from './log'

/** The same on both ends: the service worker asks, and any engine answers. */
const makeLine = () => new BroadcastChannel('tarvo-room')
const QUESTION = 'Is there room?'

/** What is left of it after a kill goes at the next start. */
const TRIAL = 'internal/trial'

/** Twice the client's own files: browsers store what they have compiled beside them. */
const NEEDED = 6_000_000

/** Nothing but really written bytes tells. */
async function tryRoom(): Promise<boolean> {
  try {
    const file = await createFile(TRIAL)
    try {
      file.append(new Uint8Array(NEEDED))
    } finally {
      file.close()
    }
    return true
  } catch (error) {
    if (!isStorageFull(error)) throw error
    return false
  } finally {
    await deleteFile(TRIAL)
  }
}

export function answerForRoom() {
  const line = makeLine()
  line.onmessage = ({ data }) => {
    // The engine of another window answers on the same line.
    if (data !== QUESTION) return
    tryRoom().then(
      (hasRoom) => line.postMessage(hasRoom),
      (error) => log.error('room', error),
    )
  }
}

/** Undefined when no engine answers. */
const ask = () =>
  new Promise<boolean | undefined>((resolve) => {
    const line = makeLine()
    line.onmessage = ({ data }) => resolve(data)
    line.postMessage(QUESTION)
    setTimeout(resolve, 10_000)
  })

/**
 * Whether there is room for another version of the client. Engines of versions until December 2026 do not answer, nor does
 * one that cannot start. Where the app has been closed meanwhile, nobody can tell: the next start asks again. One that has
 * just been opened may not have heard the first question.
 */
export async function askForRoom(isAppOpen: () => Promise<boolean>) {
  for (let times = 0; times < 2; times++) {
    const hasRoom = await ask()
    if (hasRoom !== undefined) return hasRoom
    if (!(await isAppOpen())) return false
  }
  return true
}
