import { createFile, deleteFile, findFile } from './files'

const RESERVE = 'internal/reserve'

const SIZE = 524_288

/**
 * Keeps room for the database, which is all that a full phone still has. Without it, not even the removal of a course
 * could be noted. Once given up, it comes back with the next start that finds room for it.
 */
export async function keepReserve() {
  if ((await findFile(RESERVE))?.size) return
  const file = await createFile(RESERVE)
  try {
    file.append(new Uint8Array(SIZE))
  } finally {
    file.close()
  }
}

export const giveUpReserve = () => deleteFile(RESERVE)
