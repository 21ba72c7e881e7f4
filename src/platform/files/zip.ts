import { Inflate } from 'fflate'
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

const ENCRYPTED = 1
const STORED = 0
const DEFLATED = 8

/** Small, since a block of zeros inflates to a thousand times its size. */
const BLOCK = 65_536

const damaged = () => new Error('The archive is damaged')

function read(archive: FileSystemSyncAccessHandle, offset: number, size: number): DataView<ArrayBuffer> {
  if (offset + size > archive.getSize()) throw damaged()
  const bytes = new Uint8Array(size)
  if (archive.read(bytes, { at: offset }) < size) throw damaged()
  return new DataView(bytes.buffer)
}

function directoryOf(archive: FileSystemSyncAccessHandle) {
  const tailSize = Math.min(archive.getSize(), END_SIZE + MAX_COMMENT)
  const tail = read(archive, archive.getSize() - tailSize, tailSize)
  let end = tailSize - END_SIZE
  while (end >= 0 && tail.getUint32(end, true) !== END_MARK) end--
  if (end < 0) throw damaged()
  const [count, size, offset] = [
    tail.getUint16(end + 10, true),
    tail.getUint32(end + 12, true),
    tail.getUint32(end + 16, true),
  ]
  return { count, directory: read(archive, offset, size) }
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

/** Undefined when the name leads out of the folder that is unpacked into. */
const pathIn = (name: string) => (/^(\/|[a-z]:)/i.test(name) ? undefined : namesIn(name)?.join('/'))

/** All files of the archive; of several with one name the last. Fails when one is not to be unpacked. */
export function entriesOf(archive: FileSystemSyncAccessHandle): Entry[] {
  const { count, directory } = directoryOf(archive)
  const entries = new Map<string, Entry>()
  let at = 0
  for (let index = 0; index < count; index++) {
    if (at + ENTRY_SIZE > directory.byteLength || directory.getUint32(at, true) !== ENTRY_MARK) throw damaged()
    const short = (offset: number) => directory.getUint16(at + offset, true)
    const long = (offset: number) => directory.getUint32(at + offset, true)
    const nameEnd = at + ENTRY_SIZE + short(28)
    if (nameEnd > directory.byteLength) throw damaged()
    const name = decodeName(new Uint8Array(directory.buffer, at + ENTRY_SIZE, short(28)))
    const method = short(10)
    const path = pathIn(name)
    if (path === undefined) throw new Error(`The archive holds a file for another folder: ${name}`)
    if (short(8) & ENCRYPTED) throw new Error('The archive is encrypted')
    if (method !== STORED && method !== DEFLATED) throw new Error(`The archive is packed in an unknown way: ${method}`)
    if (!name.endsWith('/')) {
      const isDeflated = method === DEFLATED
      entries.set(path, {
        path,
        isDeflated,
        checksum: long(16),
        packedSize: long(20),
        size: long(24),
        offset: long(42),
      })
    }
    at = nameEnd + short(30) + short(32)
  }
  return [...entries.values()]
}

const CHECKSUMS = Int32Array.from({ length: 256 }, (_, byte) => {
  let value = byte
  for (let bit = 0; bit < 8; bit++) value = value & 1 ? (value >>> 1) ^ 0xedb88320 : value >>> 1
  return value
})

function addToChecksum(checksum: number, bytes: Uint8Array): number {
  let value = ~checksum
  for (let at = 0; at < bytes.length; at++) {
    value = (CHECKSUMS[(value ^ (bytes[at] as number)) & 255] as number) ^ (value >>> 8)
  }
  return ~value
}

/** Hands over the entry's content piece by piece, and fails at its end when it is not what was packed. */
export function extract(archive: FileSystemSyncAccessHandle, entry: Entry, use: (content: Uint8Array) => void) {
  const header = read(archive, entry.offset, HEADER_SIZE)
  if (header.getUint32(0, true) !== HEADER_MARK) throw damaged()
  const start = entry.offset + HEADER_SIZE + header.getUint16(26, true) + header.getUint16(28, true)
  let size = 0
  let checksum = 0
  const take = (content: Uint8Array) => {
    size += content.length
    checksum = addToChecksum(checksum, content)
    use(content)
  }
  const inflate = new Inflate(take)
  for (let done = 0; done < entry.packedSize; done += BLOCK) {
    const block = new Uint8Array(read(archive, start + done, Math.min(BLOCK, entry.packedSize - done)).buffer)
    if (entry.isDeflated) inflate.push(block, done + BLOCK >= entry.packedSize)
    else take(block)
  }
  if (size !== entry.size || checksum >>> 0 !== entry.checksum) throw damaged()
}
