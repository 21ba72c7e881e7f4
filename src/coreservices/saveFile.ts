import { messageOf } from '@/platform/errors'
import { type FileError, fileErrorOf } from '@/platform/files/fileErrors'
import { createFile, deleteFile, hasFiles, makeFolder } from '@/platform/files/files'
import { addressOf, storageOf } from '@/platform/files/paths'
import { log } from '@/platform/log'

const MODULE = 'fileplugin'
const BLOCK_SIZE = 4_194_304

interface Saved {
  /** The file's address; empty unless all of it was written. */
  readonly Uri: string
  readonly Error: FileError
}

const SUCCESS: FileError = { ErrorCode: '0', ErrorMessage: '' }

/** Saves the content under the name in the folder below the storage, and makes the folders that are missing. */
export const SaveFile2 = (BinaryData: Uint8Array, Name: string, Path: string, StorageTypeId = 1) =>
  save(BinaryData, Name, `${storageOf(StorageTypeId)}/${Path}`, BLOCK_SIZE)

/** As `SaveFile2`, in one write. */
export const SaveFile = (BinaryData: Uint8Array, Name: string, Path: string, StorageTypeId = 1) =>
  save(BinaryData, Name, `${storageOf(StorageTypeId)}/${Path}`, Number.POSITIVE_INFINITY)

async function save(content: Uint8Array, name: string, folder: string, blockSize: number): Promise<Saved> {
  if (!hasFiles()) return { Uri: '', Error: { ErrorCode: '1', ErrorMessage: 'Plugin not available' } }
  try {
    await logged('RequestDirectoryFromFileSystem', navigator.storage.getDirectory())
    await logged('CheckAndCreateDirectoryFromPath', makeFolder(folder))
    log.server(MODULE, 'PrepareDataObj')
    const path = `${folder}/${name}`.replace(/\/+/g, '/')
    const error = await logged('CreateFile', write(path, content, blockSize).catch(asFileError))
    log.server(MODULE, `${error.ErrorCode};${error.ErrorMessage}`)
    return { Uri: error === SUCCESS ? addressOf(path) : '', Error: error }
  } catch (error) {
    return { Uri: '', Error: fileErrorOf(error) ?? unexpected(error) }
  }
}

async function write(path: string, content: Uint8Array, blockSize: number): Promise<FileError> {
  const file = await createFile(path)
  try {
    appendAll(file, content, blockSize)
    log.trace(MODULE, `Wrote file with size: ${content.length}`)
    return SUCCESS
  } catch (error) {
    log.trace(MODULE, `Failed file write: ${messageOf(error)}`)
    // A part of a file would keep the last free bytes of a full phone.
    await deleteFile(path)
    return { ErrorCode: '-1', ErrorMessage: messageOf(error) }
  }
}

function appendAll(file: Awaited<ReturnType<typeof createFile>>, content: Uint8Array, blockSize: number) {
  try {
    let written = 0
    do {
      file.append(content.subarray(written, written + blockSize))
      written += blockSize
    } while (written < content.length)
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

function unexpected(error: unknown): FileError {
  log.server('plugin', messageOf(error))
  return { ErrorCode: '1', ErrorMessage: messageOf(error) }
}
