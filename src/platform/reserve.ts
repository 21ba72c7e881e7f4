import { sql } from '@/records/sql'
import { isStorageFull } from './errors'
import { writeTo } from './files/handles'
import { makeWayTo } from './files/places'
import { log } from './log'
import { store } from './store'

const TRIAL = 'internal/trial'

/** Browsers give a growing file twice its size, which has to be there at once. */
async function hasRoomFor(size: number): Promise<boolean> {
  try {
    const { folder, name } = await makeWayTo(TRIAL)
    const hasGrown = await writeTo(await folder.getFileHandle(name, { create: true }), (access) => {
      // Without room, browsers throw, or leave the file as it was.
      access.truncate(size)
      const grown = access.getSize()
      access.truncate(0)
      return grown === size
    })
    await folder.removeEntry(name)
    return hasGrown
  } catch (error) {
    if (!isStorageFull(error)) throw error
    return false
  }
}

/**
 * Keeps free pages in the database, and a log as long as they are. A full phone takes no other bytes than what its files
 * already have: without them, neither a trainee's answer nor the removal of a course could be noted.
 */
export async function keepReserve() {
  try {
    const size = store.number(sql`select page_count * page_size from pragma_page_count, pragma_page_size`)
    const hasRoom = await hasRoomFor(size)
    store.letGrow(hasRoom)
    if (hasRoom) store.growReserve()
  } catch (error) {
    log.error('reserve', error)
  }
}
