import { fromBase64 } from '@/records/base64'
import { ServerFailure } from './errors'
import { giveWay } from './turns'

/** What gets the bytes of a member piece by piece, by the member's name. */
export type Takers = Readonly<Record<string, (piece: Uint8Array) => void>>

export const unreadable = () => new ServerFailure('The server’s answer cannot be read. Please try again later.')

/** An escape, or what begins or ends a text, an object or a list. */
const MARK = /\\(?:u.{4}|[^u])|["{}[\]]/s
const STEPS: Record<string, number> = { '{': 1, '[': 1, '}': -1, ']': -1 }
const CUT_ESCAPE = /\\(?:u.{0,3})?$/s

/** Takes Base64 as it stands in JSON, in pieces that cut no escape. */
function decoderFor(take: Takers[string]) {
  let letters = ''
  return (text: string, isLast: boolean) => {
    let bytes: Uint8Array
    try {
      letters += JSON.parse(`"${text}"`).replace(/\s+/g, '')
      const whole = isLast ? letters.length : letters.length - (letters.length % 4)
      bytes = fromBase64(letters.slice(0, whole))
      letters = letters.slice(whole)
    } catch {
      throw unreadable()
    }
    take(bytes)
  }
}

/** Takes members out of a JSON object while it comes. They leave empty texts; the ordinary reader judges the rest. */
class Sieve {
  private kept = ''
  /** What was kept since the object's own last text began, which may be the name of a member. */
  private last = ''
  private unread = ''
  private depth = 0
  private isInText = false
  private decode: ReturnType<typeof decoderFor> | undefined

  constructor(private readonly takers: Takers) {}

  push(text: string) {
    this.unread += text
    while (this.decode ? this.take(this.decode) : this.keep()) {}
  }

  rest = () => this.kept + this.last + this.unread

  /** As `keep`, false when more has to come first. */
  private take(decode: ReturnType<typeof decoderFor>): boolean {
    const end = this.unread.indexOf('"')
    const isLast = end >= 0
    decode(this.read(isLast ? end : this.uncut()), isLast)
    if (isLast) this.decode = undefined
    return isLast
  }

  private keep(): boolean {
    const { 0: mark, index } = MARK.exec(this.unread) ?? { 0: '', index: this.uncut() }
    this.last += this.read(index)
    if (mark === '"') this.turn()
    else if (!this.isInText) this.depth += STEPS[mark] ?? 0
    this.last += this.read(mark.length)
    return mark !== ''
  }

  /** A text begins or ends. */
  private turn() {
    this.isInText = !this.isInText
    if (!this.isInText || this.depth !== 1) return
    const isNext = (name: string) =>
      this.last.startsWith(`"${name}"`) && this.last.slice(name.length + 2).trim() === ':'
    const taker = Object.entries(this.takers).find(([name]) => isNext(name))
    if (taker) this.decode = decoderFor(taker[1])
    this.kept += this.last
    this.last = ''
  }

  private read(size: number): string {
    const text = this.unread.slice(0, size)
    this.unread = this.unread.slice(size)
    return text
  }

  /** How much can be read before an escape whose end has not come. */
  private uncut = () => this.unread.length - (CUT_ESCAPE.exec(this.unread)?.[0].length ?? 0)
}

/** The text of the answer without the members that were taken. */
export async function sieve(answer: ReadableStream<Uint8Array>, takers: Takers): Promise<string> {
  const reader = answer.getReader()
  const decoder = new TextDecoder()
  const result = new Sieve(takers)
  for (let next = await reader.read(); !next.done; next = await reader.read()) {
    result.push(decoder.decode(next.value, { stream: true }))
    await giveWay()
  }
  return result.rest()
}
