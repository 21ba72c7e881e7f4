import { passOnPlatformFailure } from '@/platform/errors'
import { log } from '@/platform/log'
import { Restriction, type RulePart } from '@/records/learningServer/rule'
import { LogicalOperations } from '@/records/ruleWords'
import { activeRule } from '@/stored/availability'
import { AllocateChecker } from './conditions'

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

const OPERATORS: readonly string[] = Object.values(LogicalOperations)

/**
 * Whether a part of the rule gives the wanted answer. What is unknown gives neither, so that it opens nothing, not even
 * where the rule asks for the opposite.
 */
function answers(part: RulePart, wanted: boolean): boolean {
  if (part instanceof Error) {
    log.error('CheckAvailability', part)
    return false
  }
  if (!('C' in part)) return AllocateChecker(part, wanted)
  if (part.C.length === 0) return wanted
  if (!OPERATORS.includes(part.Op)) {
    log.trace('CheckAvailability', `Unknown operator "${part.Op}"`)
    return false
  }
  const wantedOfEach = wanted !== part.Op.startsWith('!')
  const isAnswered = (each: RulePart) => answers(each, wantedOfEach)
  // "Not all" is "one of them not", and "not any" is "each of them not".
  return part.Op.endsWith('&') === wantedOfEach ? part.C.every(isAnswered) : part.C.some(isAnswered)
}
