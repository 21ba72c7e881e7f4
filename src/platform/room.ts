import { isStorageFull } from './errors'
import { createFile, deleteFile } from './files/files'
import { log } from './log'

/** The same on both ends: the service worker asks, and any engine answers. */
const makeLine = () => new BroadcastChannel('tarvo-room')

/** What is left of it after a kill goes at the next start. */
const TRIAL = 'internal/trial'

/** Twice the client's own files: browsers store what they have compiled beside them. */
const NEEDED = 6_000_000

/** Nothing but really written bytes tells. */
async function tryRoom(): Promise<boolean> {
  const file = await createFile(TRIAL)
  try {
    file.append(new Uint8Array(NEEDED))
    return true
  } catch (error) {
    if (!isStorageFull(error)) throw error
    return false
  } finally {
    file.close()
    await deleteFile(TRIAL)
  }
}

export function answerForRoom() {
  const line = makeLine()
  line.onmessage = () =>
    tryRoom().then(
      (hasRoom) => line.postMessage(hasRoom),
      (error) => log.error('room', error),
    )
}

/** Whether there is room for another version of the client. Engines of versions until December 2026 do not answer. */
export const askForRoom = () =>
  new Promise<boolean>((resolve) => {
    const line = makeLine()
    line.onmessage = ({ data }) => resolve(data)
    line.postMessage('')
    setTimeout(resolve, 10_000, true)
  })
