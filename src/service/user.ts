import {
  TARVO_LocalUser_createorUpdate,
  TARVO_LocalUser_DeleteALL,
  TARVO_LocalUser_InfoField_All,
} from '@/localdb/people'
import { tell } from '@/platform/events'
import { session } from '@/platform/session'
import { setting } from '@/platform/setting'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import type { Table } from '@/records/table'
import { InfoFieldData, TARVO_LocalUser } from '@/records/tables'
import { isMine } from '@/stored/mine'
import { changeSystemInfo } from '@/stored/systemInfo'
import { server } from './server'

/** Whose record, profile fields and request domain have all come since the login. */
const PROFILE = 'profile'

/** After a login. */
export const DoubtProfile = () => setting.set(PROFILE, '')

/** At a start: what came empty may have been so only once. Until the next one, the trainee counts as without it. */
export function DoubtEmptyProfile() {
  const isThere = (table: Table) => store.exists(sql`select 1 from ${table} where ${isMine()}`)
  if (!isThere(TARVO_LocalUser) || !isThere(InfoFieldData)) DoubtProfile()
}

/** Gets what a login brings of the trainee, unless all of it is here. What fails is asked for again the next time. */
export async function RefreshProfile() {
  const user = String(session.userId())
  if (setting.get(PROFILE) === user) return
  await Promise.all([Sync_TARVO_UserExtension(), TARVO_SystemInfo_ServerPath()])
  setting.set(PROFILE, user)
}

/** Replaces the phone's one user record with the logged-in user's, and refreshes that user's own profile fields. */
export async function Sync_TARVO_UserExtension() {
  const { TARVO_LocalUser: user } = await server.Sync_TARVO_UserExtension()
  store.atomically(() => {
    TARVO_LocalUser_DeleteALL()
    TARVO_LocalUser_createorUpdate(user)
  })
  tell('refreshed', {})
  await UpdateInfoFields(user.Moodle_UserId)
}

/** Fields keep the server's ids, so that a refresh writes over the same rows; those that it no longer sends stay. */
export async function UpdateInfoFields(MoodleUserId: number) {
  const UserId = session.userId()
  const { InfoField_list } = await server.UpdateInfoField({ MoodleUserid: MoodleUserId })
  TARVO_LocalUser_InfoField_All(InfoField_list.map((field) => ({ ...field, UserId })))
}

export async function TARVO_SystemInfo_ServerPath() {
  const { Domain } = await server.GetRequestDomain()
  changeSystemInfo({ ServerPath: Domain })
}
