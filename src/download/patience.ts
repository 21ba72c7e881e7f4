import { session } from '@/platform/session'
import { SyncUnit } from '@/records/enumerations'
import type { Walked } from './walk'

/**
 * What a download has learnt of its own luck: which kinds of content are worth another try, and how long to rest when
 * none is. It is about one trainee's course at a time.
 */

const FIRST_REST_MS = 30_000

let subject = ''
let rest = FIRST_REST_MS
let timer: ReturnType<typeof setTimeout> | undefined
/** Kinds that have brought something in the run that is going on. */
const fruitful = new Set<number>()
/** Kinds whose last full run brought nothing. */
const fruitless = new Set<number>()

/** After each login it is another one. */
const subjectOf = (MoodleCourseId: number) => `${session.generation()} ${MoodleCourseId}`

/** Forgets everything that it has learnt of another trainee's or another course's download. */
export function turnTo(MoodleCourseId: number) {
  if (subject === subjectOf(MoodleCourseId)) return
  subject = subjectOf(MoodleCourseId)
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
  if (subjectOf(MoodleCourseId) !== subject) return
  if (hasNews) {
    fruitful.add(kind)
    // After each rest the lists come again, and with them the quizzes for which the server has nothing.
    if (kind === SyncUnit.downloadAllScorm) rest = FIRST_REST_MS
  }
  if (!stoppedAt && !fruitful.delete(kind)) fruitless.add(kind)
}

export const isFruitless = (kind: number) => fruitless.has(kind)

/** Each rest is twice as long as the one before. True when it is not the first since something came. */
export function takeRest(next: () => unknown): boolean {
  if (timer) return false
  const isAnother = rest > FIRST_REST_MS
  timer = setTimeout(() => {
    giveAnotherChance()
    next()
  }, rest)
  rest *= 2
  return isAnother
}
