import { readFile, stat } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { extname, join, normalize, sep } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'
import { contentTypeOf } from '@/platform/files/contentTypes'
import { Refusal, takes } from './http'

/** The build puts a hash into the names of these files, so what a name stands for never changes. */
const HASHED = `assets${sep}`

/** What the client's page may load: no script out of a course's text, and nothing from other sites. */
const POLICY = [
  "default-src 'self'",
  "script-src 'self' 'wasm-unsafe-eval'",
  "style-src 'self' 'unsafe-inline'",
  "img-src 'self' data: blob:",
  "media-src 'self' data: blob:",
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
  "frame-src 'self'",
  "frame-ancestors 'self'",
].join('; ')

/** These take a third of the time on a slow line when they are sent compressed. */
const COMPRESSIBLE = /\.(css|html|js|svg|wasm)$/

const brotli = promisify(brotliCompress)
/** The next better quality takes twice the time, and saves not one byte in a hundred. */
const QUALITY = { params: { [constants.BROTLI_PARAM_QUALITY]: 6 } }
const compress = { br: (content: Buffer) => brotli(content, QUALITY), gzip: promisify(gzip) }
type Encoding = keyof typeof compress

/** By file, time of its last change, and encoding: each is compressed once, not for each visitor. */
const compressed = new Map<string, Promise<Buffer>>()

async function read(file: string, encoding?: Encoding): Promise<Buffer> {
  if (!encoding) return readFile(file)
  const key = `${file} ${(await stat(file)).mtimeMs} ${encoding}`
  const content = compressed.get(key) ?? readFile(file).then(compress[encoding])
  compressed.set(key, content)
  return content
}

/** Sends a file of the folder. Addresses of screens name no file: the client itself answers them. */
export async function sendFile(request: IncomingMessage, response: ServerResponse, folder: string, path: string) {
  const name = fileName(path)
  const file = extname(name) ? name : 'index.html'
  const encodings: Encoding[] = COMPRESSIBLE.test(file) ? ['br', 'gzip'] : []
  const encoding = encodings.find((known) => takes(request, known))
  const body = await read(join(folder, file), encoding).catch(() => {
    throw new Refusal(404, 'There is no such file')
  })
  response.writeHead(200, {
    'Content-Type': contentTypeOf(file),
    'Content-Length': body.length,
    ...(encoding && { 'Content-Encoding': encoding }),
    Vary: 'Accept-Encoding',
    'Cache-Control': file.startsWith(HASHED) ? 'public, max-age=31536000, immutable' : 'no-cache',
    'X-Content-Type-Options': 'nosniff',
    ...(file === 'index.html' && {
      'Content-Security-Policy': POLICY,
      // A page that has opened the app could lead its tab to a false login.
      'Cross-Origin-Opener-Policy': 'same-origin',
    }),
  })
  response.end(body)
}

/** Relative to the folder, and never outside of it: going up from the root stays at the root. */
function fileName(path: string): string {
  try {
    return normalize(`/${decodeURIComponent(path)}`).slice(1)
  } catch {
    throw new Refusal(400, 'The address cannot be read')
  }
}
