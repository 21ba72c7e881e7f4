import { log } from '@/platform/log'
import { decimal, integer, long, record, text } from '@/records/columns'
import type { RowOf } from '@/records/table'
import { EvaluateState } from './completion'
import { Grade } from './grade'
import { Profile } from './profile'

/** One condition of a rule, under the learning server's names; each kind uses some of them. */
export const Condition = record({
  type: text(),
  cm: long,
  e: integer,
  t: long,
  d: text(),
  id: long,
  min: decimal,
  max: decimal,
  cf: text(),
  sf: text(),
  op: text(),
  v: text(),
})
export type Condition = RowOf<typeof Condition>

const CHECKERS = new Map<string, (condition: Condition) => boolean | undefined>([
  ['completion', ({ cm, e }) => EvaluateState(cm, e)],
  ['date', isInTime],
  ['grade', ({ id, min, max }) => Grade(id, min, max)],
  ['profile', Profile],
])

/** Whether the condition gives the wanted answer; one of an unknown kind gives none. */
export function AllocateChecker(condition: Condition, wanted: boolean): boolean {
  const answer = CHECKERS.get(condition.type)?.(condition)
  if (answer === undefined) log.trace('CheckAvailability', `Unknown condition "${condition.type} ${condition.op}"`)
  return answer === wanted
}

/** The rule's time is a moment, in seconds, whatever the phone's time zone. */
function isInTime({ t, d }: Condition): boolean {
  const isReached = Date.now() >= t * 1000
  if (d === '<') return !isReached
  return d === '>=' ? isReached : true
}
