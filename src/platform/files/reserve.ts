import { isStorageFull } from '../errors'
import { log } from '../log'
import { createFile, deleteFile, findFile } from './files'

const RESERVE = 'internal/reserve'
const SIZE = 524_288

let last = Promise.resolve()

/** One step after another, since a file that is being written cannot be deleted. */
function next(step: () => Promise<void>): Promise<void> {
  last = last.then(step).catch((error) => log.error('reserve', error))
  return last
}

/**
 * Keeps room for the database, which is all that a full phone still has: without it, neither a trainee's answer nor the
 * removal of a course could be noted. Once given up, it comes back with the next start that finds room for it.
 */
export const keepReserve = () =>
  next(async () => {
    if ((await findFile(RESERVE))?.size) return
    const file = await createFile(RESERVE)
    try {
      file.append(new Uint8Array(SIZE))
    } finally {
      file.close()
    }
  })

/** The next try of whatever has failed for lack of room can succeed then. */
export const giveUpReserve = () => next(() => deleteFile(RESERVE))

/** Takes steps in the database, and takes them once more with the reserve where there was no room for them. */
export async function withReserve(steps: () => void) {
  try {
    steps()
  } catch (error) {
    if (!isStorageFull(error)) throw error
    await giveUpReserve()
    steps()
  }
}
