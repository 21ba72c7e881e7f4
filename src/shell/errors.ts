import { isStorageFull, messageOf } from '@/platform/errors'
import { log } from '@/platform/log'
import { showMessage } from './messages'
import { goTo, isSessionEnded, router } from './navigation'

/** Errors whose texts are written for trainees. All others speak of databases and browsers. */
const PLAIN = ['ServerFailure', 'EngineEnded']

export function wordsFor(error: unknown): string {
  if (isStorageFull(error)) return 'The phone’s storage is full. Remove a course or other files, then try again.'
  const isPlain = error instanceof Error && PLAIN.includes(error.name)
  return isPlain ? messageOf(error) : 'Something went wrong. Please try again.'
}

/** Receives every error that nobody on its way has dealt with. */
export function handleError(error: unknown) {
  log.error(String(router.currentRoute.value.meta.flow ?? 'Common'), error)
  if (error instanceof Error && error.name === 'NotLoggedIn') {
    isSessionEnded.value = true
    return goTo('Login', {})
  }
  return showMessage(wordsFor(error), 'error')
}
