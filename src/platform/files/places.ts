import { ifPresent } from './handles'
import { isUnchanged, type Pack, packIn } from './pack'
import { namesFromStorage } from './paths'

interface FolderPlace {
  /** The folder on the disk, if it exists there. */
  readonly folder: FileSystemDirectoryHandle | undefined
  /** The pack that may hold the folder's files as well, and the folder's path in it: empty, or ending in "/". */
  readonly pack?: Pack
  readonly inPack: string
}

/** Where a path leads: a name in a folder. */
export interface Place extends FolderPlace {
  readonly name: string
}

/** The last unpacked folder on a way. A frame asks for many files of one package in a row. */
let latest: { path: string; pack: Pack } | undefined

async function startFor(path: string): Promise<{ place: FolderPlace; done: string }> {
  if (latest && path.startsWith(latest.path) && (await isUnchanged(latest.pack))) {
    return { place: inside(latest.pack), done: latest.path }
  }
  return { place: { folder: await navigator.storage.getDirectory(), inPack: '' }, done: '' }
}

const inside = (pack: Pack): FolderPlace => ({ folder: pack.over, pack, inPack: '' })

async function folderIn({ folder: parent, pack, inPack }: FolderPlace, name: string, create: boolean) {
  const opening = parent?.getDirectoryHandle(name, { create })
  const folder = create ? await opening : opening && (await ifPresent(opening))
  return { folder, pack, inPack: `${inPack}${name}/` }
}

/** A storage itself has no place: it can be neither written nor deleted. */
export async function placeOf(path: string, create = false): Promise<Place | undefined> {
  const names = namesFromStorage(path) ?? []
  const name = names.pop()
  if (!name || !names.length) return undefined
  let { place, done } = await startFor(`${names.join('/')}/`)
  for (const step of names.slice(done.split('/').length - 1)) {
    place = await folderIn(place, step, create)
    done += `${step}/`
    const pack = place.folder && (await packIn(place.folder))
    if (!pack) continue
    latest = { path: done, pack }
    place = inside(pack)
  }
  return { name, ...place }
}

/** As `placeOf`, with every folder on the way. */
export async function makeWayTo(path: string) {
  const place = await placeOf(path, true)
  if (!place?.folder) throw new DOMException(`Not a path on the phone: ${path}`, 'EncodingError')
  return { name: place.name, folder: place.folder }
}
