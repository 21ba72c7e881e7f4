import { setting } from '@/platform/setting'

/** Courses on the phone, or on their way to it, that the last list did not name. With the next one they may be back. */
const UNLISTED = 'unlistedCourses'
export const unlistedCourses = (): number[] => JSON.parse(setting.get(UNLISTED) ?? '[]')
export const noteUnlisted = (ids: readonly number[]) => setting.set(UNLISTED, JSON.stringify(ids))
