import { beforeEach, expect, it, vi } from 'vitest'
import { SaveFile2 } from '@/coreservices/saveFile'
import { readFile } from '@/platform/files/files'
import { pathOf } from '@/platform/files/paths'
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
const steps = (result: string) => [
  ...FOLDERS,
  'fileplugin: PrepareDataObj',
  'fileplugin: CreateFile',
  `fileplugin: ${result}`,
]
const failure = (ErrorCode: string, ErrorMessage: string) => ({ Uri: '', Error: { ErrorCode, ErrorMessage } })

it.each([0, 4_194_304, 4_194_305])('saves %i bytes whole, and says where', async (size) => {
  const content = new Uint8Array(size).map((_, index) => index % 251)
  const saved = await SaveFile2(content, 'x.zip', 'a/lib/libx/lib/')
  expect(saved).toEqual({
    Uri: '/TARVO/files/internal/a/lib/libx/lib/x.zip',
    Error: { ErrorCode: '0', ErrorMessage: '' },
  })
  expect(Buffer.compare((await readFile(pathOf(saved.Uri))) ?? new Uint8Array(1), content)).toBe(0)
  expect(lines).toEqual(steps('0;'))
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
  phone.capacity = 4_500_000
  expect(await SaveFile2(content, 'x', 'a')).toEqual(failure('-1', 'The phone’s storage is full'))
  expect(lines).toEqual(steps('-1;The phone’s storage is full'))
  expect(phone.paths()).toEqual([])
  await SaveFile2(new Uint8Array(1), 'x', 'a')
  lines.splice(0)

  expect(await SaveFile2(content, '..', 'a')).toEqual(failure('5', 'Encoding Error'))
  expect(lines.splice(0)).toEqual(steps('5;Encoding Error'))

  expect(await SaveFile2(content, 'y', 'a/x')).toEqual(failure('11', 'Type Mismatch'))
  expect(lines.splice(0)).toEqual(FOLDERS)

  vi.spyOn(navigator.storage, 'getDirectory').mockRejectedValueOnce(new DOMException('', 'SecurityError'))
  expect(await SaveFile2(content, 'y', 'b')).toEqual(failure('2', 'Security Error'))
  expect(lines.splice(0)).toEqual(FOLDERS.slice(0, 1))

  vi.spyOn(navigator.storage, 'getDirectory').mockRejectedValueOnce(new Error('broken'))
  expect(await SaveFile2(content, 'y', 'b')).toEqual(failure('1', 'broken'))
  expect(lines.splice(0)).toEqual([...FOLDERS.slice(0, 1), 'plugin: broken'])

  vi.stubGlobal('navigator', {})
  expect(await SaveFile2(content, 'y', 'b')).toEqual(failure('1', 'Plugin not available'))
  expect(lines).toEqual([])
  expect(phone.paths()).toEqual(['internal/a/x'])
})
