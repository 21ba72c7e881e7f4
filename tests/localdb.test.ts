/*
 * Checks the local database against a SQLite database opened anew for each test. Rows go in
 * through the entity actions or `store.put` and are read back through `store`, which
 * `openDatabase` connects. Further tests cover nested transactions, opening a database of an older
 * shape or one that cannot grow, and the refusal to write through a query.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { TARVO_LocalAttempt_createorUpdate, TARVO_LocalAttempt_Delete } from '@/localdb/attempts'
import { TARVO_LocalUserCourse_Delete, TARVO_LocalUserCourse_StatuscreateorUpdate } from '@/localdb/courses'
import {
  Moodle_Chapter_change,
  TARVO_CreateOrUpdateMoodle_Chapter,
  TARVO_LocalChapter_createorUpdateALL,
} from '@/localdb/learning'
import { TARVO_PracticeAnswers_createorUpdateALL, TARVO_Question_Feedback } from '@/localdb/practice'
import { TARVO_TestAnswers_createorUpdateALL } from '@/localdb/tests'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import {
  Moodle_Answer_Practice,
  Moodle_Answer_Test,
  Moodle_Chapter,
  TARVO_LocalCourseStatus,
  UserAttempt,
  UserScormProgress,
} from '@/records/tables'
import { emptyDatabase, openDatabase } from './support/database'

let database: ReturnType<typeof openDatabase>
beforeEach(() => {
  database = openDatabase()
})
afterEach(store.close)

describe('writing rows', () => {
  it('numbers a new row, never again with a deleted one’s number, and replaces a stored row whole', () => {
    const first = TARVO_LocalAttempt_createorUpdate({ ActivityId: 7, Score: 3 })
    const second = TARVO_LocalAttempt_createorUpdate({ ActivityId: 7 })
    expect([first, second]).toEqual([1, 2])

    // Deletes the highest number, which SQLite would give out again in a table without
    // AUTOINCREMENT.
    TARVO_LocalAttempt_Delete(second)
    expect(TARVO_LocalAttempt_createorUpdate()).toBe(3)

    // `Score` was 3 and is not given here, so it falls back to its initial value instead of
    // staying.
    expect(TARVO_LocalAttempt_createorUpdate({ Id: first, IsDone: true })).toBe(first)
    expect(store.first(UserAttempt, sql`where Id = ${first}`)).toEqual({
      ...UserAttempt.initial,
      Id: first,
      IsDone: true,
    })
  })

  it('returns the id that was given, in a table that does not number itself', () => {
    // Puts a row numbered 99 into another table first, so that a stale insert number of the
    // connection could not pass for 12.
    store.put(Moodle_Chapter, { Id: 99 })
    expect(TARVO_LocalUserCourse_StatuscreateorUpdate({ Id: 12, IsDoneOverview: true })).toBe(12)
    expect(TARVO_LocalUserCourse_StatuscreateorUpdate({ Id: 12 })).toBe(12)
    expect(store.all(TARVO_LocalCourseStatus)).toHaveLength(1)
    expect(() => TARVO_LocalUserCourse_StatuscreateorUpdate()).toThrow()
  })

  it('keeps a reference to nothing as NULL, and bytes as they are', () => {
    // A `Userid` of 0 means no user: it is NULL in the column and 0 again when read. The byte 255
    // never occurs in UTF-8, so bytes that went through text would come back changed.
    const Id = store.put(UserScormProgress, { Userid: 0, HtmlBinary: new Uint8Array([0, 255, 39]) })
    expect(store.number(sql`select count(*) from OSUSR_iqj_UserScormProgress where Userid is null`)).toBe(1)
    expect(store.first(UserScormProgress)).toMatchObject({ Id, Userid: 0, HtmlBinary: new Uint8Array([0, 255, 39]) })
  })

  it('writes a list in its order with and without bytes, quotes and other alphabets included', () => {
    const awkward = `It's "so" \\ \n 安全 🛫`
    // Numbering goes on from the highest id: 1, then the given 40, then 41.
    TARVO_PracticeAnswers_createorUpdateALL([{ Answer: awkward, Fraction: 1 }, { Id: 40 }, { Order: 2 }])
    const stored = store.all(Moodle_Answer_Practice, sql`order by Id`)
    expect(stored.map((row) => row.Id)).toEqual([1, 40, 41])
    expect(stored[0]).toEqual({ ...Moodle_Answer_Practice.initial, Id: 1, Answer: awkward, Fraction: 1 })

    TARVO_LocalChapter_createorUpdateALL([{ Name: awkward, HTMLBInary: new Uint8Array([1]) }, { Name: 'Two' }])
    expect(store.all(Moodle_Chapter, sql`order by Id`).map((row) => row.Name)).toEqual([awkward, 'Two'])

    TARVO_TestAnswers_createorUpdateALL([{ Userid: 7 }, { Userid: 0 }])
    expect(store.all(Moodle_Answer_Test, sql`where Userid is null`)).toHaveLength(1)
    TARVO_TestAnswers_createorUpdateALL([])
    expect(store.all(Moodle_Answer_Test)).toHaveLength(2)
  })

  it('changes single columns of the rows that are meant, and writes none that has the values already', () => {
    const HTMLBInary = new Uint8Array([1])
    TARVO_LocalChapter_createorUpdateALL(
      [1, 2, 2].map((Moodle_ScormId) => ({ Moodle_ScormId, Name: 'One', HTMLBInary })),
    )
    // The condition holds an `or`, which binds more weakly than `and` in SQL. Without brackets
    // around it, a test added with `and` would apply to one half only.
    const change = () => Moodle_Chapter_change({ IsViewed: true, Name: 'Two' }, sql`Moodle_ScormId = 2 or Id = 3`)
    change()
    const stored = store.all(Moodle_Chapter, sql`order by Id`)
    expect(stored.map(({ Name, IsViewed }) => [Name, IsViewed])).toEqual([
      ['One', false],
      ['Two', true],
      ['Two', true],
    ])
    expect(stored.every((row) => row.HTMLBInary.length === 1)).toBe(true)
    // SQLite counts a row as changed even when an update sets the same values, so an equal total
    // shows that no row was touched.
    const written = database.changes(true)
    change()
    expect(database.changes(true)).toBe(written)
  })

  it('refuses a number that it could not keep exactly', () => {
    // From 2 ** 53 on, JavaScript numbers can no longer tell each whole number from the next.
    expect(() => TARVO_LocalAttempt_createorUpdate({ ActivityId: 2 ** 53 })).toThrow('whole number')
    // The first row is valid by itself; the second must stop the whole list, so the table stays
    // empty.
    expect(() => TARVO_PracticeAnswers_createorUpdateALL([{}, { Order: 1.5 }])).toThrow('whole number')
    expect(store.all(Moodle_Answer_Practice)).toEqual([])
  })

  it('deletes a row that is not there without complaint', () => {
    TARVO_Question_Feedback(5)
    TARVO_LocalUserCourse_Delete()
  })
})

describe('several steps as one', () => {
  // Writes before it throws, so that there is something to undo.
  const failing = () => {
    TARVO_CreateOrUpdateMoodle_Chapter({ Name: 'lost' })
    throw new Error('no')
  }

  it('undoes all of them when one fails, and only the inner ones when the outer goes on', () => {
    expect(() => store.atomically(failing)).toThrow('no')
    store.atomically(() => {
      TARVO_CreateOrUpdateMoodle_Chapter({ Name: 'kept' })
      // `expect` catches the inner error, so the outer step ends normally and keeps its own row.
      expect(() => store.atomically(failing)).toThrow('no')
    })
    expect(store.all(Moodle_Chapter).map((chapter) => chapter.Name)).toEqual(['kept'])
  })
})

describe('an older database', () => {
  it('gains the columns that it lacks and keeps its rows', () => {
    store.close()
    // This table lacks the columns of `UserAttempt` except `Id`, and has one that `UserAttempt`
    // does not read. The missing ones must appear with their initial values, and the extra one
    // must keep its data.
    const old = emptyDatabase()
    old.exec(`CREATE TABLE "OSUSR_IQJ_USERATTEMPT" ("Id" INTEGER PRIMARY KEY AUTOINCREMENT NOT NULL, "gone" TEXT);
              INSERT INTO "OSUSR_IQJ_USERATTEMPT" VALUES (5, 'x')`)
    openDatabase(old)
    expect(store.all(UserAttempt)).toEqual([{ ...UserAttempt.initial, Id: 5 }])
    expect(old.selectValue('select gone from OSUSR_IQJ_USERATTEMPT')).toBe('x')
  })

  it('gains the indexes that it lacks, and opens without them where the phone is full', () => {
    store.close()
    const old = openDatabase()
    TARVO_PracticeAnswers_createorUpdateALL(Array.from({ length: 1000 }, () => ({})))
    // Indexes that SQLite makes by itself for keys have no `sql` and cannot be dropped, so they
    // are left out.
    const indexes = sql`select count(*) from sqlite_schema where type = 'index' and sql is not null`
    const all = store.number(indexes)
    for (const name of old.selectValues("select name from sqlite_schema where type = 'index' and sql is not null")) {
      old.exec(`drop index "${name}"`)
    }
    // Gives back the pages of the dropped indexes, so that a limit at the present size leaves no
    // room to build them again.
    old.exec('vacuum')
    const size = old.selectValue('pragma page_count')

    old.exec(`pragma max_page_count = ${size}`)
    openDatabase(old)
    expect(store.number(sql`select count(*) from ${Moodle_Answer_Practice}`)).toBe(1000)
    expect(store.number(indexes)).toBe(0)

    old.exec('pragma max_page_count = 10000')
    openDatabase(old)
    // Without this, no indexes before and none after would pass as well.
    expect(all).toBeGreaterThan(0)
    expect(store.number(indexes)).toBe(all)
  })
})

it('lets a query read but never write', () => {
  expect(() => store.rows(sql`delete from ${UserAttempt}`)).toThrow('Only entity actions write')
})
