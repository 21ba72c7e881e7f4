import { Inflate, inflateSync } from 'fflate'
import { giveWay } from '../turns'
import { addToChecksum } from './checksum'
import { namesIn } from './paths'

/** Reads zip archives where they lie, by the directory at their end, a block at a time. */

export interface Entry {
  readonly path: string
  readonly isDeflated: boolean
  readonly checksum: number
  readonly packedSize: number
  readonly size: number
  /** Where the entry's own header is. */
  readonly offset: number
}

const END_MARK = 0x06054b50
const END_SIZE = 22
const MAX_COMMENT = 0xffff
const ENTRY_MARK = 0x02014b50
const ENTRY_SIZE = 46
const HEADER_MARK = 0x04034b50
const HEADER_SIZE = 30

/** The zip64 form: numbers that do not fit into 32 bits stand in wider places elsewhere. */
const WIDE_END_MARK = 0x06064b50
const WIDE_END_SIZE = 56
const LOCATOR_MARK = 0x07064b50
const LOCATOR_SIZE = 20
const WIDE_FIELD = 1
const IS_ELSEWHERE = 0xffffffff

const ENCRYPTED = 1
const STORED = 0
const DEFLATED = 8

/** Larger files are read in parts, since a slow phone does nothing else while it inflates one. */
const BUFFER = 524_288
/** Smaller parts where each may grow to a thousand times its size. */
const INFLATED_BLOCK = 65_536

const damaged = () => new Error('The archive is damaged')

function readInto<Bytes extends Uint8Array>(bytes: Bytes, archive: FileSystemSyncAccessHandle, offset: number): Bytes {
  if (archive.read(bytes, { at: offset }) < bytes.length) throw damaged()
  return bytes
}

function viewAt(archive: FileSystemSyncAccessHandle, offset: number, size: number): DataView {
  if (size > archive.getSize()) throw damaged()
  return new DataView(readInto(new Uint8Array(size), archive, offset).buffer)
}

const wide = (view: DataView, at: number) => Number(view.getBigUint64(at, true))

function directoryOf(archive: FileSystemSyncAccessHandle) {
  const tailSize = Math.min(archive.getSize(), LOCATOR_SIZE + END_SIZE + MAX_COMMENT)
  const tail = viewAt(archive, archive.getSize() - tailSize, tailSize)
  let end = tailSize - END_SIZE
  while (end >= 0 && tail.getUint32(end, true) !== END_MARK) end--
  if (end < 0) throw damaged()
  const locator = end - LOCATOR_SIZE
  if (locator >= 0 && tail.getUint32(locator, true) === LOCATOR_MARK) {
    return wideDirectoryOf(archive, wide(tail, locator + 8))
  }
  const [count, size, offset] = [
    tail.getUint16(end + 10, true),
    tail.getUint32(end + 12, true),
    tail.getUint32(end + 16, true),
  ]
  return { count, directory: viewAt(archive, offset, size) }
}

function wideDirectoryOf(archive: FileSystemSyncAccessHandle, offset: number) {
  const end = viewAt(archive, offset, WIDE_END_SIZE)
  if (end.getUint32(0, true) !== WIDE_END_MARK) throw damaged()
  return { count: wide(end, 32), directory: viewAt(archive, wide(end, 48), wide(end, 40)) }
}

/** How large an entry is, and where. Its wide field has only those numbers that do not fit, in this order. */
function extentOf(directory: DataView, at: number) {
  const extent = [24, 20, 42].map((offset) => directory.getUint32(at + offset, true))
  let next = extent.includes(IS_ELSEWHERE) ? wideFieldOf(directory, at) : 0
  const [size = 0, packedSize = 0, offset = 0] = extent.map((value) => {
    if (value !== IS_ELSEWHERE) return value
    next += 8
    return wide(directory, next - 8)
  })
  return { size, packedSize, offset }
}

function wideFieldOf(directory: DataView, entry: number): number {
  const short = (at: number) => directory.getUint16(at, true)
  let at = entry + ENTRY_SIZE + short(entry + 28)
  const end = at + short(entry + 30)
  while (at < end && short(at) !== WIDE_FIELD) at += 4 + short(at + 2)
  if (at >= end) throw damaged()
  return at + 4
}

/** What code page 437 has from 128 on. */
const OLD_LETTERS =
  'ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥₧ƒáíóúñÑªº¿⌐¬½¼¡«»░▒▓│┤╡╢╖╕╣║╗╝╜╛┐└┴┬├─┼╞╟╚╔╩╦╠═╬╧╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀αßΓπΣσµτΦΘΩδ∞φε∩≡±≥≤⌠⌡÷≈°∙·√ⁿ²■\u00a0'

/** Many archives hold UTF-8 names without saying so, and what is not UTF-8 hardly ever looks like it. */
function decodeName(bytes: Uint8Array): string {
  try {
    return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes)
  } catch {
    return Array.from(bytes, (byte) => (byte < 128 ? String.fromCharCode(byte) : OLD_LETTERS[byte - 128])).join('')
  }
}

/** Undefined when the name leads out of the folder that is unpacked into. A Mac's folder icons are named "Icon\r". */
function pathIn(name: string): string | undefined {
  const path = name
    .replaceAll('\r', '')
    .replaceAll('\\', '/')
    .replace(/(^|\/)(\.\/)+/g, '$1')
  return /^(\/|[a-z]:)/i.test(path) ? undefined : namesIn(path)?.join('/')
}

function nameAt(directory: DataView, at: number): string {
  if (at + ENTRY_SIZE > directory.byteLength || directory.getUint32(at, true) !== ENTRY_MARK) throw damaged()
  const size = directory.getUint16(at + 28, true)
  if (at + ENTRY_SIZE + size > directory.byteLength) throw damaged()
  return decodeName(new Uint8Array(directory.buffer, at + ENTRY_SIZE, size))
}

/** Fails when the entry is not to be unpacked. */
function entryAt(directory: DataView, at: number, name: string): Entry {
  const path = pathIn(name)
  const method = directory.getUint16(at + 10, true)
  if (path === undefined) throw new Error(`The archive holds a file for another folder: ${name}`)
  if (directory.getUint16(at + 8, true) & ENCRYPTED) throw new Error('The archive is encrypted')
  if (method !== STORED && method !== DEFLATED) throw new Error(`The archive is packed in an unknown way: ${method}`)
  const checksum = directory.getUint32(at + 16, true)
  return { path, isDeflated: method === DEFLATED, checksum, ...extentOf(directory, at) }
}

/** Each entry is followed by its name, its fields and its comment. */
const sizeAt = (directory: DataView, at: number) =>
  [28, 30, 32].reduce((size, offset) => size + directory.getUint16(at + offset, true), ENTRY_SIZE)

/** All files of the archive; of several with one name the last. */
export function entriesOf(archive: FileSystemSyncAccessHandle): Entry[] {
  const { count, directory } = directoryOf(archive)
  const entries = new Map<string, Entry>()
  for (let index = 0, at = 0; index < count; index++, at += sizeAt(directory, at)) {
    const name = nameAt(directory, at)
    const entry = entryAt(directory, at, name)
    const isFolder = /[\\/]$/.test(name)
    if (!isFolder) entries.set(entry.path, entry)
  }
  return [...entries.values()]
}

/**
 * Makes the function that hands over an entry's content piece by piece, and fails at the end when it is not what was
 * packed. The buffers serve all entries, since making them anew takes longer than inflating: use a piece at once.
 */
export function extractorOf(archive: FileSystemSyncAccessHandle) {
  const packed = new Uint8Array(BUFFER)
  const unpacked = new Uint8Array(BUFFER)
  const read = (offset: number, size: number) => readInto(packed.subarray(0, size), archive, offset)

  function startOf({ offset }: Entry): number {
    const header = new DataView(read(offset, HEADER_SIZE).buffer)
    if (header.getUint32(0, true) !== HEADER_MARK) throw damaged()
    return offset + HEADER_SIZE + header.getUint16(26, true) + header.getUint16(28, true)
  }

  async function* blocksOf(entry: Entry, blockSize: number) {
    const start = startOf(entry)
    for (let done = 0; done < entry.packedSize; done += blockSize) {
      yield read(start + done, Math.min(blockSize, entry.packedSize - done))
      await giveWay()
    }
  }

  async function unpackEntry(entry: Entry, take: (content: Uint8Array) => void) {
    if (!entry.isDeflated) {
      for await (const block of blocksOf(entry, BUFFER)) take(block)
    } else if (Math.max(entry.packedSize, entry.size) <= BUFFER) {
      for await (const block of blocksOf(entry, BUFFER))
        take(inflateSync(block, { out: unpacked.subarray(0, entry.size) }))
    } else {
      const inflate = new Inflate(take)
      for await (const block of blocksOf(entry, INFLATED_BLOCK)) inflate.push(block)
    }
  }

  return async function extract(entry: Entry, use: (content: Uint8Array) => void) {
    let size = 0
    let checksum = 0
    await unpackEntry(entry, (content) => {
      size += content.length
      checksum = addToChecksum(checksum, content)
      use(content)
    })
    if (size !== entry.size || checksum !== entry.checksum) throw damaged()
  }
}
