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

/** The ways down to each folder that may hold a pack, the outermost first: a package's folder may bear that name, too. */
const unpackedOn = (names: readonly string[]) =>
  names.flatMap((name, index) => (name === UNPACKED ? [names.slice(0, index + 1)] : []))

/** Whether somebody else has changed the pack that is known on the way. Everything is looked for anew then. */
export async function forgetChanged(path: string): Promise<boolean> {
  const names = namesFromStorage(path) ?? []
  const known = unpackedOn(names)
    .map((way) => packs.get(way.join('/')))
    .find(Boolean)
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
  for (const way of unpackedOn(names)) {
    const pack = await packAt(way, create)
    if (!pack) continue
    const steps = names.slice(way.length)
    const folder = await folderAt([...wayOver(way, pack), ...steps], create)
    return { name, folder, pack, inPack: steps.map((step) => `${step}/`).join('') }
  }
  return { name, folder: await folderAt(names, create), inPack: '' }
}

/** As `placeOf`, with every folder on the way. */
export async function makeWayTo(path: string) {
  const place = await placeOf(path, true)
  if (!place?.folder) {
    throw new DOMException(`Not a path on the phone: ${path}`, namesFromStorage(path) ? NO_PATH : 'EncodingError')
  }
  return { name: place.name, folder: place.folder }
}
