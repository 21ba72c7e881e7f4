import { deviceType } from '@/platform/device'
import { log } from '@/platform/log'
import { networkType } from '@/platform/network'
import { session } from '@/platform/session'
import { now } from '@/records/time'

export const DOWNLOAD_LOG = 'download-scorm'

/** One step of a download for the server's log, from which the service sees where phones get stuck. */
export function logActivity(what: string, id: number, activity: string) {
  const when = `timestamp-${now()}, userid-${session.userId()}, activity:${activity}`
  const where = `devicetype:${deviceType()},networktype:${networkType()}`
  log.server(DOWNLOAD_LOG, `${what} with id:${id}, ${when},${where}`)
}
