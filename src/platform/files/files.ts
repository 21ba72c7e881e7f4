import { append, ifPresent, namesIn, openAccess, removeFrom, writeAt, writeTo } from './handles'
import { deletePacked } from './pack'
import { addressOf } from './paths'
import { forgetChanged, forgetPlaces, makeWayTo, placeOf } from './places'

export const hasFiles = () => 'getDirectory' in (navigator.storage ?? {})

/** Returns the folder's address. */
export async function makeFolder(path: string): Promise<string> {
  const { folder, name } = await makeWayTo(path)
  await folder.getDirectoryHandle(name, { create: true })
  return addressOf(path.replace(/\/*$/, '/'))
}

/** An empty file at the path, whose content is then appended block by block. */
export async function createFile(path: string) {
  const { folder, name } = await makeWayTo(path)
  const access = await openAccess(await folder.getFileHandle(name, { create: true }))
  access.truncate(0)
  return {
    append: (block: Uint8Array) => append(access, block),
    close() {
      try {
        access.flush()
      } finally {
        access.close()
      }
    },
  }
}

async function writeWhole(folder: FileSystemDirectoryHandle, name: string, content: Uint8Array) {
  const file = await folder.getFileHandle(name, { create: true })
  try {
    await writeTo(file, (access) => {
      access.truncate(0)
      append(access, content)
    })
    return file
  } catch (error) {
    // A part of a file would keep the last free bytes of a full phone.
    await removeFrom(folder, name).catch(() => {})
    throw error
  }
}

/** A page holds a trainee's place, of up to 64,000 letters. */
const ROOM_TO_GROW = 65_536

/** The text with blanks behind it, in so many bytes. */
function padded(text: Uint8Array, size: number) {
  const bytes = new Uint8Array(size).fill(' '.charCodeAt(0))
  bytes.set(text)
  return bytes
}

/**
 * Puts a page in the place of the old one. Where it fits, it goes over the old bytes, since a full phone takes no others:
 * a killed browser leaves parts of both, so each opening puts the page there anew. A longer one comes in one step.
 */
export async function replacePage(path: string, page: Uint8Array) {
  const { folder, name } = await makeWayTo(path)
  const old = await ifPresent(folder.getFileHandle(name))
  const size = (await old?.getFile())?.size ?? 0
  if (old && size >= page.length) return writeTo(old, (access) => writeAt(access, 0, padded(page, size)))
  const content = padded(page, page.length + ROOM_TO_GROW)
  const next = await writeWhole(folder, `${name}.next`, content)
  try {
    await next.move(folder, name)
  } catch {
    // Not every browser can do that. There, a phone that ends the app just now leaves a part of the content.
    await removeFrom(folder, next.name)
    await writeWhole(folder, name, content)
  }
}

/** The file's content, not yet read; undefined when there is none. */
export async function findFile(path: string): Promise<Blob | undefined> {
  const place = await placeOf(path)
  if (!place) return undefined
  const { name, folder, pack, inPack } = place
  const file = folder && (await ifPresent(folder.getFileHandle(name).then((handle) => handle.getFile())))
  const packed = pack?.files.get(inPack + name)
  if (file || !pack || !packed) return file
  const [, offset, size] = packed
  return pack.data.slice(offset, offset + size)
}

/** As `findFile`, for the service worker: it does not hear of what the engine changes. */
export async function findFileAnew(path: string): Promise<Blob | undefined> {
  const [file, isChanged] = await Promise.all([findFile(path), forgetChanged(path)])
  return isChanged ? findFile(path) : file
}

export async function readFile(path: string): Promise<Uint8Array | undefined> {
  const file = await findFile(path)
  return file && new Uint8Array(await file.arrayBuffer())
}

export async function deleteFile(path: string) {
  const place = await placeOf(path)
  if (!place) return
  const { name, folder, pack, inPack } = place
  if (pack) await deletePacked(pack, inPack + name)
  if (folder && (await ifPresent(folder.getFileHandle(name)))) await ifPresent(removeFrom(folder, name))
}

/** The names of what a folder holds. */
export async function contentsOf(path: string): Promise<string[]> {
  const place = await placeOf(path)
  const folder = place?.folder && (await ifPresent(place.folder.getDirectoryHandle(place.name)))
  return folder ? namesIn(folder) : []
}

/** With everything in it. */
export async function deleteFolder(path: string) {
  const place = await placeOf(path)
  if (!place) return
  const { name, folder, pack, inPack } = place
  if (pack) await deletePacked(pack, `${inPack}${name}/`)
  if (!folder || !(await ifPresent(folder.getDirectoryHandle(name)))) return
  try {
    await ifPresent(removeFrom(folder, name))
  } finally {
    forgetPlaces()
  }
}
