import { Moodle_Chapter, UserScormProgress } from '@/records/tables/learning'
import { change, clear, put, putAll, remove } from './makers'

/** Nobody calls it yet. */
export const TARVO_CreateOrUpdateMoodle_Chapter = put(Moodle_Chapter)
export const TARVO_LocalChapter_createorUpdateALL = putAll(Moodle_Chapter)
export const Moodle_Chapter_change = change(Moodle_Chapter)
export const TARVO_DeleteLocalChapters = remove(Moodle_Chapter)
/** Nobody calls it yet. */
export const TARVO_DeleteLocalChapters_Learn = remove(Moodle_Chapter)
/** Nobody calls it yet. */
export const TARVO_DeleteLocalChapters_LearnAll = clear(Moodle_Chapter)

export const TARVO_CreateOrUpdateMoodle_ScormProgress = put(UserScormProgress)
export const UserScormProgress_change = change(UserScormProgress)
