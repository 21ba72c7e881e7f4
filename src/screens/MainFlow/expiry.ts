import type { TARVO_LocalUserCourse } from '@/records/tables'
import { now } from '@/records/time'

export const isExpired = ({ NextExpiryDate }: TARVO_LocalUserCourse) => NextExpiryDate <= now()
