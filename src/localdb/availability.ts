import { ModuleAvailability, ModuleCompletion } from '@/records/tables/availability'
import { clear, put, putAll } from './makers'

export const ChapterAvailability_createorUpdate = put(ModuleAvailability)
export const ChapterAvailability_createorUpdate_All = putAll(ModuleAvailability)
export const ChapterAvailability_DeleteAll = clear(ModuleAvailability)

export const ChapterCompletion_createorUpdate = put(ModuleCompletion)
export const ChapterCompletion_createorUpdate_All = putAll(ModuleCompletion)
