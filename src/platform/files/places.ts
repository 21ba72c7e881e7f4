import { ifPresent } from './handles'
import { type Pack, packIn } from './pack'
import { namesFromStorage } from './paths'

/** Where a path leads. */
export interface Place {
  readonly name: string
  /** The folder that the name is in, if it exists on the disk. */
  readonly folder: FileSystemDirectoryHandle | undefined
  /** The pack that the name may be in as well, and the folder's own path there: empty, or ending in "/". */
  readonly pack: Pack | undefined
  readonly inPack: string
}

/** A storage itself has no place: it can be neither written nor deleted. */
export async function placeOf(path: string, create = false): Promise<Place | undefined> {
  const names = namesFromStorage(path) ?? []
  const name = names.pop()
  if (!name || !names.length) return undefined
  let folder: FileSystemDirectoryHandle | undefined = await navigator.storage.getDirectory()
  let pack: Pack | undefined
  let inPack = ''
  for (const [index, step] of names.entries()) {
    const next: Promise<FileSystemDirectoryHandle> | undefined = folder?.getDirectoryHandle(step, { create })
    folder = create ? await next : next && (await ifPresent(next))
    inPack += `${step}/`
    const unpacked: Pack | undefined = folder && (await packIn(folder, names.slice(0, index + 1).join('/')))
    if (unpacked) {
      pack = unpacked
      folder = unpacked.over
      inPack = ''
    }
  }
  return { name, folder, pack, inPack }
}

/** As `placeOf`, with every folder on the way. */
export async function makeWayTo(path: string) {
  const place = await placeOf(path, true)
  if (!place?.folder) throw new DOMException(`Not a path on the phone: ${path}`, 'EncodingError')
  return { name: place.name, folder: place.folder }
}
