import { strToU8, zipSync } from 'fflate'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { CheckScormIsLoaded, SyncScorm } from '@/download/packages'
import { RemoveCourse } from '@/download/removeCourse'
import { TARVO_LocalChapter_createorUpdateALL } from '@/localdb/learning'
import { deleteFile, deleteFolder, readFile } from '@/platform/files/files'
import { pathOf } from '@/platform/files/paths'
import { respond } from '@/platform/files/serve'
import { store } from '@/platform/store'
import { KeepPackageState, PreparePackage, SaveProgress } from '@/player/packages'
import { ReadChapter } from '@/progress/chapters'
import { NO_BYTES } from '@/records/columns'
import { sql } from '@/records/sql'
import { UserScormProgress } from '@/records/tables'
import { isLearned } from '@/rules/completion'
import { server } from '@/service/server'
import { ChapterViewed } from '@/stored/downloadState'
import { Delete_LocalChapter } from '@/stored/purges'
import { files, fillDatabase, logIn, usePhone } from './support/phone'

usePhone()

const COURSE = 507
const [PAGES, SLIDES, MISSING] = [50701, 50702, 50703]
const LINK = 'https://phone.test/TARVO/Course_Learn_Chapter?ChNo=1'

beforeEach(async () => {
  await logIn(7)
  TARVO_LocalChapter_createorUpdateALL(
    [PAGES, SLIDES, MISSING].map((Moodle_ScormId) => ({ Moodle_ScormId, Moodle_Course_Id: COURSE, Name: 'A chapter' })),
  )
  await SyncScorm(PAGES)
  await SyncScorm(SLIDES)
})

/** Without the blanks that make room for a place. */
const textAt = async (address: string) => new TextDecoder().decode(await readFile(pathOf(address))).trimEnd()
const open = (scormId: number) => PreparePackage(COURSE, scormId, LINK)
const page = async (scormId: number) => textAt(await open(scormId))
const keep = (scormId: number, state: string) => KeepPackageState(COURSE, scormId, state)

it.each([PAGES, SLIDES])('opens package %i at each trainee’s own place', async (id) => {
  keep(id, 'place of the first')
  await logIn(8)
  expect(await page(id)).not.toContain('place of')
  keep(id, 'place of the second')
  expect(await page(id)).toContain('place of the second')
  await logIn(7)
  expect(await page(id)).toContain('place of the first')
  expect(store.number(sql`select count(*) from ${UserScormProgress}`)).toBe(2)
})

it('leads back to the course in which the package was opened', async () => {
  const OTHER = 508
  TARVO_LocalChapter_createorUpdateALL([{ Moodle_ScormId: PAGES, Moodle_Course_Id: OTHER, Name: 'A chapter' }])
  await SyncScorm(PAGES)
  for (const course of [COURSE, OTHER]) {
    const link = `${LINK}&Moodle_CourseId=${course}`
    expect(await textAt(await PreparePackage(course, PAGES, link))).toContain(link)
  }
})

it.each([
  ['50% of #1?', 'scormcontent/index.html'],
  ['Content', 'story_html5.html'],
  ['abc', 'Content/#1? 100%.html'],
])('opens a package whose folder is "%s" and whose launch path is "%s"', async (DirectoryName, Launch) => {
  const archive = zipSync({ [Launch]: strToU8('<body>A small package') })
  vi.spyOn(server, 'GetScormContent').mockImplementationOnce(async (_, __, takers) => {
    takers?.Binary?.(archive)
    return { Binary: NO_BYTES, DirectoryName, FileName: 'package.zip', Launch, createminJs: strToU8('a player') }
  })
  expect(await SyncScorm(PAGES)).toBe(true)
  const response = await respond(new Request(`https://phone.test${await open(PAGES)}`))
  expect(await response.text()).toContain('A small package')
})

it('takes the place along into a newer edition of the package', async () => {
  keep(PAGES, 'my place')
  await SaveProgress(PAGES, COURSE, 'the old edition')
  expect(await page(PAGES)).toBe('the old edition')
  await SyncScorm(PAGES)
  const newer = await page(PAGES)
  expect(newer).toContain('my place')
  expect(newer).toContain('Connecting ground power')
})

it('keeps the place in a chapter that the course has lost meanwhile, and its end', async () => {
  await open(PAGES)
  Delete_LocalChapter(COURSE)
  keep(PAGES, 'the first step')
  await ReadChapter(COURSE, PAGES)
  expect(store.first(UserScormProgress)?.State).toBe('the first step')
  expect(isLearned(PAGES)).toBe(true)
})

it('keeps the place, but not the page, when the course is taken off the phone', async () => {
  keep(PAGES, 'my place')
  await RemoveCourse(COURSE)
  expect(store.all(UserScormProgress)).toMatchObject([{ Userid: 7, State: 'my place', HtmlBinary: NO_BYTES }])
})

it.each([
  ['fits into the old page', 0],
  ['needs a larger one', 100_000],
])('opens at a new place that %s after the browser was killed at any step of an opening', async (_, growth) => {
  let kills = 0
  for (let isKilled = true; isKilled; kills++) {
    const place = `place ${kills}${'+'.repeat(growth * kills)}`
    keep(PAGES, place)
    files.changesLeft = kills
    await open(PAGES).catch(() => {})
    isKilled = files.changesLeft < 0
    files.restart()
    expect(await CheckScormIsLoaded(PAGES)).toBe(true)
    expect((await page(PAGES)).includes(place)).toBe(true)
  }
  expect(kills).toBeGreaterThan(1)
})

it.each([PAGES, SLIDES])('opens package %i on a full phone, for the first time and at each new place', async (id) => {
  files.capacity = files.used()
  for (const place of ['the start', 'x'.repeat(60_000), 'a later place']) {
    if (place !== 'the start') keep(id, place)
    const makeRoom = fillDatabase()
    const text = await page(id)
    ChapterViewed(id)
    makeRoom()
    expect(text).toContain(LINK)
    expect(text.includes(place)).toBe(place !== 'the start')
    expect(text.split('</html>')).toHaveLength(2)
  }
})

it('keeps the old launch page, and nothing else, on a full phone that has no room for a long place', async () => {
  const before = await page(PAGES)
  const paths = files.paths()
  keep(PAGES, 'x'.repeat(100_000))
  files.capacity = files.used() + 100
  await expect(open(PAGES)).rejects.toThrow('full')
  expect(files.paths()).toEqual(paths)
  keep(PAGES, '')
  expect(await page(PAGES)).toBe(before)
})

it('brings the place into the launch page also where the browser cannot rename a file', async () => {
  files.canMove = false
  await open(PAGES)
  const paths = files.paths()
  keep(PAGES, 'my place')
  expect(await page(PAGES)).toContain('my place')
  expect(files.paths()).toEqual(paths)
})

it('opens and writes nothing where there is no package', async () => {
  await deleteFolder('internal/TARVO/SCORM')
  const paths = files.paths()
  keep(MISSING, 'a place')
  await SaveProgress(PAGES, COURSE, 'a page')
  for (const id of [PAGES, MISSING, 1]) expect(await open(id)).toBe('')
  expect(files.paths()).toEqual(paths)
  expect(store.exists(sql`select 1 from ${UserScormProgress}`)).toBe(false)
})

it('puts a page in the place of a launch page that is gone', async () => {
  await deleteFile(pathOf(await open(PAGES)))
  expect(await open(PAGES)).toBe('')
  await SaveProgress(PAGES, COURSE, 'a page')
  expect(await page(PAGES)).toBe('a page')
})

describe('a page that is kept as it is', () => {
  const repeated = (text: string, times: number) => Array.from({ length: times }, () => `<i class="${text}">`).join('')
  it.each([
    ['a list', repeated('cs-listitem list-item', 3) + repeated('cs-viewed', 2), 2, 3],
    ['pies', repeated('pie-progress__pie', 4) + repeated('pie-progress__check--completed', 1), 1, 4],
    ['both', repeated('cs-listitem list-item', 1) + repeated('pie-progress__pie', 4), 0, 1],
    ['neither', repeated('CS-VIEWED', 1), 0, 0],
  ])('has its sections counted in %s', async (_, html, done, total) => {
    await SaveProgress(SLIDES, COURSE, html)
    expect(store.first(UserScormProgress)).toMatchObject({ Userid: 7, done, total })
    expect(await page(SLIDES)).toBe(html)
  })
})
