/*
 * Follows learning packages from the server's answer to unpacked files and a chapter row, and
 * checks both after success, a kill, a full phone and faulty answers. `serve` makes the server
 * give what `reply` builds, `fetchOne` runs the download, and `chapter` and `content` look at the
 * row and the files. The simulated file system in `files` can run out of room or stop after a
 * number of changes. Spies are restored before each test, so one that does not call `serve` gets
 * the phone's own server.
 */
import { strToU8, type Zippable, zipSync } from 'fflate'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { Sync_All_Scorm, SyncScorm } from '@/download/packages'
import { TARVO_LocalChapter_createorUpdateALL } from '@/localdb/learning'
import { deleteFolder, readFile } from '@/platform/files/files'
import { pathOf } from '@/platform/files/paths'
import { store } from '@/platform/store'
import { NO_BYTES } from '@/records/columns'
import { sql } from '@/records/sql'
import { Moodle_Chapter } from '@/records/tables'
import { server } from '@/service/server'
import { files, logIn, usePhone } from './support/phone'

const phone = usePhone()

const PAGE = '<h1>Chocks first</h1>'
const OLD = { 'story_html5.html': strToU8(PAGE), 'html5/lib/scripts/app.min.js': strToU8('old player') }

/**
 * `change` is spread last, so a test can replace each of these fields, `Binary` included.
 */
const reply = (change: object = {}, content: Zippable = OLD) => ({
  Binary: zipSync(content),
  DirectoryName: 'ramp-1',
  FileName: 'package.zip',
  Launch: 'story_html5.html',
  createminJs: strToU8('new player'),
  ...change,
})

/**
 * The archive goes through the `takers` callback alone. The returned answer has `NO_BYTES` in its
 * place, so a download that read it from there would find no package.
 */
const serve = ({ Binary, ...answer }: ReturnType<typeof reply>) =>
  vi.spyOn(server, 'GetScormContent').mockImplementation(async (_, __, takers) => {
    takers?.Binary?.(Binary)
    return { ...answer, Binary: NO_BYTES }
  })
const chapter = (id: number) => store.first(Moodle_Chapter, sql`where Moodle_ScormId = ${id}`)
/** Without the blanks that make room behind a launch page. */
const content = async (id: number, name: string) => {
  const bytes = await readFile(pathOf(`${chapter(id)?.Directory}Content/${name}`))
  return bytes && new TextDecoder().decode(bytes).trimEnd()
}

beforeEach(() => {
  vi.restoreAllMocks()
  TARVO_LocalChapter_createorUpdateALL([
    { Moodle_ScormId: 1, Name: 'One' },
    { Moodle_ScormId: 2, Name: 'Two' },
  ])
})

const fetchOne = (id: number) => Sync_All_Scorm([id], new AbortController().signal)

describe('a learning package', () => {
  it.each([
    ['story_html5.html', 'html5/lib/scripts/app.min.js'],
    ['scormcontent/index.html', 'scormcontent/lib/main.bundle.js'],
  ])('is unpacked at an address that lasts, with the player of its kind replaced: %s', async (Launch, player) => {
    serve(reply({ Launch }, { [Launch]: strToU8(PAGE), [player]: strToU8('old player') }))
    expect(await fetchOne(1)).toMatchObject({ hasNews: true })
    expect(chapter(1)).toMatchObject({ Launch, IsDownloaded: true, IsDownloading: false, IsViewed: false })
    expect(chapter(1)?.Directory).toBe('/TARVO/files/internal/TARVO/SCORM/ramp-1/')
    // The row has the page exactly as it came, while the file may have blanks behind it, which
    // `content` trims.
    expect(new TextDecoder().decode(chapter(1)?.HTMLBInary)).toBe(PAGE)
    expect(await content(1, Launch)).toBe(PAGE)
    expect(await content(1, player)).toBe('new player')
    expect(files.paths().filter((path) => path.endsWith('.zip'))).toEqual([])
  })

  it('takes the place of the old one whole', async () => {
    // Only this edition has `gone.txt`; unpacking the next one over the old folder would leave it
    // there.
    serve(reply({}, { ...OLD, 'gone.txt': strToU8('gone') }))
    await fetchOne(1)
    serve(reply({}, { ...OLD, 'story_html5.html': strToU8('second edition') }))
    expect(await SyncScorm(1)).toBe(true)
    expect(await content(1, 'story_html5.html')).toBe('second edition')
    expect(await content(1, 'gone.txt')).toBeUndefined()
  })

  it('that comes again after its files were lost is whole, wherever the browser is killed meanwhile', async () => {
    serve(reply())
    await fetchOne(1)
    // Stops the download after 0 changes, then after 1, then 2, and so on. `changesLeft` falls
    // below zero only in a run that was cut, so the loop ends with the first run that had enough.
    for (let changes = 0, isKilled = true; isKilled; changes++) {
      // Only the files go; the row of the earlier download still calls the chapter downloaded.
      await deleteFolder('internal/TARVO/SCORM/ramp-1')
      files.changesLeft = changes
      await fetchOne(1).catch(() => {})
      isKilled = files.changesLeft < 0
      files.restart()
      await fetchOne(1)
      expect(await content(1, 'html5/lib/scripts/app.min.js')).toBe('new player')
    }
  })

  it('whose answer breaks off leaves nothing behind, and comes whole the next time', async () => {
    await logIn(7)
    TARVO_LocalChapter_createorUpdateALL([{ Moodle_ScormId: 50101 }])
    phone.server.controls.trouble('GetScormContent', { cutOff: true })
    await expect(fetchOne(50101)).rejects.toThrow('could not be fetched')
    expect(files.paths()).toEqual([])
    expect(await fetchOne(50101)).toMatchObject({ hasNews: true })
    expect(files.paths().filter((path) => path.endsWith('.zip'))).toEqual([])
  })

  it('leaves nothing behind for whose last part the phone has no room, be it a file or a row', async () => {
    serve(reply())
    // Different amounts of room let the space run out at different points; the figure in the
    // message tells which round failed.
    for (const room of [100, 500, 30_000]) {
      files.capacity = room
      await expect(fetchOne(1), `${room}`).rejects.toThrow('full')
      expect(files.used(), `${room}`).toBe(0)
    }
    files.capacity = Number.POSITIVE_INFINITY
    // Now there is room for the files, and the transaction fails once instead. Nothing that was
    // unpacked before it may stay.
    vi.spyOn(store, 'atomically').mockImplementationOnce(() => {
      throw new DOMException('', 'QuotaExceededError')
    })
    await expect(fetchOne(1)).rejects.toThrow(DOMException)
    expect(files.used()).toBe(0)
  })

  it.each([
    ['a folder above', { DirectoryName: '..' }],
    ['a folder elsewhere', { DirectoryName: '../ramp-2' }],
    ['no folder', { DirectoryName: '' }],
    ['another folder in a folder', { DirectoryName: 'ramp-2/Content' }],
    ['a file in another folder', { FileName: '../ramp-2/Content/story_html5.html' }],
    ['a launch page in another folder', { Launch: '../../ramp-2/Content/story_html5.html' }],
    ['an entry outside its folder', { Binary: zipSync({ ...OLD, '../../ramp-2/Content/x.js': strToU8('x') }) }],
    ['a damaged archive', { Binary: zipSync(OLD).subarray(0, 100) }],
    ['no launch page', { Binary: zipSync({ 'readme.txt': strToU8('x') }) }],
  ])('with %s changes nothing else, and can be tried again', async (_, fault) => {
    // Chapter 2's package is the neighbour that several of the faults point at through `ramp-2`.
    serve(reply({ DirectoryName: 'ramp-2' }))
    await fetchOne(2)
    const others = files.paths()

    serve(reply(fault))
    await expect(fetchOne(1)).rejects.toThrow('could not be fetched')
    expect(chapter(1)).toMatchObject({ IsDownloaded: false, IsDownloading: false })
    // Remains inside `ramp-1` are tolerated, but no path may appear or vanish elsewhere. An
    // overwritten file would not show in the paths, so the contents are read as well.
    expect(files.paths().filter((path) => !path.includes('/ramp-1/'))).toEqual(others)
    expect(await content(2, 'story_html5.html')).toBe(PAGE)
    expect(await content(2, 'html5/lib/scripts/app.min.js')).toBe('new player')

    serve(reply())
    await fetchOne(1)
    expect(chapter(1)).toMatchObject({ IsDownloaded: true })
  })
})
