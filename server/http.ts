import type { IncomingMessage, ServerResponse } from 'node:http'
import { pipeline } from 'node:stream'
import { createGzip } from 'node:zlib'

/** An answer with a status of 400 or above; its message is for people. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message)
  }
}

const BODY_LIMIT = 16 * 1024 * 1024

export async function readJson(request: IncomingMessage): Promise<unknown> {
  const chunks: Buffer[] = []
  let size = 0
  // Destroying the request would end the connection before the refusal is sent.
  for await (const chunk of request.iterator({ destroyOnReturn: false })) {
    size += chunk.length
    if (size > BODY_LIMIT) throw new Refusal(413, 'The request is too large')
    chunks.push(chunk)
  }
  try {
    return JSON.parse(Buffer.concat(chunks).toString())
  } catch {
    throw new Refusal(400, 'The request is not JSON')
  }
}

const JSON_HEADERS = { 'Content-Type': 'application/json', 'Cache-Control': 'no-store' }

export function sendJson(response: ServerResponse, status: number, body: unknown) {
  response.writeHead(status, JSON_HEADERS).end(JSON.stringify(body))
}

export const takes = ({ headers }: IncomingMessage, encoding: 'br' | 'gzip') =>
  new RegExp(`\\b${encoding}\\b`).test(String(headers['accept-encoding']))

/** Pictures and packages are Base64, which gives its third back at the lightest level already. */
const LIGHT = { level: 1 }

/** Sends the answer while it is compressed: the first bytes of a package do not wait for its last. */
export function sendCompressed(response: ServerResponse, body: unknown) {
  if (!takes(response.req, 'gzip')) return sendJson(response, 200, body)
  response.writeHead(200, { ...JSON_HEADERS, 'Content-Encoding': 'gzip' })
  // A phone that leaves in the middle ends both.
  pipeline([JSON.stringify(body)], createGzip(LIGHT), response, () => {})
}

export function sendError(response: ServerResponse, error: unknown) {
  if (response.headersSent || response.destroyed) {
    response.destroy()
  } else if (error instanceof Refusal) {
    if (error.status === 413) response.setHeader('Connection', 'close')
    sendJson(response, error.status, { message: error.message })
  } else {
    console.error(error)
    sendJson(response, 500, { message: 'The server has a problem' })
  }
}

/** Reads what came from outside; what does not fit is refused. */
export function decode<T>(column: { fromWire(value: unknown): T }, value: unknown): T {
  try {
    return column.fromWire(value)
  } catch (error) {
    throw new Refusal(400, (error as Error).message)
  }
}
