import { TARVO_DeleteLocalFAQALL, TARVO_Local_FAQ_Create_UpdateALL } from '@/localdb/faq'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { TARVO_Local_FAQ } from '@/records/tables'
import { server } from './server'

export const CheckIfFaqLoaded = () => store.exists(sql`select 1 from ${TARVO_Local_FAQ}`)

export async function Sync_TARVO_FAQ() {
  const { TARVO_LocalFAQ } = await server.Sync_TARVO_FAQ()
  store.atomically(() => {
    TARVO_DeleteLocalFAQALL()
    TARVO_Local_FAQ_Create_UpdateALL(TARVO_LocalFAQ)
  })
}
