import { type Column, type Columns, listOf, type RecordColumn, record, type ValueOf } from '../columns'

/** From each declaration follow others, under names that are made of its own. */

type Text<Name> = Name & string

type Wrappers<S extends Columns> = { [Name in Text<keyof S> as `${Name}Record`]: RecordColumn<Pick<S, Name>> }

/** Records with a structure as their one attribute. */
export const wrappersOf = <S extends Columns>(structures: S) =>
  Object.fromEntries(Object.keys(structures).map((name) => joined(structures, [name]))) as Wrappers<S>

type Joined<Names extends readonly string[]> = Names extends readonly [infer First, ...infer Rest extends string[]]
  ? `${Text<First>}${Joined<Rest>}`
  : ''
type Joins<S extends Columns, Members extends readonly Text<keyof S>[]> = {
  [Names in Members as `${Joined<Names>}Record`]: RecordColumn<Pick<S, Names[number]>>
}

/** Rows of several tables together. */
export const joinsOf = <S extends Columns, const Members extends readonly Text<keyof S>[]>(
  structures: S,
  joins: readonly Members[],
) => Object.fromEntries(joins.map((names) => joined(structures, names))) as Joins<S, Members>

const joined = (structures: Columns, names: readonly string[]) => [
  `${names.join('')}Record`,
  record(Object.fromEntries(names.map((name) => [name, structures[name] as Column<unknown>]))),
]

/** One declaration under several names. */
export const named = <Name extends string, C>(names: readonly Name[], column: C) =>
  Object.fromEntries(names.map((name) => [name, column])) as Record<Name, C>

type Lists<C extends Columns, Odd extends Record<string, keyof C>> = {
  [Name in Text<keyof C> as Exclude<`${Name}List`, keyof Odd>]: Column<ValueOf<C[Name]>[]>
} & { [Name in keyof Odd]: Column<ValueOf<C[Odd[Name]]>[]> }

/** Each has a list, under its own name unless the odd ones tell another. */
export function withLists<C extends Columns, const Odd extends Record<string, keyof C> = Record<never, keyof C>>(
  columns: C,
  odd?: Odd,
): C & Lists<C, Odd> {
  const regular = Object.keys(columns).map((name) => [`${name}List`, name])
  const lists = [...regular, ...Object.entries(odd ?? {})] as [string, string][]
  return {
    ...columns,
    ...Object.fromEntries(lists.map(([list, name]) => [list, listOf(columns[name] as Column<unknown>)])),
  } as C & Lists<C, Odd>
}
