/*
 * Stores chapters and reads them back as lists, as categories with totals, and as one chapter with
 * its neighbours. Marks for downloading and learning and a restriction are laid over the stored
 * rows before reading, and the results must combine them. The last test goes on from marked
 * chapters to the units queued in the scheduler. What is learned belongs to the signed-in user, so
 * the session is set before each test.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { ContinueChapters } from '@/download/chapters'
import { SetQuizAsCurrentDownloading, SetScormAsCurrentDownloading } from '@/download/currentCourse'
import { ChapterAvailability_createorUpdate } from '@/localdb/availability'
import { TARVO_LocalChapter_createorUpdateALL } from '@/localdb/learning'
import { ReadChapterOverview } from '@/overviews/chapter'
import { ReadCategories, ReadChapterList } from '@/overviews/chapters'
import { ReadNames } from '@/overviews/names'
import { scheduler } from '@/platform/scheduler'
import { session } from '@/platform/session'
import { noteLearned } from '@/progress/chapters'
import { SyncUnit } from '@/records/enumerations'
import { readSyncUnit } from '@/records/syncUnit'
import type { Moodle_Chapter } from '@/records/tables'
import { ChapterDownloading } from '@/stored/downloadState'
import { setOnline, usePhone } from './support/phone'

usePhone()
beforeEach(() => session.become({ id: 7, roles: [] }))

const COURSE = 135
/**
 * A name's index plus one is the chapter's id and number. Chapter 2 has "overview" in small
 * letters and so is in neither category, chapter 4 is in both, and chapter 5 has no name and
 * appears only in the full list.
 */
const NAMES = ['Overview of holds', 'The last overview', 'Procedure 1', 'Overview and Procedure', '']

/** Chapters 1, 2, … by these names, each of 1000 bytes, stored in the opposite order. */
const addChapters = (names: readonly string[], states: Partial<Moodle_Chapter>[] = []) =>
  TARVO_LocalChapter_createorUpdateALL(
    names
      .map((Name, index) => ({
        Name,
        Moodle_Course_Id: COURSE,
        Moodle_ScormId: index + 1,
        ChapterNumber: index + 1,
        FileSize: 1000,
        ...states[index],
      }))
      .reverse(),
  )

const ids = (category: string) => ReadChapterList(COURSE, category).map(({ Moodle_ScormId }) => Moodle_ScormId)

describe('the lists of chapters', () => {
  it('take chapters by the exact word in their names, in the order of their numbers', () => {
    addChapters(NAMES)
    expect([ids(''), ids('Overview'), ids('Procedure')]).toEqual([
      [1, 2, 3, 4, 5],
      [1, 4],
      [3, 4],
    ])
  })

  it('name and count a chapter once that came twice', () => {
    addChapters(['Overview', 'Procedure'])
    // No row `Id` is given, so this adds a second row for chapter 1; a plain sum over the rows
    // would give 2000.
    addChapters(['Overview'])
    expect(ids('')).toEqual([1, 2])
    expect(ReadCategories(COURSE)[0]?.FileSize).toBe(1000)
  })

  it('tell what is finished, restricted, or waits for another chapter', async () => {
    addChapters(['One', 'Two', 'Three'])
    noteLearned(1, COURSE)
    // User 7 has learned chapter 1, and user 8 learns chapter 2. The list is read as user 8, so
    // chapter 1 is not learned there.
    session.become({ id: 8, roles: [] })
    noteLearned(2, COURSE)
    const Availability = new TextEncoder().encode('{"op":"&","c":[{"type":"date","d":">=","t":9999999999}]}')
    ChapterAvailability_createorUpdate({ MoodleCourseId: COURSE, ChapterId: '3', Availability, IsActive: true })
    ChapterDownloading(1)
    ChapterDownloading(2)
    // Chapters 1 and 2 are both marked, but 1 is the one being fetched, so only 2 is pending.
    SetScormAsCurrentDownloading(1)
    const chapters = ReadChapterList(COURSE, '')
    expect(chapters.map(({ IsLearned }) => IsLearned)).toEqual([false, true, false])
    expect(chapters.map(({ IsRestricted }) => IsRestricted)).toEqual([false, false, true])
    expect(chapters.map(({ IsPending }) => IsPending)).toEqual([false, true, false])
    expect(await ReadChapterOverview(COURSE, 3, '')).toMatchObject({ IsRestricted: true, IsLearned: false })
  })

  it('count every chapter of a category', () => {
    const isLast = (index: number) => index === 59
    addChapters(
      Array.from({ length: 60 }, (_, index) => `Overview ${index}`),
      Array.from({ length: 60 }, (_, index) => ({ IsDownloaded: !isLast(index), IsDownloading: isLast(index) })),
    )
    SetScormAsCurrentDownloading(60)
    // The size is 60 × 1000. Chapter 60 alone is not downloaded, which makes the whole category
    // unfinished, while a category without chapters counts as downloaded.
    expect(ReadCategories(COURSE)).toEqual([
      { Title: 'Overview', FileSize: 60_000, IsDownloaded: false, IsDownloading: true, IsPending: false },
      { Title: 'Procedure', FileSize: 0, IsDownloaded: true, IsDownloading: false, IsPending: false },
    ])
  })

  it('show a category as waiting while a quiz or a chapter of the other one is being fetched', () => {
    addChapters(['Overview', 'Procedure'], [{ IsDownloading: true }, { IsDownloading: true }])
    const pending = () => ReadCategories(COURSE).map(({ IsPending }) => IsPending)
    SetScormAsCurrentDownloading(2)
    expect(pending()).toEqual([true, false])
    // The quiz has the same number as chapter 2 and must not be taken for it; while a quiz is
    // fetched, both categories wait.
    SetQuizAsCurrentDownloading(2)
    expect(pending()).toEqual([true, true])
  })
})

// A neighbour is adjacent in number and must also be in the category. In "Overview", chapter 1 has
// no next: chapter 2 lacks the word, and chapter 4 is not offered in its place.
it.each([
  ['', 1, undefined, 2],
  ['', 5, 4, undefined],
  ['Overview', 1, undefined, undefined],
  ['Procedure', 3, undefined, 4],
])('finds the neighbours in category "%s" of chapter %i', async (category, id, previous, next) => {
  addChapters(NAMES)
  const page = await ReadChapterOverview(COURSE, id, category)
  expect([page?.previous?.Moodle_ScormId, page?.next?.Moodle_ScormId]).toEqual([previous, next])
})

it('a chapter has the name that its own course gives it, which may be none', async () => {
  // Both courses use the ids 1 and 2. The other course's row comes first for 1 and last for 2, so
  // neither the first nor the last match by id alone would pass.
  TARVO_LocalChapter_createorUpdateALL([
    { Moodle_Course_Id: 501, Moodle_ScormId: 1, Name: 'Elsewhere' },
    { Moodle_Course_Id: COURSE, Moodle_ScormId: 1 },
    { Moodle_Course_Id: COURSE, Moodle_ScormId: 2, Name: 'Here' },
    { Moodle_Course_Id: 501, Moodle_ScormId: 2, Name: 'Elsewhere' },
  ])
  expect([1, 2].map((id) => ReadNames(COURSE, id, 0).Activity)).toEqual(['', 'Here'])
  expect(await ReadChapterOverview(COURSE, 1, '')).toMatchObject({ Name: '' })
  expect(await ReadChapterOverview(COURSE, 3, '')).toBeUndefined()
})

it('goes on only with chapters of the category that are marked as downloading, online, and once at a time', () => {
  const queued = () => scheduler.units().map((unit) => readSyncUnit(unit))
  addChapters(['Overview 1', 'Overview 2', 'Overview 3', 'Procedure 1'], [{ IsDownloaded: true }, {}, {}, {}])
  ContinueChapters(COURSE, 'Overview')
  ChapterDownloading(3)
  ContinueChapters(COURSE, 'Procedure')
  setOnline(false)
  ContinueChapters(COURSE, 'Overview')
  setOnline(true)
  // Three calls have queued nothing: the first found no chapter marked, the second asked for a
  // category that chapter 3 is not in, and the third ran offline.
  expect(queued()).toEqual([])
  ContinueChapters(COURSE, 'Overview')
  ContinueChapters(COURSE, 'Overview')
  // An array is also compared by its length here, so the second call must not have added another
  // unit.
  expect(queued()).toMatchObject([
    { SyncUnitId: SyncUnit.download_Chapter, MoodleCourseId: COURSE, Moodle_ScormId: 3, IsAuto: false },
  ])
})
