import { log } from '@/platform/log'
import type { Condition } from '@/records/learningServer/rule'
import { NumberOperations, RestrictionType } from '@/records/ruleWords'
import { EvaluateState } from './completion'
import { Grade } from './grade'
import { Profile } from './profile'

const CHECKERS = new Map<string, (condition: Condition) => boolean | undefined>([
  [RestrictionType.completion, ({ Cm, E }) => EvaluateState(Cm, E)],
  [RestrictionType.date, isInTime],
  [RestrictionType.grade, ({ Id, Min, Max }) => Grade(Id, Min, Max)],
  [RestrictionType.profile, Profile],
])

/** Whether the condition gives the wanted answer; one of an unknown kind gives none. */
export function AllocateChecker(condition: Condition, wanted: boolean): boolean {
  const answer = CHECKERS.get(condition.Type)?.(condition)
  if (answer === undefined) log.trace('CheckAvailability', `Unknown condition "${condition.Type} ${condition.Op}"`)
  return answer === wanted
}

/** The rule's time is a moment, in seconds, whatever the phone's time zone. */
function isInTime({ T, D }: Condition): boolean {
  const isReached = Date.now() >= T * 1000
  if (D === NumberOperations.lessThan) return !isReached
  return D === NumberOperations.greaterEqualTo ? isReached : true
}
