/**
 * A path names a file or folder on the phone from its storage down: `internal/TARVO/SCORM/abc/Content/index.html`.
 * An address is where a frame finds the same file: the path as it stands, behind `ADDRESS`.
 */

const ADDRESS = '/TARVO/files/'

/** Internal and external storage of the phone. */
const STORAGES = ['internal', 'external']

/** The folder's own files, beside what it was given to keep. */
export const RESERVED = '.pack'

/** An archive is unpacked into the folder of this name beside it. Packed files are looked for nowhere else. */
export const UNPACKED = 'Content'

/** Where the files lie that were unpacked in the folder, whose path or address is given. */
export const unpackedIn = (folder: string) => folder.replace(/\/?$/, `/${UNPACKED}`)

/** Type 1 is internal storage; every other is external storage, which only Android has. */
export const storageOf = (StorageTypeId: number) =>
  StorageTypeId !== 1 && /Android/.test(navigator.userAgent) ? 'external' : 'internal'

/** A folder's address ends in "/" as its path does, so that names can be appended to it. */
export const addressOf = (path: string) => ADDRESS + path

export const isStored = (address: string) => address.startsWith(ADDRESS)

/** Empty, which is no file's path, for an address of something else. */
export const pathOf = (address: string) => (isStored(address) ? address.slice(ADDRESS.length) : '')

/** An address for a frame to open: "#", "?" and "%" are letters of names. */
export const encoded = (address: string) => encodeURI(address).replace(/[#?]/g, encodeURIComponent)

/** An address as it was before a browser encoded it; what nobody has encoded can stay as it is. */
export function decoded(address: string): string {
  try {
    return decodeURIComponent(address)
  } catch {
    return address
  }
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: names with such characters are what it looks for
const isName = (text: string) => !/^\.{1,2}$|[\\\x00-\x1f]/.test(text) && text !== RESERVED

/** The names that a path goes through; undefined when one of them could lead elsewhere than down. */
export function namesIn(path: string): string[] | undefined {
  const names = path.split('/').filter((name) => name !== '')
  return names.every(isName) ? names : undefined
}

/** As `namesIn`, for a path from a storage down. */
export function namesFromStorage(path: string): string[] | undefined {
  const names = namesIn(path)
  return names && STORAGES.includes(names[0] ?? '') ? names : undefined
}

/** For an address from outside, which can lead up and out of the phone's files, as browsers understand it. */
export function leadsToFile(address: string): boolean {
  if (!isStored(address)) return false
  const { pathname } = new URL(address, 'http://phone')
  return namesFromStorage(decoded(pathOf(pathname))) !== undefined
}
