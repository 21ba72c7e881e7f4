import { session } from '@/platform/session'
import { OfflineDataSyncConfiguration } from '@/platform/syncConfiguration'
import { SyncUnit } from '@/records/enumerations'
import type { Walked } from './walk'

/**
 * What the downloads have learnt of their own luck: which kinds of a course's content are worth another try, and how long
 * to rest when none is.
 */

const FIRST_REST_MS = OfflineDataSyncConfiguration.RetryIntervalInSeconds * 1000
/** After a night of trouble at the service, the morning has its courses. */
const LONGEST_REST_MS = 1_800_000

/** Whose downloads they are: after each login they are another's. */
let generation = 0
let rest = FIRST_REST_MS
let timer: ReturnType<typeof setTimeout> | undefined
/** Kinds that have brought something in the run that is going on. */
const fruitful = new Set<string>()
/** Kinds whose last full run brought nothing. */
const fruitless = new Set<string>()

const keyOf = (MoodleCourseId: number, kind: number) => `${MoodleCourseId} ${kind}`

/** Forgets everything that it has learnt of another trainee's downloads. */
export function turnToTrainee() {
  if (generation === session.generation()) return
  generation = session.generation()
  renewPatience()
}

/** There is a reason to try everything at once. */
export function renewPatience() {
  rest = FIRST_REST_MS
  giveAnotherChance()
}

function giveAnotherChance() {
  clearTimeout(timer)
  timer = undefined
  fruitful.clear()
  fruitless.clear()
}

/** Takes note of what a run of a kind has brought; one that failed has brought nothing. */
export function noteRun(MoodleCourseId: number, kind: number, { hasNews, stoppedAt }: Walked) {
  if (generation !== session.generation()) return
  const key = keyOf(MoodleCourseId, kind)
  if (hasNews) {
    fruitful.add(key)
    // After each rest the lists come again, and with them the quizzes for which the server has nothing.
    if (kind === SyncUnit.downloadAllScorm) rest = FIRST_REST_MS
  }
  if (!stoppedAt && !fruitful.delete(key)) fruitless.add(key)
}

export const isFruitless = (MoodleCourseId: number, kind: number) => fruitless.has(keyOf(MoodleCourseId, kind))

export const isResting = () => timer !== undefined

/** Each rest is twice as long as the one before, up to the longest. True when it is not the first since something came. */
export function takeRest(next: () => unknown): boolean {
  if (isResting()) return false
  const isAnother = rest > FIRST_REST_MS
  timer = setTimeout(() => {
    giveAnotherChance()
    next()
  }, rest)
  rest = Math.min(rest * 2, LONGEST_REST_MS)
  return isAnother
}
