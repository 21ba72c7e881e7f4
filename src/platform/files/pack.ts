import { append, ifPresent, namesIn, removeFrom, writeTo } from './handles'
import { RESERVED } from './paths'

/**
 * An unpacked folder keeps its files in one, since opening files costs most. It holds `.pack/<number>/` with
 * - `data`: the contents, one behind the other,
 * - `index`: a line that lists them all, then one for each name that was deleted since,
 * - `over`: a folder of what was written later, which stands over the packed files.
 * The highest number whose index has its first line is what the folder holds; a killed browser may leave others.
 */
export interface Pack {
  readonly number: number
  readonly over: FileSystemDirectoryHandle
  /** As it was made: nothing changes it. */
  readonly data: Blob
  readonly index: FileSystemFileHandle
  /** The index as it was when `files` was read from it. */
  readonly stamp: string
  readonly files: Files
}

export type PackedFile = readonly [name: string, offset: number, size: number]
type Files = Map<string, PackedFile>

/** Writes the contents and lists them. */
export type Fill = (data: FileSystemSyncAccessHandle) => Promise<PackedFile[]>

/** Undefined while the first line is not whole. */
function filesIn(index: string): Files | undefined {
  const [list, ...lines] = index.split('\n').slice(0, -1)
  if (list === undefined) return undefined
  const deleted = lines.map(deletedIn).filter((name) => name !== undefined)
  const packed = (JSON.parse(list) as PackedFile[]).filter(([name]) => !deleted.some((other) => covers(other, name)))
  return byName(packed)
}

const byName = (files: readonly PackedFile[]): Files => new Map(files.map((file) => [file[0], file]))

/** A killed browser may have left a part of a line: what it was to delete is still there. */
function deletedIn(line: string): string | undefined {
  try {
    return JSON.parse(line)
  } catch {
    return undefined
  }
}

/** A name that ends in "/" stands for all that is in the folder. */
const covers = (name: string, file: string) => name === file || (name.endsWith('/') && file.startsWith(name))

const stampOf = (index: File) => `${index.size} ${index.lastModified}`

/** False once another pack has taken its place, or a file in it was deleted. */
export async function isUnchanged({ index, stamp }: Pack): Promise<boolean> {
  const file = await ifPresent(index.getFile())
  return file !== undefined && stampOf(file) === stamp
}

async function open(packs: FileSystemDirectoryHandle, number: number): Promise<Pack | undefined> {
  const folder = await packs.getDirectoryHandle(`${number}`)
  const index = await folder.getFileHandle('index')
  const file = await index.getFile()
  const files = filesIn(await file.text())
  if (!files) return undefined
  const [data, over] = await Promise.all([
    folder.getFileHandle('data').then((handle) => handle.getFile()),
    folder.getDirectoryHandle('over'),
  ])
  return { number, index, stamp: stampOf(file), files, data, over }
}

/** The newest first. */
async function numbersIn(packs: FileSystemDirectoryHandle): Promise<number[]> {
  return (await namesIn(packs)).map(Number).sort((a, b) => b - a)
}

/** What was unpacked into the folder, if anything was. */
export async function packIn(folder: FileSystemDirectoryHandle): Promise<Pack | undefined> {
  const packs = await ifPresent(folder.getDirectoryHandle(RESERVED))
  return packs && newest(packs, await numbersIn(packs))
}

async function newest(packs: FileSystemDirectoryHandle, numbers: readonly number[]): Promise<Pack | undefined> {
  for (const number of numbers) {
    const pack = await ifPresent(open(packs, number))
    if (pack) return pack
  }
  return undefined
}

const encode = (text: string) => new TextEncoder().encode(text)

/** Puts a new pack in the place of all that the folder holds, in one step; a failure leaves what was there. */
export async function replacePack(folder: FileSystemDirectoryHandle, fill: Fill): Promise<Pack> {
  const packs = await folder.getDirectoryHandle(RESERVED, { create: true })
  const remove = (number: number) => removeFrom(packs, `${number}`)
  const numbers = await numbersIn(packs)
  const old = (await newest(packs, numbers))?.number ?? 0
  for (const number of numbers) if (number !== old) await remove(number)
  const pack = await make(packs, old + 1, fill)
  if (old) await remove(old)
  return pack
}

async function make(packs: FileSystemDirectoryHandle, number: number, fill: Fill): Promise<Pack> {
  const folder = await packs.getDirectoryHandle(`${number}`, { create: true })
  try {
    const [over, data, index] = await Promise.all([
      folder.getDirectoryHandle('over', { create: true }),
      folder.getFileHandle('data', { create: true }),
      folder.getFileHandle('index', { create: true }),
    ])
    const files = await writeTo(data, fill)
    await writeTo(index, (lines) => {
      append(lines, encode(JSON.stringify(files)))
      lines.flush()
      append(lines, encode('\n'))
    })
    const [made, list] = await Promise.all([data.getFile(), index.getFile()])
    return { number, index, stamp: stampOf(list), files: byName(files), data: made, over }
  } catch (error) {
    await removeFrom(packs, `${number}`)
    throw error
  }
}

/** Hides a packed file; a name that ends in "/" hides a folder. */
export async function deletePacked({ index, files }: Pack, name: string) {
  const deleted = [...files.keys()].filter((file) => covers(name, file))
  if (!deleted.length) return
  await writeTo(index, (lines) => append(lines, encode(`\n${JSON.stringify(name)}\n`)))
  for (const file of deleted) files.delete(file)
}
