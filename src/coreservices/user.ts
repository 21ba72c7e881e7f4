import {
  TARVO_LocalUser_createorUpdate,
  TARVO_LocalUser_DeleteALL,
  TARVO_LocalUser_InfoField_All,
} from '@/localdb/people'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { server } from './server'

/** Replaces the phone's one user record with the logged-in user's, and refreshes that user's own profile fields. */
export async function Sync_TARVO_UserExtension() {
  const { TARVO_LocalUser } = await server.Sync_TARVO_UserExtension()
  store.atomically(() => {
    TARVO_LocalUser_DeleteALL()
    TARVO_LocalUser_createorUpdate(TARVO_LocalUser)
  })
  await UpdateInfoFields(TARVO_LocalUser.Moodle_UserId)
}

/** Fields keep the server's ids, so that a refresh writes over the same rows; those that it no longer sends stay. */
export async function UpdateInfoFields(MoodleUserId: number) {
  const UserId = session.userId()
  const { InfoField_list } = await server.UpdateInfoField({ MoodleUserid: MoodleUserId })
  TARVO_LocalUser_InfoField_All(InfoField_list.map((field) => ({ ...field, UserId })))
}
