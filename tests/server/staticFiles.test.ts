/*
 * Starts a real training server on a throwaway client folder and checks its answers over HTTP:
 * redirects, content types, cache headers, paths that try to leave the folder, and compression.
 * The folder is filled before the server starts, and the tests share both. The first table sends
 * raw paths through get; the second uses fetch, which unpacks the body before it is compared.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { type IncomingMessage, request } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { afterAll, expect, test } from 'vitest'
import { startTrainingServer } from '../support/trainingServer'

const folder = mkdtempSync(join(tmpdir(), 'client-'))
const clientFolder = join(folder, 'dist')
mkdirSync(join(clientFolder, 'assets'), { recursive: true })
// Lies one level above the served folder, so a path that climbs out with .. would reach a real
// file. Without it, those rows would get their 404 even from a server that let them out.
writeFileSync(join(folder, 'secret.txt'), 'secret')
writeFileSync(join(clientFolder, 'index.html'), 'the client')
writeFileSync(join(clientFolder, 'sw.js'), 'the service worker')
writeFileSync(join(clientFolder, 'assets/index-4f2a.js'), 'a script')

const server = await startTrainingServer({ clientFolder })
afterAll(() => server.close())

/** Sends the path as it stands, where fetch would tidy it up first. */
async function get(path: string) {
  // Resolves once the headers are in; the body is still streaming then, and text reads it to its
  // end below.
  const response = await new Promise<IncomingMessage>((resolve, reject) =>
    request(server.url, { path }, resolve).on('error', reject).end(),
  )
  const { 'content-type': type, 'cache-control': cache, location } = response.headers
  return { status: response.statusCode, type, cache, location, body: await text(response) }
}

test.each([
  ['/', { status: 302, location: '/TARVO/' }],
  ['/TARVO', { status: 302, location: '/TARVO/' }],
  ['/TARVO/', { status: 200, body: 'the client', type: 'text/html; charset=utf-8', cache: 'no-cache' }],
  ['/TARVO/Courses2?CourseTitle=a.b', { status: 200, body: 'the client' }],
  ['/TARVO/sw.js', { status: 200, body: 'the service worker', cache: 'no-cache' }],
  [
    '/TARVO/assets/index-4f2a.js',
    { status: 200, type: 'text/javascript; charset=utf-8', cache: 'public, max-age=31536000, immutable' },
  ],
  ['/TARVO/assets/index-gone.js', { status: 404 }],
  ['/TARVO/../secret.txt', { status: 404 }],
  ['/TARVO/%2e%2e/secret.txt', { status: 404 }],
  ['/TARVO/assets/..%2f..%2fsecret.txt', { status: 404 }],
  ['/TARVO/%00.txt', { status: 404 }],
  ['/TARVO/%ff', { status: 400 }],
  ['/elsewhere', { status: 404 }],
])('%s', async (path, expected) => {
  // Compares just the fields that a row names.
  expect(await get(path)).toMatchObject(expected)
})

test.each([
  ['gzip, deflate, br', 'br'],
  ['gzip', 'gzip'],
  ['identity', null],
])('to a browser that takes %s, the client goes out as %s, also after a new build', async (accepted, encoding) => {
  // The second round rewrites the same path, so a compressed copy kept from the first would show
  // up as the old body.
  for (const build of ['a script', 'another script']) {
    writeFileSync(join(clientFolder, 'app.js'), build)
    const response = await fetch(`${server.url}/TARVO/app.js`, { headers: { 'Accept-Encoding': accepted } })
    expect(response.headers.get('content-encoding')).toBe(encoding)
    expect(await response.text()).toBe(build)
  }
})
