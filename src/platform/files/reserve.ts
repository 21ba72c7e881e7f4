import { log } from '../log'
import { createFile, deleteFile, findFile } from './files'

const RESERVE = 'internal/reserve'
const SIZE = 524_288

let giving: Promise<void> | undefined

/**
 * Keeps room for the database, which is all that a full phone still has: without it, neither a trainee's answer nor the
 * removal of a course could be noted. Once given up, it comes back with the next start that finds room for it.
 */
export async function keepReserve() {
  await giving
  giving = undefined
  if ((await findFile(RESERVE))?.size) return
  const file = await createFile(RESERVE)
  try {
    file.append(new Uint8Array(SIZE))
  } finally {
    file.close()
  }
}

/** Several may ask for it at once. */
export function giveUpReserve(): Promise<void> {
  giving ??= deleteFile(RESERVE).catch((error) => log.error('giveUpReserve', error))
  return giving
}
