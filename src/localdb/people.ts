import { InfoFieldData, TARVO_LocalUser, TARVO_SystemInfo } from '@/records/tables/people'
import { clear, put, putAll, remove } from './makers'

export const TARVO_LocalUser_createorUpdate = put(TARVO_LocalUser)
/** Nobody calls it yet. */
export const TARVO_LocalUser_Delete = remove(TARVO_LocalUser)
export const TARVO_LocalUser_DeleteALL = clear(TARVO_LocalUser)

/** Nobody calls it yet. */
export const TARVO_LocalUser_InfoField = put(InfoFieldData)
export const TARVO_LocalUser_InfoField_All = putAll(InfoFieldData)

export const TARVO_SystemInfo_createorUpdate = put(TARVO_SystemInfo)
