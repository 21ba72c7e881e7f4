import { messageOf } from '@/platform/errors'
import { log } from '@/platform/log'
import { showMessage } from './messages'
import { goTo, refugeFrom } from './navigation'

/** Receives every error that nobody on its way has dealt with. */
export function handleError(error: unknown) {
  log.error('Common', error)
  const refuge = refugeFrom(error)
  return refuge ? goTo(refuge, {}) : showMessage(messageOf(error), 'error')
}
