import sqlite3InitModule, { type SAHPoolUtil } from '@sqlite.org/sqlite-wasm'
import { EngineEnded, isStorageFull, messageOf, NoStorage } from '@/platform/errors'
import { deleteFile } from '@/platform/files/files'
import { log } from '@/platform/log'
import { serviceClock } from '@/platform/serviceClock'
import { session } from '@/platform/session'
import { Setting } from '@/platform/setting'
import { store } from '@/platform/store'
import type { Table } from '@/records/table'
import * as tables from '@/records/tables'
import { DeleteLargestPackage } from '@/stored/packageFolder'

export const allTables: Table[] = [...Object.values(tables), Setting]

const DATABASE = '/tarvo.db'

/** The database, its journal, and for the way from one journal to the other also the old log. */
const FILES = 3

const POOL = {
  // Without this a failed start deletes the whole database.
  preserveOnInitFailure: true,
  forceReinitIfPreviouslyFailed: true,
  initialCapacity: FILES,
}

/** What versions until December 2026 had for a full phone, and a trial for a new version that a kill has cut off. */
const LEFTOVERS = ['reserve', 'trial']

/** A window that has just closed may hold the files a moment longer. */
const ATTEMPTS = 40
const PAUSE_MS = 50

/** Without one free byte, browsers cannot even open what they have stored, and name another reason. */
const reasonOf = (error: unknown) =>
  error instanceof DOMException && error.name === 'InvalidStateError' ? new Error('The phone’s storage is full') : error

/** Fails where the browser offers nothing that lasts. */
export async function checkStorage() {
  try {
    await navigator.storage.getDirectory()
  } catch (error) {
    const reason = reasonOf(error)
    throw isStorageFull(reason) ? reason : new NoStorage(messageOf(error))
  }
  if (!('createSyncAccessHandle' in FileSystemFileHandle.prototype)) throw new NoStorage('No access to files')
}

async function openFiles() {
  const sqlite = await sqlite3InitModule()
  for (let attempt = 1; ; attempt++) {
    try {
      const pool = await sqlite.installOpfsSAHPoolVfs(POOL)
      return { sqlite, pool }
    } catch (error) {
      if (attempt === ATTEMPTS) throw reasonOf(error)
      if (isStorageFull(error)) passTrial()
      await new Promise((resolve) => setTimeout(resolve, PAUSE_MS))
    }
  }
}

/**
 * SQLite first makes a file on trial, which a full phone refuses. The database itself opens there all the same, and only
 * then can the trainee remove a course. So the next trial gets a storage that takes everything.
 */
function passTrial() {
  const file = { createSyncAccessHandle: async () => ({ close() {} }) }
  const storage = { getFileHandle: async () => file, removeEntry: async () => {} }
  navigator.storage.getDirectory = async () => {
    Reflect.deleteProperty(navigator.storage, 'getDirectory')
    return storage as unknown as FileSystemDirectoryHandle
  }
}

let files: SAHPoolUtil | undefined

/**
 * Phones may close all files of an app in the background, for good. Then the journal cannot even be read, as it can on a
 * full disk. Only a new engine opens the files again: the page starts one when this one has ended.
 */
export function checkFiles() {
  try {
    files?.exportFile(`${DATABASE}-journal`)
  } catch (error) {
    if (!(error instanceof DOMException)) return
    self.close()
    throw new EngineEnded()
  }
}

export async function openDatabase() {
  const { sqlite, pool } = await openFiles()
  files = pool
  // A first start that was cut off has left fewer.
  await pool.reserveMinimumCapacity(FILES)
  for (const name of LEFTOVERS) await deleteFile(`internal/${name}`).catch((error) => log.error('leftovers', error))
  const database = new pool.OpfsSAHPoolDb(DATABASE)
  // At every opening: no confirmed write is lost to a killed browser or an empty battery.
  database.exec('pragma locking_mode=exclusive; pragma synchronous=full')
  const open = () => store.open(sqlite, database, allTables, checkFiles)
  try {
    open()
  } catch (error) {
    // A full phone may have no room left for what an update adds to the tables. At a first start there are none yet.
    if (!isStorageFull(error) || !(await DeleteLargestPackage().catch(() => false))) throw error
    open()
  }
  // Without it a full phone refuses answers, and says so. The trainee decides what has to go.
  store.keepReserve()
  session.restore()
  serviceClock.restore()
  return database
}
