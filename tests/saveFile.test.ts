/*
 * Saves files through the plugin functions into a phone storage that is set up anew for each test,
 * then compares the answer with its Uri and Error, the bytes read back, and the steps written to
 * the server log. A spy gathers those log lines in one shared array. It is emptied before each
 * test, and also within the last one, so that a comparison sees only the steps since then.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { listen } from '@/platform/events'
import { readFile } from '@/platform/files/files'
import { pathOf } from '@/platform/files/paths'
import { SaveFile, SaveFile2, SaveFile3, SaveFileV2 } from '@/platform/files/saveFile'
import { log } from '@/platform/log'
import { PhoneStorage } from './support/phoneStorage'

const phone = new PhoneStorage()
const lines: string[] = []
beforeEach(() => {
  phone.install()
  lines.length = 0
  vi.spyOn(log, 'server').mockImplementation((module, text) => lines.push(`${module}: ${text}`))
  vi.spyOn(log, 'trace').mockImplementation(() => {})
})

const FOLDERS = ['fileplugin: RequestDirectoryFromFileSystem', 'fileplugin: CheckAndCreateDirectoryFromPath']
/**
 * A SaveFile2 call that gets as far as creating the file logs these lines in this order. The last
 * one joins code and message with a semicolon, so success reads "0;".
 */
const steps = (result: string) => [
  ...FOLDERS,
  'fileplugin: PrepareDataObj',
  'fileplugin: CreateFile',
  `fileplugin: ${result}`,
]
const failure = (ErrorCode: string, ErrorMessage: string) => ({ Uri: '', Error: { ErrorCode, ErrorMessage } })

it.each([0, 4_194_304, 4_194_305])('saves %i bytes whole, and says where', async (size) => {
  // 251 is a prime, so the pattern never falls into step with blocks of a power of two. Byte
  // 4,194,304 is 94, not 0 as at the start, so a misplaced block would show.
  const content = new Uint8Array(size).map((_, index) => index % 251)
  const saved = await SaveFile2(content, 'x.zip', 'a/lib/libx/lib/')
  expect(saved).toEqual({
    Uri: '/TARVO/files/internal/a/lib/libx/lib/x.zip',
    Error: { ErrorCode: '0', ErrorMessage: '' },
  })
  // A missing file counts as one zero byte, so that it can't pass for the empty file of the first
  // case.
  expect(Buffer.compare((await readFile(pathOf(saved.Uri))) ?? new Uint8Array(1), content)).toBe(0)
  expect(lines).toEqual(steps('0;'))
})

it.each([
  ['SaveFile', SaveFile, steps('0;')],
  ['SaveFileV2', SaveFileV2, steps('0;').filter((line) => !line.includes('PrepareDataObj'))],
])('%s writes what it is given in one go', async (_, save, expected) => {
  const content = new Uint8Array(4_194_305).fill(7)
  const { Uri } = await save(content, 'x.js', 'a')
  expect(Buffer.compare((await readFile(pathOf(Uri))) ?? new Uint8Array(1), content)).toBe(0)
  expect(lines).toEqual(expected)
})

it('tries out a download only with the address that the build sets', async () => {
  const fetched = vi.fn(async (address: string) =>
    address.endsWith('gone') ? new Response('no', { status: 404 }) : new Response(new Uint8Array(1_048_577)),
  )
  vi.stubGlobal('fetch', fetched)
  const texts: string[] = []
  const stop = listen((name, detail) => name === 'message' && 'text' in detail && texts.push(detail.text))
  const save = () => SaveFile3('https://elsewhere.test/', 'x.zip', 'a')

  expect(await save()).toEqual(failure('1', 'This build has no address of a test package'))
  vi.stubEnv('VITE_TEST_PACKAGE', 'https://phone.test/gone')
  expect(await save()).toEqual(failure('', ''))
  // Two saves have run, but only one left steps: without an address the call ends before its first
  // step. The 404 doesn't show in the answer, whose code and message are both empty.
  expect(lines).toEqual([...FOLDERS, 'fileplugin: CreateFile', 'fileplugin: ;'])
  vi.stubEnv('VITE_TEST_PACKAGE', 'https://phone.test/package')
  await save()
  // The size comes in a message event that may follow the answer, hence the polling.
  await expect.poll(() => texts).toEqual(['Wrote file with size: 1048577'])
  expect(fetched.mock.calls.flat()).toEqual(['https://phone.test/gone', 'https://phone.test/package'])
  expect(phone.paths()).toEqual(['internal/x.zip'])
  stop()
  vi.unstubAllEnvs()
})

it('uses external storage on Android only', async () => {
  const uri = async (StorageTypeId?: number) => (await SaveFile2(new Uint8Array(1), 'x', 'a', StorageTypeId)).Uri
  expect(await uri(2)).toContain('/internal/')
  phone.install('Mozilla/5.0 (Linux; Android 16)')
  expect(await uri(2)).toContain('/external/')
  expect(await uri()).toContain('/internal/')
})

it('tells what went wrong, and goes no further', async () => {
  const content = new Uint8Array(5_000_000)
  // The capacity lies between 4 MiB and the 5,000,000 bytes of the content, so a first part would
  // fit. Even so, nothing of the file may remain after the failure.
  phone.capacity = 4_500_000
  expect(await SaveFile2(content, 'x', 'a')).toEqual(failure('-1', 'The phone’s storage is full'))
  expect(lines).toEqual(steps('-1;The phone’s storage is full'))
  expect(phone.paths()).toEqual([])
  // This makes a/x a file, which the type mismatch below needs: there, a/x is asked for as a
  // folder.
  await SaveFile2(new Uint8Array(1), 'x', 'a')
  lines.splice(0)

  expect(await SaveFile2(content, '..', 'a')).toEqual(failure('5', 'Encoding Error'))
  expect(lines.splice(0)).toEqual(steps('5;Encoding Error'))

  expect(await SaveFile2(content, 'y', '')).toEqual(failure('12', 'No Path Exists'))
  expect(lines.splice(0)).toEqual(FOLDERS)

  expect(await SaveFile2(content, 'y', 'a/x')).toEqual(failure('11', 'Type Mismatch'))
  expect(lines.splice(0)).toEqual(FOLDERS)

  // The first step asks for the root directory, so a rejection there leaves just that one line in
  // the log.
  vi.spyOn(navigator.storage, 'getDirectory').mockRejectedValueOnce(new DOMException('', 'SecurityError'))
  expect(await SaveFile2(content, 'y', 'b')).toEqual(failure('2', 'Security Error'))
  expect(lines.splice(0)).toEqual(FOLDERS.slice(0, 1))

  // Its own code is 0, which stands for success here.
  vi.spyOn(navigator.storage, 'getDirectory').mockRejectedValueOnce(new DOMException('', 'UnknownError'))
  expect(await SaveFile2(content, 'y', 'b')).toEqual(failure('13', 'Unmapped error'))
  lines.length = 0

  vi.spyOn(navigator.storage, 'getDirectory').mockRejectedValueOnce(new Error('broken'))
  expect(await SaveFile2(content, 'y', 'b')).toEqual(failure('1', 'broken'))
  expect(lines.splice(0)).toEqual([...FOLDERS.slice(0, 1), 'plugin: broken'])

  vi.stubGlobal('navigator', {})
  expect(await SaveFile2(content, 'y', 'b')).toEqual(failure('1', 'Plugin not available'))
  expect(lines).toEqual([])
  expect(phone.paths()).toEqual(['internal/a/x'])
})
