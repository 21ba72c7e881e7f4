/*
 * Reads and changes the logged-in user's row of settings and download state. Writers pass the
 * changed columns to changeSystemInfo, which merges them into what systemInfo returns and stores
 * the whole row.
 */
import { TARVO_SystemInfo_createorUpdate } from '@/localdb/people'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { TARVO_SystemInfo } from '@/records/tables'
import { now } from '@/records/time'
import { isMine } from './mine'

/** The logged-in user's settings and device state; defaults for a user who has none yet. */
export function systemInfo(): TARVO_SystemInfo {
  const stored = store.first(TARVO_SystemInfo, sql`where ${isMine()} order by Id`)
  // Reading does not store these defaults; the first change does.
  return stored ?? { ...TARVO_SystemInfo.initial, UserId: session.userId() }
}

export function changeSystemInfo(change: Partial<TARVO_SystemInfo>) {
  // The later spread wins, so columns that the change does not name keep their value.
  TARVO_SystemInfo_createorUpdate({ ...systemInfo(), ...change })
}

export const TARVO_SystemInfo_WarnUponDownload = (DontWarnUponDownload: boolean) =>
  changeSystemInfo({ DontWarnUponDownload })

export const TARVO_SystemInfo_LastCourseSync = () => changeSystemInfo({ LastCourseSync: now() })
