import { Zip, ZipDeflate, zipSync } from 'fflate'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { createFile, deleteFile, deleteFolder, findFile, makeFolder, readFile } from '@/platform/files/files'
import { addressOf, leadsToFile, pathOf } from '@/platform/files/paths'
import { respond } from '@/platform/files/serve'
import { unpack } from '@/platform/files/unpack'
import { PhoneStorage } from './support/phoneStorage'

const PACKAGE = 'internal/TARVO/SCORM/abc'
const ARCHIVE = `${PACKAGE}/abc.zip`
const CONTENT = `${PACKAGE}/Content`

const phone = new PhoneStorage()
beforeEach(() => phone.install())

const bytes = (text: string) => new TextEncoder().encode(text)
const textAt = async (path: string) => (await findFile(path))?.text()

async function save(path: string, content: string | Uint8Array) {
  const file = await createFile(path)
  file.append(typeof content === 'string' ? bytes(content) : content)
  file.close()
}

async function unpackBytes(archive: Uint8Array) {
  await save(ARCHIVE, archive)
  await unpack(ARCHIVE, PACKAGE)
}

const zip = (files: Record<string, string>) =>
  zipSync(Object.fromEntries(Object.entries(files).map(([name, text]) => [name, bytes(text)])))

/** As tools write it that do not know an entry's size beforehand; a name may come twice. */
function streamedZip(files: [name: string, text: string][]): Uint8Array {
  const parts: Uint8Array[] = []
  const archive = new Zip((_, part) => parts.push(part))
  for (const [name, text] of files) {
    const entry = new ZipDeflate(name)
    archive.add(entry)
    entry.push(bytes(text), true)
  }
  archive.end()
  return Uint8Array.from(parts.flatMap((part) => [...part]))
}

/** As tools write it when the archive may pass 4 GB: what might not fit stands in wider places. */
function wideZip(name: string, text: string): Uint8Array {
  const archive = zip({ [name]: text })
  const end = archive.length - 22
  const view = new DataView(archive.buffer)
  const directory = view.getUint32(end + 16, true)
  const [packedSize, size] = [20, 24].map((at) => view.getUint32(directory + at, true)) as [number, number]
  const wide = (...values: number[]) => new Uint8Array(new BigUint64Array(values.map(BigInt)).buffer)
  const otherField = [9, 9, 1, 0, 0]
  const fields = [...otherField, 1, 0, 24, 0, ...wide(size, packedSize, 0)]
  archive.fill(255, directory + 20, directory + 28).fill(255, directory + 42, directory + 46)
  archive[directory + 30] = fields.length
  const directorySize = end - directory + fields.length
  return Uint8Array.from([
    ...archive.subarray(0, end),
    ...fields,
    ...[0x50, 0x4b, 6, 6, ...wide(44), 45, 0, 45, 0, ...wide(0, 1, 1, directorySize, directory)],
    ...[0x50, 0x4b, 6, 7, 0, 0, 0, 0, ...wide(directory + directorySize), 1, 0, 0, 0],
    ...[0x50, 0x4b, 5, 6, 0, 0, 0, 0, ...Array(12).fill(255), 0, 0],
  ])
}

describe('files', () => {
  it('are written, replaced, read and deleted below a storage', async () => {
    await save('internal/TARVO/SCORM/a/page.html', 'first, and longer')
    await save('internal/TARVO/SCORM//a/page.html', 'second')
    expect(await readFile('internal/TARVO/SCORM/a/page.html')).toEqual(bytes('second'))
    expect(await readFile('internal/TARVO/SCORM/a')).toBeUndefined()

    await deleteFile('internal/TARVO/SCORM/a')
    expect(phone.paths()).toEqual(['internal/TARVO/SCORM/a/page.html'])
    await deleteFile('internal/TARVO/SCORM/a/page.html')
    await deleteFile('internal/TARVO/SCORM/a/page.html')
    expect(phone.paths()).toEqual([])
  })

  it('stay when a folder without a name, a storage or a folder further up is deleted', async () => {
    await save('internal/TARVO/SCORM/a/page.html', 'page')
    for (const path of ['', '/', 'internal', 'internal//', '..', 'internal/TARVO/..', 'internal/.', 'TARVO']) {
      await deleteFolder(path)
      expect(phone.paths(), path).toEqual(['internal/TARVO/SCORM/a/page.html'])
    }
    await deleteFolder('internal/TARVO/SCORM/a/')
    expect(phone.paths()).toEqual([])
  })

  it('can be deleted by two at the same time', async () => {
    await save('internal/TARVO/SCORM/a/page.html', 'page')
    await Promise.all([1, 2].map(() => deleteFile('internal/TARVO/SCORM/a/page.html')))
    await Promise.all([1, 2].map(() => deleteFolder('internal/TARVO/SCORM/a')))
    expect(phone.root.files()).toEqual([])
  })

  it('can be written after a deletion and a restart', async () => {
    await save('internal/TARVO/SCORM/a/page.html', 'page')
    await deleteFolder('internal/TARVO/SCORM/a')
    phone.restart()
    await save('internal/TARVO/SCORM/a/page.html', 'page')
  })

  it.each([
    ['internal/TARVO/a/index.html?page=1', true],
    ['internal/TARVO/100%25 ü/', true],
    ['../Login', false],
    ['internal/../../../Login', false],
    ['internal/%2e%2E/%2e./../Login', false],
    ['internal/..%2f..%2f..%2fLogin', false],
    ['internal/..\\..\\..\\Login', false],
    ['internal/.\t./.\n./../Login', false],
    ['internal/%2e%2e/%2e%2e/Login?%', false],
    ['', false],
  ])('is all that an address from outside may lead to: %j', (path, isFile) => {
    expect(leadsToFile(addressOf(path))).toBe(isFile)
    expect(leadsToFile(`https://elsewhere.test${addressOf(path)}`)).toBe(false)
  })

  it.each(['x', '../x', 'internal/../x', 'internal/./x', 'internal/..\\x', 'internal/a\0', 'internal/a/.pack/9/index'])(
    'cannot be written to %j',
    async (path) => {
      await expect(save(path, 'x')).rejects.toThrow('Not a path on the phone')
      expect(await readFile(path)).toBeUndefined()
      expect(phone.paths()).toEqual([])
    },
  )

  it('have an address that names can be appended to', async () => {
    const address = await makeFolder('internal/TARVO/SCORM/a b')
    expect(address).toBe('/TARVO/files/internal/TARVO/SCORM/a b/')
    expect(pathOf(`${address}x.js`)).toBe('internal/TARVO/SCORM/a b/x.js')
    expect(pathOf('/TARVO/Courses')).toBe('')
  })
})

describe('an unpacked folder', () => {
  it('holds the files of its archive', async () => {
    const noise = crypto.getRandomValues(new Uint8Array(60_000))
    const big = new Uint8Array(5_000_000).map((_, index) => (index % 100 ? 7 : (noise[index / 100] as number)))
    await unpackBytes(
      zipSync({
        'big.bin': big,
        'noise.bin': [noise, { level: 0 }],
        'a//ü.txt': bytes('ü'),
        empty: bytes(''),
        'b/': bytes(''),
      }),
    )
    expect(Buffer.compare((await readFile(`${CONTENT}/big.bin`)) ?? noise, big)).toBe(0)
    expect(await readFile(`${CONTENT}/noise.bin`)).toEqual(noise)
    expect(await textAt(`${CONTENT}/a/ü.txt`)).toBe('ü')
    expect(await textAt(`${CONTENT}/empty`)).toBe('')
    expect(await textAt(`${CONTENT}/b`)).toBeUndefined()
  })

  it('understands names as other systems write them', async () => {
    await unpackBytes(zip({ './index.html': 'page', 'lib\\a.js': 'a', 'lib/./b.js': 'b', 'lib/Icon\r': '' }))
    for (const [name, content] of [
      ['index.html', 'page'],
      ['lib/a.js', 'a'],
      ['lib/b.js', 'b'],
    ])
      expect(await textAt(`${CONTENT}/${name}`)).toBe(content)
  })

  it('takes the last of two files with one name, and names in old letters', async () => {
    const archive = streamedZip([
      ['caf_.txt', 'first'],
      ['caf_.txt', 'second'],
    ])
    await unpackBytes(archive.map((byte) => (byte === 95 ? 0x82 : byte)))
    expect(await textAt(`${CONTENT}/café.txt`)).toBe('second')
  })

  it('holds the files of an archive in the form for large ones', async () => {
    const text = 'large '.repeat(100)
    await unpackBytes(wideZip('lib/a.js', text))
    expect(await textAt(`${CONTENT}/lib/a.js`)).toBe(text)
  })

  it('shows what was written later, and no longer what was deleted', async () => {
    await unpackBytes(zip({ 'index.html': 'packed', 'lib/a.js': 'a', 'lib/b.js': 'b', 'library.js': 'c' }))
    await deleteFile(`${CONTENT}/index.html`)
    expect(await textAt(`${CONTENT}/index.html`)).toBeUndefined()
    await save(`${CONTENT}/index.html`, 'written')
    await save(`${CONTENT}/lib/a.js`, 'written')
    await save(`${CONTENT}/new/x.js`, 'written')
    for (const name of ['index.html', 'lib/a.js', 'new/x.js'])
      expect(await textAt(`${CONTENT}/${name}`)).toBe('written')
    expect(await textAt(`${CONTENT}/lib/b.js`)).toBe('b')

    await deleteFile(`${CONTENT}/index.html`)
    await deleteFolder(`${CONTENT}/lib`)
    for (const name of ['index.html', 'lib/a.js', 'lib/b.js'])
      expect(await textAt(`${CONTENT}/${name}`)).toBeUndefined()
    expect(await textAt(`${CONTENT}/library.js`)).toBe('c')

    await deleteFolder('internal/TARVO/SCORM/abc')
    expect(phone.paths()).toEqual([])
  })

  it('is the old one or the new one, whenever the browser is killed', async () => {
    const archive = zip({ 'index.html': 'new', 'new.js': 'new' })
    let outcomes = ''
    for (let changes = 0; !outcomes.endsWith('done'); changes++) {
      phone.install()
      await unpackBytes(zip({ 'index.html': 'old', 'old.js': 'old' }))
      await save(`${CONTENT}/over.js`, 'old')
      await save(ARCHIVE, archive)
      phone.changesLeft = changes
      const end = await unpack(ARCHIVE, PACKAGE).then(
        () => 'done',
        () => '',
      )
      phone.restart()
      const names = ['index.html', 'old.js', 'over.js', 'new.js']
      const found = await Promise.all(names.map((name) => textAt(`${CONTENT}/${name}`)))
      expect([`old,old,old,`, `new,,,new`]).toContain(`${found}`)
      outcomes += found[0] + end

      await unpack(ARCHIVE, PACKAGE)
      expect(await textAt(`${CONTENT}/new.js`)).toBe('new')
      expect(phone.paths().filter((path) => path.endsWith('/data'))).toHaveLength(1)
    }
    expect(outcomes).toMatch(/^(old){5,}(new)+done$/)
  })

  it('loses no file but the deleted one when the browser is killed while it deletes', async () => {
    await unpackBytes(zip({ 'a.js': 'a', 'b.js': 'b', 'c.js': 'c' }))
    phone.changesLeft = 0
    await expect(deleteFile(`${CONTENT}/a.js`)).rejects.toThrow('killed')
    phone.restart()
    await deleteFile(`${CONTENT}/b.js`)
    expect(await Promise.all(['a.js', 'b.js', 'c.js'].map((name) => textAt(`${CONTENT}/${name}`)))).toEqual([
      'a',
      undefined,
      'c',
    ])
  })

  const HARMLESS = zip({ 'index.html': 'new', 'x.js': 'new' })
  const changed = (at: number, value: number) => HARMLESS.with(at < 0 ? HARMLESS.length + at : at, value)
  const directory = new DataView(HARMLESS.buffer).getUint32(HARMLESS.length - 6, true)

  it.each<[string, Uint8Array]>([
    ['leads two folders up', zip({ 'index.html': 'new', '../../x': 'x' })],
    ['leads up from a folder of its own', zip({ 'a/../../x': 'x' })],
    ['starts at the root', zip({ '/x': 'x' })],
    ['names a drive', zip({ 'C:/x': 'x' })],
    ['uses backslashes', zip({ '..\\..\\x': 'x' })],
    ['hides the way up', zip({ '.\r./.\r./x': 'x' })],
    ['is encrypted', changed(directory + 8, 1)],
    ['is packed in an unknown way', changed(directory + 10, 12)],
    ['is cut off', HARMLESS.slice(0, -30)],
    ['is no archive', bytes('<html>')],
    ['is empty', bytes('')],
    ['has a changed byte', zipSync({ 'index.html': [bytes('new'), { level: 0 }] }).with(40, 0)],
    ['is large and lacks its sizes', wideZip('x.js', 'new').with(-22 - 20 - 56 - 28, 2)],
    ['counts more files than it has', changed(-12, 3)],
    ['says that a file lies elsewhere', changed(directory + 42, 9)],
  ])('stays as it was when an archive %s', async (_, archive) => {
    await unpackBytes(zip({ 'index.html': 'old' }))
    await save(ARCHIVE, archive)
    const before = phone.paths()
    await expect(unpack(ARCHIVE, PACKAGE)).rejects.toThrow()
    expect(phone.paths()).toEqual(before)
    expect(await textAt(`${CONTENT}/index.html`)).toBe('old')
    await unpackBytes(HARMLESS)
    expect(await textAt(`${CONTENT}/index.html`)).toBe('new')
  })

  it('stays as it was when the disk is full, and leaves the room free', async () => {
    await unpackBytes(zip({ 'index.html': 'old' }))
    await save(ARCHIVE, zip({ 'index.html': 'x'.repeat(10_000) }))
    const used = phone.used()
    phone.capacity = used + 5_000
    await expect(unpack(ARCHIVE, PACKAGE)).rejects.toThrow('full')
    expect(phone.used()).toBe(used)
    expect(await textAt(`${CONTENT}/index.html`)).toBe('old')
  })
})

describe('a frame’s request', () => {
  const request = (address: string, init?: RequestInit) => respond(new Request(`http://phone${address}`, init))
  const folder = addressOf(`${CONTENT}/`)
  beforeEach(() => unpackBytes(zip({ 'index.html': '<p>', 'lib/100% ü.mp4': '0123456789' })))

  it('gets the file with its type, a folder’s first page, or that there is none', async () => {
    const page = await request(folder)
    expect([page.status, await page.text(), page.headers.get('Content-Type')]).toEqual([
      200,
      '<p>',
      'text/html; charset=utf-8',
    ])
    expect(page.headers.get('Cache-Control')).toBe('no-store')

    const video = await request(`${folder}lib/100%25 ü.mp4?start`, { method: 'HEAD' })
    expect([video.status, await video.text(), video.headers.get('Content-Type')]).toEqual([200, '', 'video/mp4'])
    expect(video.headers.get('Content-Length')).toBe('10')

    for (const missing of ['x.js', 'lib/', '..%2F..%2Fabc%2Fabc.zip', '%', 'index.html/']) {
      expect((await request(folder + missing)).status, missing).toBe(404)
    }
  })

  it('gets what the engine has put there since the last one', async () => {
    // As in the service worker, which has modules of its own.
    vi.resetModules()
    const worker = await import('@/platform/files/serve')
    const answer = async () => {
      const response = await worker.respond(new Request(`http://phone${folder}`))
      return response.ok ? response.text() : response.status
    }
    expect(await answer()).toBe('<p>')
    await unpackBytes(zip({ 'index.html': 'new' }))
    expect(await answer()).toBe('new')
    await save(`${CONTENT}/index.html`, 'own')
    expect(await answer()).toBe('own')
    await deleteFile(`${CONTENT}/index.html`)
    expect(await answer()).toBe(404)
    await deleteFolder(PACKAGE)
    await unpackBytes(zip({ 'index.html': 'back' }))
    expect(await answer()).toBe('back')
  })

  it.each([
    ['bytes=2-4', 206, '234', 'bytes 2-4/10'],
    ['bytes=7-', 206, '789', 'bytes 7-9/10'],
    ['bytes=7-99', 206, '789', 'bytes 7-9/10'],
    ['bytes=-3', 206, '789', 'bytes 7-9/10'],
    ['bytes=-99', 206, '0123456789', 'bytes 0-9/10'],
    ['bytes=10-', 416, '', 'bytes */10'],
    ['bytes=0-1,3-4', 200, '0123456789', null],
  ])('for %s gets that part', async (range, status, text, contentRange) => {
    const response = await request(`${folder}lib/100%25%20ü.mp4`, { headers: { Range: range } })
    expect([response.status, await response.text(), response.headers.get('Content-Range')]).toEqual([
      status,
      text,
      contentRange,
    ])
  })
})
