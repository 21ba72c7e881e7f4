/*
 * Checks how `server` reads an answer that carries a large Base64 field while it is still
 * arriving. The first tests replace `fetch` with a stream of prepared pieces and compare two ways
 * of reading: whole, and with the bytes handed to a taker piece by piece. The others cover a taker
 * that throws, a call that is aborted, and a slow line on which fake timers stand for the minutes.
 * After each test the store, the timers and the globals are put back.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { store } from '@/platform/store'
import { RefreshTest } from '@/service/questions'
import { server } from '@/service/server'
import { openDatabase } from './support/database'

/**
 * 301 is one more than a multiple of three, so the Base64 has 404 letters and ends in two equals
 * signs. The cuts below thus also fall into the padding.
 */
const BYTES = Uint8Array.from({ length: 301 }, (_, index) => (index * index) % 253)
const BASE64 = Buffer.from(BYTES).toString('base64')
const escaped = (letter: string) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`

beforeEach(() => void openDatabase())
afterEach(() => {
  store.close()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/** The answer comes in these pieces. */
function answer(pieces: Uint8Array[]) {
  const body = new ReadableStream({
    start(stream) {
      for (const piece of pieces) stream.enqueue(piece)
      stream.close()
    },
  })
  vi.stubGlobal('fetch', async () => new Response(body))
}

/** Everything that the answer tells, or what is wrong with it. */
async function read(pieces: Uint8Array[], isTaken: boolean) {
  answer(pieces)
  // `slice` copies each piece, so what has been collected stays as it was even if its buffer is
  // written again.
  const taken: Uint8Array[] = []
  const takers = isTaken ? { Binary: (piece: Uint8Array) => taken.push(piece.slice()) } : undefined
  try {
    const result = await server.GetScormContent({ Moodle_ScormId: 1 }, undefined, takers)
    // With a taker nothing may be left in the result itself. The check stands inside the `try`, so
    // its failure comes back as a message and shows in the comparison.
    if (isTaken) expect(result.Binary).toHaveLength(0)
    return { ...result, Binary: Buffer.concat([result.Binary, ...taken]).toString('hex') }
  } catch (error) {
    return (error as Error).message
  }
}

// The cases name no expected result. What the whole text gives in one piece, be it a value or an
// error message, is the measure for every way of cutting it.
it.each([
  ['the bytes first', `{"Binary":"${BASE64}","DirectoryName":"ü-1","FileName":"a.zip"}`],
  ['the bytes last, among white space', `\n{ "DirectoryName" : "ü-1",\r\n\t"Binary" :\n "${BASE64}" }\n`],
  ['escaped slashes', `{"Binary":"${BASE64.replaceAll('/', '\\/')}"}`],
  ['escaped signs', `{"Binary":"${BASE64.replace(/[+/=]/g, escaped)}"}`],
  ['broken lines', `{"Binary":"${BASE64.replace(/.{76}/g, '$&\\r\\n')}"}`],
  ['large texts beside it', `{"createminJs":"${BASE64.replaceAll('/', '\\/')}","Binary":"${BASE64}","Launch":"a"}`],
  ['the name elsewhere', `{"x":{"Binary":"QQ=="},"y":["Binary","QQ=="],"Launch":"Binary","z":"\\"Binary\\":\\"QQ\\""}`],
  ['brackets and quotes in texts', `{"Launch":"}\\"]{\\\\","Binary":"${BASE64}","FileName":"[\\\\\\""}`],
  ['no bytes', '{"Binary":"","Launch":"a"}'],
  ['null for the bytes', '{"Binary":null,"Launch":"a"}'],
  ['a number for the bytes', '{"Binary":1}'],
  ['a list', `[{"Binary":"${BASE64}"}]`],
  ['letters that are not Base64', `{"Binary":"${BASE64}*"}`],
  ['a quote among the bytes', `{"Binary":"QUJD\\"QUJD"}`],
  ['an unknown escape', `{"Binary":"QUJD\\x41"}`],
  ['an escaped backslash', `{"Binary":"QUJD\\\\/QUJ"}`],
  ['half an escape', `{"Binary":"QUJD\\u00"}`],
  ['a line break among the bytes', `{"Binary":"QUJD\nQUJD"}`],
  ['no comma', `{"Binary":"QUJD" "Launch":"a"}`],
  ['an end that is missing', `{"Binary":"${BASE64}"`],
  ['an end in the bytes', `{"Binary":"${BASE64}`],
  ['more than one object', `{"Binary":"QUJD"}{}`],
  ['a page', '<!doctype html><a href="x">Please log in</a>'],
  ['nothing', ''],
])('an answer with %s says the same when its bytes are taken as they come, wherever it is cut', async (_, text) => {
  // The cuts are made in bytes, not letters, so some fall inside 'ü', which takes two bytes in
  // UTF-8.
  const bytes = new TextEncoder().encode(text)
  const whole = await read([bytes], false)
  expect(
    await read(
      Array.from(bytes, (byte) => Uint8Array.of(byte)),
      true,
    ),
  ).toEqual(whole)
  // Both ends are included, so the first and the last round also send an empty piece.
  for (let cut = 0; cut <= bytes.length; cut++) {
    expect(await read([bytes.subarray(0, cut), bytes.subarray(cut)], true), `cut at ${cut}`).toEqual(whole)
  }
})

it('a failure of whoever takes the bytes is not the network’s', async () => {
  answer([new TextEncoder().encode(`{"Binary":"${BASE64}"}`)])
  const Binary = () => {
    throw new DOMException('The phone’s storage is full', 'QuotaExceededError')
  }
  // The message of the taker's own error has to come through, not the one about a server that
  // could not be reached.
  await expect(server.GetScormContent({ Moodle_ScormId: 1 }, undefined, { Binary })).rejects.toThrow('full')
})

it('is not waited for after the signal, also when its stream never hears of that', async () => {
  // This stream neither brings anything nor closes, and the stub ignores the signal, so only the
  // client itself can end the call.
  vi.stubGlobal('fetch', async () => new Response(new ReadableStream({ type: 'bytes' })))
  const control = new AbortController()
  const call = server.GetScormContent({ Moodle_ScormId: 1 }, control.signal, { Binary: () => {} })
  setTimeout(() => control.abort(), 10)
  await expect(call).rejects.toThrow('could not be reached')
})

describe('on a poor line', () => {
  let line: ReadableByteStreamController | undefined
  beforeEach(() => {
    // Only the global timers are faked. `wait` comes from node:timers/promises and goes on in real
    // time, which `send` needs to let the reader work between pieces.
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'setTimeout', 'clearTimeout'] })
    const start = (controller: ReadableByteStreamController) => {
      line = controller
    }
    // The log of the tests before can still go out, and is not what these wait for.
    const isLog = (address: string) => address.endsWith('/log')
    vi.stubGlobal(
      'fetch',
      async (address: string) => new Response(isLog(address) ? null : new ReadableStream({ type: 'bytes', start })),
    )
  })

  /** Fifty seconds lie between the pieces. */
  async function send(...pieces: string[]) {
    for (const text of pieces) {
      line?.enqueue(new TextEncoder().encode(text))
      // Until it has been read, and the next piece is waited for.
      while (!line?.byobRequest) await wait(1)
      // Fifty seconds stay under the limit of a minute, yet three pieces already take 150 seconds
      // together.
      vi.advanceTimersByTime(50_000)
    }
  }

  it('ends when nothing more comes for a minute, however long it takes until then', async () => {
    const taken: number[] = []
    const Binary = (piece: Uint8Array) => taken.push(...piece)
    const call = server.GetScormContent({ Moodle_ScormId: 1 }, undefined, { Binary })
    // The handler is attached at once, so that the rejection is never without one while the test
    // is still sending.
    const failure = call.catch((error) => error.message)
    await send('{"Binary":"', 'QUJD', 'QUJD')
    expect(Buffer.from(taken).toString()).toBe('ABCABC')
    // With the 50 seconds after the last piece this makes 70 seconds of silence, more than the
    // minute allowed.
    vi.advanceTimersByTime(20_000)
    expect(await failure).toContain('could not be reached')
  })

  it('brings the questions of a test, also when that takes longer than a server may be silent', async () => {
    const call = RefreshTest(1, 1)
    // Four pieces take 200 seconds, and one cut goes through the middle of a key.
    await send('{"Moodle_Questionlist":[', '],"Moodle_Answer', 'List":[],', '"Issuccessfull":true}')
    line?.close()
    // A byte stream closed during a pending read into a buffer settles that read only after a
    // response of zero bytes.
    line?.byobRequest?.respond(0)
    expect(await call).toBe(true)
  })
})
