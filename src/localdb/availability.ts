import { ModuleAvailability, ModuleCompletion } from '@/records/tables/availability'
import { clear, put, putAll } from './makers'

/** Nobody calls it yet. */
export const ChapterAvailability_createorUpdate = put(ModuleAvailability)
export const ChapterAvailability_createorUpdate_All = putAll(ModuleAvailability)
export const ChapterAvailability_DeleteAll = clear(ModuleAvailability)

/** Nobody calls it yet. */
export const ChapterCompletion_createorUpdate = put(ModuleCompletion)
/** Nobody calls it yet. */
export const ChapterCompletion_createorUpdate_All = putAll(ModuleCompletion)
