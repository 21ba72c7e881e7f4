import type { TARVO_LocalUserCourse } from '@/records/tables'
import { now } from '@/records/time'

export const isExpired = ({ NextExpiryDate }: Pick<TARVO_LocalUserCourse, 'NextExpiryDate'>) => NextExpiryDate <= now()
