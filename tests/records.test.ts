/*
 * Checks the record types that the app shares with its database and servers: their names, default
 * values, form on the wire and way out of a joined query. A column offers initial, toWire and
 * fromWire, and a record is itself a column made of others, so the same checks work at any depth.
 * The lookup by name goes through modules, since one name can mean different structures in
 * different modules. Only the last group needs a database; the others work on the definitions
 * alone.
 */
import { afterEach, beforeEach, describe, expect, expectTypeOf, it } from 'vitest'
import { store } from '@/platform/store'
import type { Column, Columns, RecordColumn } from '@/records/columns'
import * as learningServer from '@/records/learningServer/tables'
import { type Named, records } from '@/records/named'
import { serverActions } from '@/records/serverActions'
import { sql } from '@/records/sql'
import { type Moodle_Chapter, UserAnswer, UserAttempt } from '@/records/tables'
import { NULL_DATE_TIME } from '@/records/time'
import { openDatabase } from './support/database'

const { everywhere, TARVO, TARVO_CS, TARVO_Course_CS, TARVO_IS } = records

describe('a record type, by its name', () => {
  it('comes with a wrapper and lists, for tables, structures and enumerations alike', () => {
    // expectTypeOf does nothing at run time. These lines fail only under the type checker, so a
    // plain test run does not prove them.
    expectTypeOf<Named<'mdl_role'>>().toHaveProperty('archetype').toEqualTypeOf<string>()
    expectTypeOf<Named<'mdl_cohortRecordList'>>().toEqualTypeOf<{ mdl_cohort: Named<'mdl_cohort'> }[]>()
    expectTypeOf<Named<'Moodle_ChapterList'>>().toEqualTypeOf<Moodle_Chapter[]>()
    expectTypeOf<Named<'feedbackTypeRecord'>>().toEqualTypeOf<{ feedbackType: { Id: number; Label: string } }>()
    expectTypeOf<Named<'UserAnswerUserAttemptRecordList'>>().toEqualTypeOf<
      { UserAnswer: UserAnswer; UserAttempt: UserAttempt }[]
    >()
  })

  it('means what its module says', () => {
    expectTypeOf<Named<'BooleanRecord', 'TARVO'>>().toEqualTypeOf<{ Boolean: { Value: boolean } }>()
    expectTypeOf<Named<'BooleanRecord', 'TARVO_CS'>>().toEqualTypeOf<{ ShuffleAnswers: boolean }>()
    // A list need not hold the record of the same name: in TARVO the items of IntegerRecordList
    // have ChapterNumber, while IntegerRecord has PassingScore.
    expectTypeOf<Named<'IntegerRecordList', 'TARVO'>>().toEqualTypeOf<{ ChapterNumber: number }[]>()
    expect(TARVO.IntegerRecord.initial).toEqual({ PassingScore: 0 })
    expect(TARVO_Course_CS.IntegerRecordList.fromWire([{ PassingScore: 7 }])).toEqual([{ PassingScore: 7 }])
    expect(TARVO_CS.LongInteger8RecordList.fromWire([{ Moodle_QuizId: 7 }])).toEqual([{ Moodle_QuizId: 7 }])
    expect(TARVO_IS.ErrorRecord.initial).toEqual({ Error: { Exception: '', Errorcode: '', Message: '' } })
    expect(everywhere.ErrorRecord.initial).toEqual({ Error: { ErrorCode: '', ErrorMessage: '' } })
    // The same name is a list of bare strings in one module and of records with a Value in the
    // other, so reading it through the wrong module breaks the data.
    expect(TARVO_IS.TextList.fromWire(['plain'])).toEqual(['plain'])
    expect(TARVO_CS.TextList.fromWire([{ Value: 'a record' }])).toEqual([{ Value: 'a record' }])
  })

  it('has the columns of the learning server’s table, in the types in which queries read them', () => {
    const tables = Object.values<RecordColumn<Columns>>(learningServer)
    // A fixed count, to be changed along with the tables. It also keeps the checks below from
    // passing on an empty list.
    expect(tables).toHaveLength(105)
    expect(tables.filter(({ columns }) => Object.keys(columns).length < 2)).toEqual([])

    // Name and SQL type become one string, so a column matches only if both agree.
    const columnsOf = ({ columns }: RecordColumn<Columns>) =>
      Object.entries(columns).map(([name, { sql }]) => `${name} ${sql}`)
    // The columns of all tables lie in one set. The check therefore proves that some table has
    // such a column, not that the right one has it.
    const declared = new Set(tables.flatMap(columnsOf))
    // These names are left out of the comparison. The space at the end makes the whole name count,
    // so a longer name that merely begins with cmid is still compared.
    const renamed = /^(cmid|CMID|gradeitemid|QuestionAttemptId) /
    for (const [name, query] of Object.entries<Column<unknown>>(TARVO_CS)) {
      // Takes single records only; a name that ends in RecordList does not match.
      if (!/^mdl_.*Identifier.*Record$/.test(name)) continue
      const read = columnsOf(query as RecordColumn<Columns>).filter((column) => !renamed.test(column))
      expect([...declared], name).toEqual(expect.arrayContaining(read))
    }
  })

  it.each(Object.entries(records))('keeps its default on the line to the server and back: %s', (_, named) => {
    for (const [name, column] of Object.entries<Column<unknown>>(named)) {
      // Goes through real JSON text, because a value that JSON drops or changes, such as
      // undefined, would survive a direct call of fromWire.
      const line = JSON.stringify(column.toWire(column.initial))
      expect(column.fromWire(JSON.parse(line)), name).toEqual(column.initial)
    }
  })
})

describe('defaults', () => {
  it('are those of each column, also in a record within a record', () => {
    expect(everywhere.mdl_my_pagesRecord.initial).toEqual({
      mdl_my_pages: { id: 0, userid: 0, name: '', private: false, sortorder: 0 },
    })
    expect(TARVO_CS.DateTimeRecord.initial).toEqual({ DateUpdated: NULL_DATE_TIME })
    expect(everywhere.SubmitFeedbackRespones_ApiResponse3.initial).toEqual({
      Grade: 0,
      Attempt: { Id: 0 },
      Questions: [],
    })
  })

  it('cannot be changed for those who ask next', () => {
    // initial is one shared object, so a write to it would show up in every later record. The
    // freeze has to reach nested records and, as the next line shows, lists.
    expect(() => Object.assign(everywhere.mdl_roleRecord.initial.mdl_role, { id: 5 })).toThrow(TypeError)
    expect(() => everywhere.ServerRecord.initial.Server.Customfields.push(everywhere.Menu.initial)).toThrow(TypeError)
  })
})

describe('on the line to the server', () => {
  it('a wrapper has its structure’s name as its key, and the learning server’s own keys begin small', () => {
    const role = { id: 3, name: 'Trainee', shortname: 't', description: '', sortorder: 2, archetype: 'student' }
    const line = JSON.stringify(everywhere.mdl_roleRecord.toWire({ mdl_role: role }))
    expect(JSON.parse(line)).toEqual({ mdl_role: role })
    expect(everywhere.mdl_roleRecord.fromWire(JSON.parse(line))).toEqual({ mdl_role: role })

    const failure = { Exception: 'e', Errorcode: 'nologin', Message: 'No' }
    // The keys of a failure change their case on the wire, Errorcode to errorcode, while errorList
    // and the outer key stay as they are.
    const warnings = { errorList: [{ exception: 'e', errorcode: 'nologin', message: 'No' }] }
    expect(everywhere.warningsRecord.toWire({ warnings: { errorList: [failure] } })).toEqual({ warnings })
    expect(everywhere.warnings.fromWire(warnings)).toEqual({ errorList: [failure] })
  })

  it('a rule keeps the rules within it', () => {
    const rule = { op: '&', c: [{ op: '|', c: [{ type: 'grade', id: 4, min: 87.5 }], show: true }], show: false }
    const { Restriction } = everywhere
    // toMatchObject lets the round trip add defaults but not lose anything, neither the inner
    // group nor the fraction in 87.5.
    expect(Restriction.toWire(Restriction.fromWire(rule))).toMatchObject(rule)
  })

  it('a number that would be rounded is refused', () => {
    const block = (id: unknown) => everywhere.mdl_blockRecord.fromWire({ mdl_block: { id } }).mdl_block.id
    expect(block('9007199254740991')).toBe(Number.MAX_SAFE_INTEGER)
    // This is 2 to the power of 53 plus 1, which a number cannot hold: it would silently become
    // 9007199254740992, the id of another row. Ids may come as text, as long as they are exact.
    expect(() => block('9007199254740993')).toThrow('a whole number')
    expect(() => block(1.5)).toThrow('a whole number')
  })

  it.each([serverActions.Sync_TAVR_Answer_Practice_ALL, serverActions.Sync_TAVR_Question_Test_ALL])(
    'a choice that is right in part is right, and does not spoil the answer: $path',
    ({ outputs }) => {
      // Fractions arrive as numbers or as text. Cut to whole numbers, 0.5 and '0.3333333' would
      // become 0 and count as wrong.
      const choices = [1, 0.5, '0.3333333', 0, -0.5].map((Fraction) => ({ Fraction }))
      const { Moodle_AnswerList } = outputs.fromWire({ Moodle_AnswerList: choices })
      expect(Moodle_AnswerList.map(({ Fraction }) => Fraction > 0)).toEqual([true, true, true, false, false])
      expect(() => outputs.fromWire({ Moodle_AnswerList: [{ Fraction: 'half' }] })).toThrow('a whole number')
    },
  )
})

describe('a row of several tables', () => {
  // void hides what openDatabase returns, since vitest would call a returned function as cleanup.
  beforeEach(() => void openDatabase())
  afterEach(store.close)

  it('has the defaults of a table that has no row for it', () => {
    const attempt = { ...UserAttempt.initial, Id: store.put(UserAttempt, { Score: 4 }), Score: 4 }
    store.put(UserAnswer, { Answer: 'b', UserAttemptId: attempt.Id })
    // No attempt has the Id 99, so the left join fills the attempt's columns with nulls, which
    // must turn into defaults. Both tables have an Id, so a column's name alone does not tell
    // where it belongs.
    store.put(UserAnswer, { Answer: 'a', UserAttemptId: 99 })
    const rows = store.all(
      everywhere.UserAnswerUserAttemptRecord,
      sql`select a.*, t.* from ${UserAnswer} a left join ${UserAttempt} t on t.Id = a.UserAttemptId order by a.Answer`,
    )
    expect(rows.map((row) => row.UserAnswer.Answer)).toEqual(['a', 'b'])
    // 'a' sorts first and is the answer without an attempt, hence the defaults come before the
    // stored row.
    expect(rows.map((row) => row.UserAttempt)).toEqual([UserAttempt.initial, attempt])
  })
})
