import { passOnPlatformFailure } from '@/platform/errors'
import { log } from '@/platform/log'
import { isOnline } from '@/platform/network'
import { session } from '@/platform/session'

/** How long a unit of work may go on before others get their turn. */
const SLICE_MS = 2000

export interface Walked {
  /** Something came that the phone did not have. */
  readonly hasNews: boolean
  /** The item at which the slice ended; 0 when the walk came to its end. */
  readonly stoppedAt: number
}

export const NOTHING: Walked = { hasNews: false, stoppedAt: 0 }

/**
 * Fetches items one after another, for the length of a slice or until the signal. One that fails does not
 * hold up the others; when nothing but failures came, the first of them is the walk's.
 */
export async function walk(
  ids: readonly number[],
  fetch: (id: number, signal: AbortSignal) => Promise<boolean>,
  signal: AbortSignal,
): Promise<Walked> {
  const start = performance.now()
  const generation = session.generation()
  const errors: unknown[] = []
  let hasNews = false
  for (const id of ids) {
    try {
      hasNews = (await fetch(id, signal)) || hasNews
    } catch (error) {
      passOnPlatformFailure(error)
      log.error('download', error)
      errors.push(error)
    }
    if (!isOnline() || generation !== session.generation() || signal.aborted) break
    if (performance.now() - start > SLICE_MS && id !== ids.at(-1)) return { hasNews, stoppedAt: id }
  }
  if (errors.length && !hasNews) throw errors[0]
  return { hasNews, stoppedAt: 0 }
}
