import { TARVO_TopScores, UserAnswer, UserAttempt } from '@/records/tables/attempts'
import { change, put, putAll, remove } from './makers'

export const TARVO_LocalAttempt_createorUpdate = put(UserAttempt)
export const UserAttempt_change = change(UserAttempt)
export const TARVO_LocalAttempt_Delete = remove(UserAttempt)

export const TARVO_LocalAnswer_createorUpdate = put(UserAnswer)
export const UserAnswer_change = change(UserAnswer)
export const TARVO_LocalAnswer_Delete = remove(UserAnswer)

export const TARVO_LocalUserTopscore_createorUpdate = put(TARVO_TopScores)
export const TARVO_LocalUserTopscore_createorUpdateAll = putAll(TARVO_TopScores)
export const TARVO_LocalUserTopscore_Delete = remove(TARVO_TopScores)
