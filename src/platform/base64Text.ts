/** The six bits that a letter of Base64 stands for, by its code, or what else it is. */
const BITS = new Uint8Array(256).fill(255)
const [PADDING, BLANK] = [64, 65]
const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/= '
for (let bits = 0; bits < LETTERS.length; bits++) BITS[LETTERS.charCodeAt(bits)] = bits

const bitsAt = (piece: Uint8Array, at: number) => BITS[piece[at] as number] as number

const notBase64 = () => new SyntaxError('Expected Base64')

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
    let at = this.readGroups(piece, from)
    while (at < piece.length && piece[at] !== QUOTE) {
      const byte = piece[at] as number
      if (byte === BACKSLASH || this.escape) this.unescape(byte)
      else this.add(byte)
      at = this.readGroups(piece, at + 1)
    }
    if (at < piece.length) this.endGroup()
    this.take(this.bytes.subarray(0, this.size))
    this.size = 0
    return at
  }

  /** Whole groups of plain letters, which is nearly all there is, in a fraction of the time. */
  private readGroups(piece: Uint8Array, from: number): number {
    if (this.count || this.escape) return from
    let at = from
    for (; at + 4 <= piece.length; at += 4) {
      const a = bitsAt(piece, at)
      const b = bitsAt(piece, at + 1)
      const c = bitsAt(piece, at + 2)
      const d = bitsAt(piece, at + 3)
      if ((a | b | c | d) >= PADDING) break
      this.bytes[this.size++] = (a << 2) | (b >> 4)
      this.bytes[this.size++] = (b << 4) | (c >> 2)
      this.bytes[this.size++] = (c << 6) | d
    }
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
    if (bits > BLANK) throw notBase64()
    if (bits === PADDING) this.endGroup()
    if (bits >= PADDING) return
    this.group = (this.group << 6) | bits
    if (++this.count === 4) this.endGroup()
  }

  private endGroup() {
    if (this.count === 1 || this.escape) throw notBase64()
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
    throw notBase64()
  }
}
