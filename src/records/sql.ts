import type { Cell } from './columns'
import type { Table } from './table'

/** A piece of SQL with the values that it binds: plain data, so that the page can send it to the engine. */
export interface Sql {
  readonly text: string
  readonly values: readonly Cell[]
}

type Part = Cell | boolean | Sql | Table

const isTable = (part: object): part is Table => 'tableName' in part

/**
 * Writes SQL in which every value is bound. Tables stand for their names, and pieces of SQL are put in as they are:
 *
 *     sql`select count(*) from ${Moodle_Chapter} where Moodle_Course_Id = ${courseId} and ${mine}`
 */
export function sql(strings: TemplateStringsArray, ...parts: Part[]): Sql {
  let text = strings[0] ?? ''
  const values: Cell[] = []
  parts.forEach((part, index) => {
    if (typeof part === 'object' && part !== null && !(part instanceof Uint8Array)) {
      if (isTable(part)) text += part.tableName
      else {
        text += part.text
        values.push(...part.values)
      }
    } else {
      text += '?'
      values.push(typeof part === 'boolean' ? Number(part) : part)
    }
    text += strings[index + 1]
  })
  return { text, values }
}

/** What a reference to this id holds in the database, to be compared by `is`: 0 is "none", which stands as NULL there. */
export const orNull = (id: number) => id || null

/** A list of ids or texts for `in`: sql`Moodle_QuestionId in ${oneOf(ids)}`. */
export const oneOf = (values: readonly (number | string)[]): Sql => ({
  text: '(select value from json_each(?))',
  values: [JSON.stringify(values)],
})
