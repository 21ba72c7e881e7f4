import { contentTypeOf } from './contentTypes'
import { findFileAnew } from './files'
import { decoded, pathOf } from './paths'

interface Range {
  readonly start: number
  readonly end: number
}

/** What a "Range" header asks for, `end` not included; undefined when it asks for all, or for several parts. */
function rangeIn(header: string | null, size: number): Range | undefined {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? []
  if (!first && !last) return undefined
  if (!first) return { start: Math.max(0, size - Number(last)), end: size }
  return { start: Number(first), end: last ? Math.min(size, Number(last) + 1) : size }
}

/** Answers a request for the address of a file on the phone; a folder's address gives its `index.html`. */
export async function respond(request: Request): Promise<Response> {
  const path = pathOf(decoded(new URL(request.url).pathname)).replace(/\/$/, '/index.html')
  const file = await findFileAnew(path)
  if (!file) return new Response(null, { status: 404 })
  const range = rangeIn(request.headers.get('Range'), file.size)
  const { start, end } = range ?? { start: 0, end: file.size }
  const headers = new Headers({ 'Accept-Ranges': 'bytes', 'Cache-Control': 'no-store' })
  if (start >= end && range) {
    headers.set('Content-Range', `bytes */${file.size}`)
    return new Response(null, { status: 416, headers })
  }
  if (range) headers.set('Content-Range', `bytes ${start}-${end - 1}/${file.size}`)
  headers.set('Content-Type', contentTypeOf(path))
  headers.set('Content-Length', `${end - start}`)
  const body = request.method === 'HEAD' ? null : file.slice(start, end)
  return new Response(body, { status: range ? 206 : 200, headers })
}
