import { log } from '@/platform/log'
import type { Condition } from '@/records/learningServer/rule'
import { EvaluateState } from './completion'
import { Grade } from './grade'
import { Profile } from './profile'

const CHECKERS = new Map<string, (condition: Condition) => boolean | undefined>([
  ['completion', ({ Cm, E }) => EvaluateState(Cm, E)],
  ['date', isInTime],
  ['grade', ({ Id, Min, Max }) => Grade(Id, Min, Max)],
  ['profile', Profile],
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
  if (D === '<') return !isReached
  return D === '>=' ? isReached : true
}
