import { isStorageFull } from '../errors'
import { makeQueue } from '../queue'

/** Small steps on the browser's own file handles. */

declare global {
  interface FileSystemFileHandle {
    /** Gives the file that name in the folder, in the place of the file that had it. */
    move(folder: FileSystemDirectoryHandle, name: string): Promise<void>
  }
}

/** A handle that nothing refers to may be collected while its access is being opened, which then never ends. */
const opening = new Set<FileSystemFileHandle>()

export async function openAccess(file: FileSystemFileHandle): Promise<FileSystemSyncAccessHandle> {
  opening.add(file)
  try {
    return await file.createSyncAccessHandle()
  } finally {
    opening.delete(file)
  }
}

/** Without room, browsers throw, or tell another number than was asked for: a smaller one, or one far above it. */
export function writeAt(access: FileSystemSyncAccessHandle, at: number, bytes: Uint8Array) {
  let written = 0
  try {
    written = access.write(bytes, { at })
  } catch (error) {
    if (!isStorageFull(error)) throw error
  }
  if (written !== bytes.length) throw new DOMException('The phone’s storage is full', 'QuotaExceededError')
}

/** To put a large file on the disk all at once would hold up everything else. */
const FLUSHED_BLOCK = 2_097_152

/**
 * What a full disk took of the bytes goes at once: without one free byte even a deletion fails, and a browser that cannot
 * note it may drop all that the app has stored.
 */
export function append(access: FileSystemSyncAccessHandle, bytes: Uint8Array) {
  const size = access.getSize()
  try {
    writeAt(access, size, bytes)
  } catch (error) {
    access.truncate(size)
    throw error
  }
  if (size % FLUSHED_BLOCK >= (size + bytes.length) % FLUSHED_BLOCK) access.flush()
}

/** Everything that the steps wrote is on the disk afterwards. */
export async function writeTo<T>(
  file: FileSystemFileHandle,
  steps: (access: FileSystemSyncAccessHandle) => T | Promise<T>,
): Promise<T> {
  const access = await openAccess(file)
  try {
    const result = await steps(access)
    access.flush()
    return result
  } finally {
    access.close()
  }
}

const MISSING = ['NotFoundError', 'TypeMismatchError']

/** Undefined when there is no such file or folder. */
export async function ifPresent<T>(handle: Promise<T>): Promise<T | undefined> {
  try {
    return await handle
  } catch (error) {
    if (error instanceof DOMException && MISSING.includes(error.name)) return undefined
    throw error
  }
}

async function removeFile(folder: FileSystemDirectoryHandle, file: FileSystemFileHandle) {
  // Room comes first: what cannot be opened goes all the same.
  const access = await openAccess(file).catch(() => undefined)
  access?.truncate(0)
  access?.close()
  await folder.removeEntry(file.name)
}

async function remove(folder: FileSystemDirectoryHandle, name: string) {
  const file = await ifPresent(folder.getFileHandle(name))
  if (file) return removeFile(folder, file)
  const inner = await folder.getDirectoryHandle(name)
  for (const inside of (await namesIn(inner)).sort().reverse()) await remove(inner, inside)
  await folder.removeEntry(name)
}

const removals = makeQueue()

/**
 * Deletes a file, or a folder with all that is in it. Each file is emptied first: at their next start, browsers have
 * forgotten by how much files had grown, but still take off the size of each that is deleted. Below zero they count 4 GB, and
 * the phone is full for good. The last names go first, so that no pack keeps its index without its data.
 */
export const removeFrom = (folder: FileSystemDirectoryHandle, name: string) => removals(() => remove(folder, name))

export async function namesIn(folder: FileSystemDirectoryHandle): Promise<string[]> {
  const names: string[] = []
  for await (const name of folder.keys()) names.push(name)
  return names
}
