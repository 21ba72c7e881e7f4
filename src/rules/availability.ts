import { activeRule } from '@/coreservices/availability'
import { passOnPlatformFailure } from '@/platform/errors'
import { log } from '@/platform/log'
import { type Column, listOf, record, text } from '@/records/columns'
import { AllocateChecker, Condition } from './conditions'

/** A rule: parts, joined by an operator. */
interface Restriction {
  readonly op: string
  readonly c: readonly Part[]
}

/** A condition, or a rule in turn; undefined when it cannot be read, which says nothing about the parts beside it. */
type Part = Restriction | Condition | undefined

const Part: Column<Part> = {
  ...Condition,
  fromWire(part) {
    try {
      return ('c' in (part as object) ? Restriction : Condition).fromWire(part)
    } catch (error) {
      log.error('CheckAvailability', error)
      return undefined
    }
  },
}
const Restriction: Column<Restriction> = record({ op: text(), c: listOf(Part) })

/** Whether the learning server's rule for an activity keeps the trainee out. */
export function CheckIfActivityIsRestricted(MoodleCourseId: number, ActivityId: number, ActivityTypeId: number) {
  const rule = activeRule(MoodleCourseId, ActivityTypeId, String(ActivityId))
  return rule !== undefined && rule.Availability.length > 0 && !CheckAvailability(rule.Availability)
}

/** A rule that cannot be read lets nobody in. */
function CheckAvailability(rule: Uint8Array): boolean {
  try {
    const text = new TextDecoder('utf-8', { fatal: true }).decode(rule)
    return answers(Restriction.fromWire(JSON.parse(text)), true)
  } catch (error) {
    passOnPlatformFailure(error)
    log.error('CheckAvailability', error)
    return false
  }
}

/**
 * Whether a part of the rule gives the wanted answer. What is unknown gives neither, so that it opens nothing, not even
 * where the rule asks for the opposite.
 */
function answers(part: Part, wanted: boolean): boolean {
  if (!part) return false
  if (!('c' in part)) return AllocateChecker(part, wanted)
  if (part.c.length === 0) return wanted
  if (!['&', '|', '!&', '!|'].includes(part.op)) {
    log.trace('CheckAvailability', `Unknown operator "${part.op}"`)
    return false
  }
  const wantedOfEach = wanted !== part.op.startsWith('!')
  const isAnswered = (each: Part) => answers(each, wantedOfEach)
  // "Not all" is "one of them not", and "not any" is "each of them not".
  return part.op.endsWith('&') === wantedOfEach ? part.c.every(isAnswered) : part.c.some(isAnswered)
}
