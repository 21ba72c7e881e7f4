import { messageOf } from '../errors'
import { tell } from '../events'
import { log, orLog } from '../log'
import { contentTypeOf } from './contentTypes'
import { type FileError, fileErrorOf } from './fileErrors'
import { createFile, deleteFile, hasFiles, makeFolder } from './files'
import { addressOf, storageOf } from './paths'

const MODULE = 'fileplugin'
const BLOCK_SIZE = 4_194_304
const WHOLE = Number.MAX_SAFE_INTEGER

interface Saved {
  /** The file's address; empty unless all of it was written. */
  readonly Uri: string
  readonly Error: FileError
}

const NOT_WRITTEN = '-1'
const SUCCESS: FileError = { ErrorCode: '0', ErrorMessage: '' }
const failed = (ErrorMessage: string): Saved => ({ Uri: '', Error: { ErrorCode: '1', ErrorMessage } })

/** Saves the content under the name in the folder below the storage, and makes the folders that are missing. */
export const SaveFile2 = (BinaryData: Uint8Array, Name: string, Path: string, StorageTypeId = 1) =>
  save(Name, Path, StorageTypeId, (path) => write(path, prepared(BinaryData, Name), BLOCK_SIZE))

/** Nobody calls it yet. As `SaveFile2`, in one write. */
export const SaveFile = (BinaryData: Uint8Array, Name: string, Path: string, StorageTypeId = 1) =>
  save(Name, Path, StorageTypeId, (path) => write(path, prepared(BinaryData, Name), WHOLE))

/** Nobody calls it yet. As `SaveFile`, whatever kind of file the name says. */
export const SaveFileV2 = (BinaryData: Uint8Array, Name: string, Path: string, StorageTypeId = 1) =>
  save(Name, Path, StorageTypeId, (path) => write(path, new Blob([BinaryData as BlobPart]), WHOLE))

/**
 * Tries out a download: it makes the folders, and then a package comes by itself from the address that the build sets,
 * whichever is given, to the top of external storage. Messages tell how that went.
 */
export async function SaveFile3(_URL: string, Name: string, Path: string, StorageTypeId = 1): Promise<Saved> {
  const address = import.meta.env.VITE_TEST_PACKAGE
  if (!address) return failed('This build has no address of a test package')
  return save(Name, Path, StorageTypeId, async () => {
    orLog('SaveFile3', fetchTo(`${storageOf(2)}/${Name}`, address))
    return { ErrorCode: '', ErrorMessage: '' }
  })
}

async function fetchTo(path: string, address: string) {
  log.trace(MODULE, `file system open: ${path}`)
  const answer = await fetch(address).catch(() => undefined)
  const content = answer?.status === 200 && (await answer.blob().catch(() => undefined))
  if (!content) return
  const error = await write(path, content, 1_048_576).catch(asFileError)
  if (error === SUCCESS) tell('message', { text: `Wrote file with size: ${content.size}`, style: 'info' })
  else if (error.ErrorCode !== NOT_WRITTEN) tell('message', { text: JSON.stringify(error), style: 'error' })
}

/** The content as files are written from it: its size, any part of it, and what kind of file the name says. */
export const PrepareDataObj2 = (BinaryData: Uint8Array, FileName: string) =>
  new Blob([BinaryData as BlobPart], { type: contentTypeOf(FileName) })
export { PrepareDataObj2 as PrepareDataObj, PrepareDataObj2 as PrepareDataObj3 }

function prepared(content: Uint8Array, name: string) {
  log.server(MODULE, 'PrepareDataObj')
  return PrepareDataObj2(content, name)
}

async function save(name: string, below: string, storage: number, create: (path: string) => Promise<FileError>) {
  if (!hasFiles()) return failed('Plugin not available')
  const folder = `${storageOf(storage)}/${below}`
  try {
    await logged('RequestDirectoryFromFileSystem', navigator.storage.getDirectory())
    await logged('CheckAndCreateDirectoryFromPath', makeFolder(folder))
    const path = `${folder}/${name}`.replace(/\/+/g, '/')
    const error = await logged('CreateFile', create(path).catch(asFileError))
    log.server(MODULE, `${error.ErrorCode};${error.ErrorMessage}`)
    return { Uri: error === SUCCESS ? addressOf(path) : '', Error: error }
  } catch (error) {
    const known = fileErrorOf(error)
    return known ? { Uri: '', Error: known } : unexpected(error)
  }
}

async function write(path: string, content: Blob, blockSize: number): Promise<FileError> {
  const file = await createFile(path)
  try {
    await appendAll(file, content, blockSize)
    log.trace(MODULE, `Wrote file with size: ${content.size}`)
    return SUCCESS
  } catch (error) {
    log.trace(MODULE, `Failed file write: ${messageOf(error)}`)
    // A part of a file would keep the last free bytes of a full phone.
    await deleteFile(path)
    return { ErrorCode: NOT_WRITTEN, ErrorMessage: messageOf(error) }
  }
}

async function appendAll(file: Awaited<ReturnType<typeof createFile>>, content: Blob, blockSize: number) {
  try {
    let written = 0
    do {
      file.append(new Uint8Array(await content.slice(written, written + blockSize).arrayBuffer()))
      written += blockSize
    } while (written < content.size)
  } finally {
    file.close()
  }
}

function asFileError(error: unknown): FileError {
  const known = fileErrorOf(error)
  if (!known) throw error
  return known
}

/** Writes the line when the step has ended, whatever its outcome. */
const logged = <T>(line: string, step: Promise<T>) => step.finally(() => log.server(MODULE, line))

function unexpected(error: unknown): Saved {
  log.server('plugin', messageOf(error))
  return failed(messageOf(error))
}
