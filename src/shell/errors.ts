import { isStorageFull, messageOf } from '@/platform/errors'
import { log } from '@/platform/log'
import { showMessage } from './messages'
import { placeOf, router } from './navigation'

/** Errors whose texts are written for trainees. All others speak of databases and browsers. */
const PLAIN = ['ServerFailure', 'EngineEnded']

export function wordsFor(error: unknown): string {
  if (isStorageFull(error)) return 'The phone’s storage is full. Remove a course or other files, then try again.'
  const isPlain = error instanceof Error && PLAIN.includes(error.name)
  return isPlain ? messageOf(error) : 'Something went wrong. Please try again.'
}

/** The screen for somebody who may not go on, if that is what the error says. */
function refugeFrom(error: unknown) {
  const name = error instanceof Error ? error.name : ''
  if (name === 'NotLoggedIn') return placeOf('Login', { IsSessionEnded: true })
  return name === 'NotRegistered' ? placeOf('InvalidPermissions', {}) : undefined
}

/** Receives every error that nobody on its way has dealt with. */
export function handleError(error: unknown) {
  log.error(String(router.currentRoute.value.meta.flow ?? 'Common'), error)
  const refuge = refugeFrom(error)
  return refuge ? router.push(refuge) : showMessage(wordsFor(error), 'error')
}
