import { boolean, type Column, decimal, integer, listOf, long, text } from '../columns'
import type { RowOf } from '../table'
import { structure } from './structure'

/** The learning server's rule for who may open an activity: parts, joined by an operator. */
export interface Restriction {
  readonly Op: string
  readonly C: readonly RulePart[]
  readonly Show: boolean
}

/** A condition, or a rule in turn; an error when it cannot be read, which says nothing about the parts beside it. */
export type RulePart = Restriction | Condition | Error

/** One condition; each kind uses some of the attributes. */
export const Condition = structure({
  Type: text(),
  Cm: long,
  E: integer,
  T: long,
  D: text(),
  Id: long,
  Min: decimal,
  Max: decimal,
  Cf: text(),
  Sf: text(),
  Op: text(),
  V: text(),
})
export type Condition = RowOf<typeof Condition>

export const RulePart: Column<RulePart> = {
  ...Condition,
  fromWire(part) {
    try {
      return ('c' in (part as object) ? Restriction : Condition).fromWire(part)
    } catch (error) {
      return error as Error
    }
  },
  toWire: (part) => ('C' in part ? Restriction.toWire(part) : Condition.toWire(part as Condition)),
}

export const Restriction: Column<Restriction> = structure({ Op: text(), C: listOf(RulePart), Show: boolean })
