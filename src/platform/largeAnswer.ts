import { BACKSLASH, Base64Text, QUOTE } from './base64Text'
import { giveWay } from './turns'
import { unlessSilent } from './waits'

/** What gets the bytes of a member piece by piece, by the member's name. A piece is to be used at once. */
export type Takers = Readonly<Record<string, (piece: Uint8Array) => void>>

const BLOCK = 65_536

const STEPS: Record<string, number> = { '{': 1, '[': 1, '}': -1, ']': -1 }

/** Takes members out of a JSON object while it comes. They leave empty texts; the ordinary reader judges the rest. */
class Sieve {
  private readonly utf8 = new TextDecoder()
  private kept = ''
  /** What came since a text of the object itself began, which may be the name of a member. */
  private last = ''
  private depth = 0
  private isInText = false
  private isEscaped = false
  private decoder: Base64Text | undefined

  constructor(private readonly takers: Takers) {}

  push(bytes: Uint8Array) {
    for (let at = 0; at < bytes.length; ) at = this.decoder ? this.take(this.decoder, bytes, at) : this.keep(bytes, at)
  }

  rest = () => this.kept + this.last

  private take(decoder: Base64Text, bytes: Uint8Array, from: number): number {
    const end = decoder.read(bytes, from)
    if (end < bytes.length) this.decoder = undefined
    return end
  }

  private keep(bytes: Uint8Array, from: number): number {
    let end = from
    let isName = false
    while (end < bytes.length && !isName) isName = this.beginsText(bytes[end++] as number)
    this.last += this.utf8.decode(bytes.subarray(from, end), { stream: true })
    if (!isName) return end
    const taker = Object.entries(this.takers).find(([name]) => new RegExp(`^${name}"\\s*:\\s*"$`).test(this.last))
    if (taker) this.decoder = new Base64Text(BLOCK, taker[1])
    this.kept += this.last
    this.last = ''
    return end
  }

  /** Whether a text of the object itself begins with the next byte. */
  private beginsText(byte: number): boolean {
    if (this.isEscaped) this.isEscaped = false
    else if (byte === BACKSLASH) this.isEscaped = true
    else if (byte === QUOTE) this.isInText = !this.isInText
    else if (!this.isInText) this.depth += STEPS[String.fromCharCode(byte)] ?? 0
    return byte === QUOTE && this.isInText && this.depth === 1
  }
}

/** One that fills the same bytes again and again: browsers tidy up new ones too late. */
function readerOf(answer: ReadableStream<Uint8Array>): ReadableStreamBYOBReader {
  try {
    return answer.getReader({ mode: 'byob' })
  } catch {
    // Not every browser has that. The other kind brings its own bytes.
    return answer.getReader() as unknown as ReadableStreamBYOBReader
  }
}

/** The text of the answer without the members that were taken. */
export async function sieve(answer: ReadableStream<Uint8Array>, takers: Takers): Promise<string> {
  const reader = readerOf(answer)
  const result = new Sieve(takers)
  let next = await unlessSilent(reader.read(new Uint8Array(BLOCK)))
  while (!next.done) {
    for (let at = 0; at < next.value.length; at += BLOCK) {
      result.push(next.value.subarray(at, at + BLOCK))
      await giveWay()
    }
    next = await unlessSilent(reader.read(new Uint8Array(next.value.buffer)))
  }
  return result.rest()
}
