/*
 * Checks that the database opens and takes answers when storage is full or an earlier start was
 * cut off. The tests share one simulated phone, installed again before each test along with stubs
 * for fetch, timers and file handles. Opening restarts that phone, sets how many changes it may
 * still make and loads the engine modules afresh, so what passes from one start to the next is
 * what lies in the phone's files.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { beforeEach, expect, it, vi } from 'vitest'
import { Moodle_Answer_Practice, Moodle_Chapter, TARVO_Local_FAQ, UserAttempt } from '@/records/tables'
import { PhoneStorage } from './support/phoneStorage'

// Node gets a build that knows no browser's files.
vi.mock('@sqlite.org/sqlite-wasm', () => import('../node_modules/@sqlite.org/sqlite-wasm/dist/index.mjs'))

const ANSWERS = 300

const phone = new PhoneStorage()

function startBrowser() {
  phone.install()
  const engine = readFileSync(createRequire(import.meta.url).resolve('@sqlite.org/sqlite-wasm/sqlite3.wasm'))
  vi.stubGlobal('fetch', async () => new Response(engine, { headers: { 'Content-Type': 'application/wasm' } }))
  // The engine tries again and again to open its files.
  vi.stubGlobal('setTimeout', setImmediate)
  const Handle = { prototype: { createSyncAccessHandle() {} } }
  for (const name of ['Handle', 'DirectoryHandle', 'FileHandle']) vi.stubGlobal(`FileSystem${name}`, Handle)
}

/** A new engine, which knows nothing of the one before. */
async function open(changesLeft = Number.POSITIVE_INFINITY) {
  phone.restart()
  phone.changesLeft = changesLeft
  // Without the reset, the imports below would hand back the modules of the previous start, with
  // their state. They are dynamic for the same reason.
  vi.resetModules()
  const { openDatabase } = await import('@/engine/database')
  const { store } = await import('@/platform/store')
  return { database: await openDatabase(), store }
}

function write({ store }: Awaited<ReturnType<typeof open>>, count: number, Answer = 'Chock the wheels.') {
  for (let Order = 0; Order < count; Order++) store.put(Moodle_Answer_Practice, { Order, Answer })
}

beforeEach(startBrowser)

it('opens after a very first start that was cut off', async () => {
  for (let changes = 0; changes < 15; changes++) {
    startBrowser()
    // A cut-off start may fail or not. What counts is that the next one opens and can write.
    await open(changes).catch(() => {})
    write(await open(), 1)
  }
})

it('takes hundreds of answers on a full phone, wherever the start was cut off that found an older version’s log', async () => {
  const old = await open()
  old.database.exec('PRAGMA journal_mode = wal; PRAGMA wal_autocheckpoint = 64; PRAGMA user_version = 0')
  write(old, 100)
  // The bytes are kept by file so that each round can put back the same old log. Copies go in, as
  // a start may write into them.
  const files = phone.root.files().map((file) => ({ file, bytes: file.bytes }))
  phone.capacity = phone.used() + 1

  // Steps singly up to 30, then by 60: 0, 1, … 30, 90, 150, … 570, which makes 40 rounds.
  for (let changes = 0; changes < 600; changes += changes < 30 ? 1 : 60) {
    for (const { file, bytes } of files) file.bytes = bytes.slice()
    await open(changes).catch(() => {})
    const next = await open()
    write(next, ANSWERS)
    expect(next.database.selectValue(`select count(*) from ${Moodle_Answer_Practice.tableName}`)).toBe(100 + ANSWERS)
  }
})

it.each([
  [
    'keeps its packages when an update adds a column',
    `ALTER TABLE ${UserAttempt.tableName} DROP COLUMN Score`,
    ['one'],
  ],
  ['gives up a package when an update adds a table', `DROP TABLE ${TARVO_Local_FAQ.tableName}`, []],
])('%s on a phone that can store nothing more', async (_, change, packages) => {
  const old = await open()
  const { contentsOf, createFile } = await import('@/platform/files/files')
  const page = await createFile('internal/TARVO/SCORM/one/index.html')
  page.append(new Uint8Array(100_000))
  page.close()
  old.store.put(Moodle_Chapter, { Directory: 'SCORM/one' })
  old.database.exec(change)
  phone.capacity = phone.used() + 1
  // The endless loop ends by the error of a full phone. Small rows follow the large ones to use up
  // gaps too narrow for 10,000 characters.
  for (const length of [10_000, 10]) expect(() => write(old, Infinity, 'x'.repeat(length))).toThrow('SQLITE_')

  await open()
  expect(await contentsOf('internal/TARVO/SCORM')).toEqual(packages)
})
