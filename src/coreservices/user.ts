import {
  TARVO_LocalUser_createorUpdate,
  TARVO_LocalUser_DeleteALL,
  TARVO_LocalUser_InfoField_All,
} from '@/localdb/people'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { TARVO_LocalUser } from '@/records/tables'
import { isMine } from './mine'
import { server } from './server'

/**
 * Replaces the phone's one user record with the logged-in user's, and refreshes that user's own profile fields. The record
 * comes last, since it tells that all is there.
 */
export async function Sync_TARVO_UserExtension() {
  const reply = await server.Sync_TARVO_UserExtension()
  await UpdateInfoFields(reply.TARVO_LocalUser.Moodle_UserId)
  store.atomically(() => {
    TARVO_LocalUser_DeleteALL()
    TARVO_LocalUser_createorUpdate(reply.TARVO_LocalUser)
  })
}

/** False after a login that was interrupted, or whose connection was too slow. */
export const CheckIfUserLoaded = () => store.exists(sql`select 1 from ${TARVO_LocalUser} where ${isMine('UserId')}`)

/** Fields keep the server's ids, so that a refresh writes over the same rows; those that it no longer sends stay. */
export async function UpdateInfoFields(MoodleUserId: number) {
  const UserId = session.userId()
  const { InfoField_list } = await server.UpdateInfoField({ MoodleUserid: MoodleUserId })
  TARVO_LocalUser_InfoField_All(InfoField_list.map((field) => ({ ...field, UserId })))
}
