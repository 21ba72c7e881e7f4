import { type AddressInfo, connect, createServer } from 'node:net'
import { pipeline } from 'node:stream'
import { setTimeout as wait } from 'node:timers/promises'

const BYTES_PER_MS = 50
const ROUND_TRIP_MS = 300
/** Small, so that all answers under way get on, as they do on a real line. */
const PIECE = 4096

/** A way to the server over a poor mobile connection, which all that the phone fetches has to share. */
export async function slowLineTo(url: string) {
  let freeAt = 0

  async function* ask(requests: AsyncIterable<Buffer>) {
    for await (const request of requests) {
      await wait(ROUND_TRIP_MS)
      yield request
    }
  }

  async function* answer(answers: AsyncIterable<Buffer>) {
    for await (const bytes of answers) {
      for (let at = 0; at < bytes.length; at += PIECE) {
        const piece = bytes.subarray(at, at + PIECE)
        freeAt = Math.max(freeAt, performance.now()) + piece.length / BYTES_PER_MS
        await wait(freeAt - performance.now())
        yield piece
      }
    }
  }

  const line = createServer((phone) => {
    const server = connect(Number(new URL(url).port))
    // Either side may leave when it likes.
    pipeline(phone, ask, server, answer, phone, () => {})
  })
  await new Promise<void>((resolve) => line.listen(0, resolve))
  return { url: `http://localhost:${(line.address() as AddressInfo).port}`, close: () => line.close() }
}
