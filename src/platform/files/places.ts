import { NO_PATH } from './fileErrors'
import { ifPresent } from './handles'
import { type Fill, isUnchanged, type Pack, packIn, replacePack } from './pack'
import { namesFromStorage, RESERVED, UNPACKED } from './paths'

/** Where a path leads: a name in a folder. */
interface Place {
  readonly name: string
  /** The folder on the disk, if it exists there. */
  readonly folder: FileSystemDirectoryHandle | undefined
  /** The pack that may hold the folder's files as well, and the folder's path in it: empty, or ending in "/". */
  readonly pack?: Pack
  readonly inPack: string
}

/**
 * What was found on the way to other files, by path: each step of a way takes the browser about as long as reading a
 * small file. A folder's handle stands for its path.
 */
const folders = new Map<string, FileSystemDirectoryHandle>()
const packs = new Map<string, Pack>()

/** After a deletion there may be nothing at the paths. */
export function forgetPlaces() {
  folders.clear()
  packs.clear()
}

async function folderIn(folder: FileSystemDirectoryHandle | undefined, name: string, create: boolean) {
  const opening = folder?.getDirectoryHandle(name, { create })
  return create ? opening : opening && ifPresent(opening)
}

async function folderAt(names: readonly string[], create: boolean): Promise<FileSystemDirectoryHandle | undefined> {
  const path = names.join('/')
  const known = folders.get(path)
  if (known) return known
  const name = names.at(-1)
  const folder = name
    ? await folderIn(await folderAt(names.slice(0, -1), create), name, create)
    : await navigator.storage.getDirectory()
  if (folder) folders.set(path, folder)
  return folder
}

async function packAt(names: readonly string[], create: boolean): Promise<Pack | undefined> {
  const path = names.join('/')
  const known = packs.get(path)
  if (known) return known
  const folder = await folderAt(names, create)
  const pack = folder && (await packIn(folder))
  if (pack) remember(names, pack)
  return pack
}

/** What was written over a pack lies in an ordinary folder. */
const wayOver = (names: readonly string[], { number }: Pack) => [...names, RESERVED, `${number}`, 'over']

function remember(names: readonly string[], pack: Pack) {
  packs.set(names.join('/'), pack)
  folders.set(wayOver(names, pack).join('/'), pack.over)
}

/** Whether somebody else has changed the pack that is known on the way. Everything is looked for anew then. */
export async function forgetChanged(path: string): Promise<boolean> {
  const names = namesFromStorage(path) ?? []
  const known = packs.get(names.slice(0, names.indexOf(UNPACKED) + 1).join('/'))
  if (!known || (await isUnchanged(known))) return false
  forgetPlaces()
  return true
}

/** Puts a new pack in the place of all that the folder at the path holds. */
export async function packInto(path: string, fill: Fill) {
  const { folder, name } = await makeWayTo(path)
  const pack = await replacePack(await folder.getDirectoryHandle(name, { create: true }), fill)
  remember(namesFromStorage(path) ?? [], pack)
}

/** A storage itself has no place: it can be neither written nor deleted. */
export async function placeOf(path: string, create = false): Promise<Place | undefined> {
  const names = namesFromStorage(path) ?? []
  const name = names.pop()
  if (!name || !names.length) return undefined
  const depth = names.indexOf(UNPACKED) + 1
  const pack = depth ? await packAt(names.slice(0, depth), create) : undefined
  if (!pack) return { name, folder: await folderAt(names, create), inPack: '' }
  const steps = names.slice(depth)
  const folder = await folderAt([...wayOver(names.slice(0, depth), pack), ...steps], create)
  return { name, folder, pack, inPack: steps.map((step) => `${step}/`).join('') }
}

/** As `placeOf`, with every folder on the way. */
export async function makeWayTo(path: string) {
  const place = await placeOf(path, true)
  if (!place?.folder) {
    throw new DOMException(`Not a path on the phone: ${path}`, namesFromStorage(path) ? NO_PATH : 'EncodingError')
  }
  return { name: place.name, folder: place.folder }
}
