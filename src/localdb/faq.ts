import { TARVO_Local_FAQ } from '@/records/tables/faq'
import { clear, put, putAll } from './makers'

export const TARVO_DeleteLocalFAQALL = clear(TARVO_Local_FAQ)
/** Nobody calls it yet. */
export const TARVO_Local_FAQ_Create_Update = put(TARVO_Local_FAQ)
export const TARVO_Local_FAQ_Create_UpdateALL = putAll(TARVO_Local_FAQ)
