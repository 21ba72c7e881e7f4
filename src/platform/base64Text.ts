import { unreadable } from './errors'

/** The six bits that a letter of Base64 stands for, by its code, or what else it is. */
const BITS = new Uint8Array(256).fill(255)
const [PADDING, BLANK] = [64, 65]
const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/= '
for (let bits = 0; bits < LETTERS.length; bits++) BITS[LETTERS.charCodeAt(bits)] = bits

export const QUOTE = 34
export const BACKSLASH = 92

/** Decodes Base64 as it stands in a JSON text that comes in pieces. It makes no texts, which would fill the memory. */
export class Base64Text {
  private readonly bytes: Uint8Array
  private size = 0
  private group = 0
  private count = 0
  private escape = ''

  /** `take` gets the same bytes with other content each time. */
  constructor(
    largestPiece: number,
    private readonly take: (bytes: Uint8Array) => void,
  ) {
    this.bytes = new Uint8Array(largestPiece)
  }

  /** Returns where the text ends. */
  read(piece: Uint8Array, from: number): number {
    let at = from
    for (; at < piece.length && piece[at] !== QUOTE; at++) {
      const byte = piece[at] as number
      if (byte === BACKSLASH || this.escape) this.unescape(byte)
      else this.add(byte)
    }
    if (at < piece.length) this.endGroup()
    this.take(this.bytes.subarray(0, this.size))
    this.size = 0
    return at
  }

  private unescape(byte: number) {
    this.escape += String.fromCharCode(byte)
    if (this.escape.length < (this.escape[1] === 'u' ? 6 : 2)) return
    const letter = letterOf(this.escape)
    this.escape = ''
    this.add(letter.charCodeAt(0))
  }

  private add(letter: number) {
    const bits = BITS[letter] ?? 255
    if (bits > BLANK) throw unreadable()
    if (bits === PADDING) this.endGroup()
    if (bits >= PADDING) return
    this.group = (this.group << 6) | bits
    if (++this.count === 4) this.endGroup()
  }

  private endGroup() {
    if (this.count === 1 || this.escape) throw unreadable()
    const group = this.group << (6 * (4 - this.count))
    for (let byte = 1; byte < this.count; byte++) this.bytes[this.size++] = group >> (24 - 8 * byte)
    this.group = 0
    this.count = 0
  }
}

/** Long Base64 may have line breaks. */
function letterOf(code: string): string {
  try {
    return JSON.parse(`"${code}"`).trim() || ' '
  } catch {
    throw unreadable()
  }
}
