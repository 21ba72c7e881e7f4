import { online } from '@/platform/page/online'
import type { TARVO_LocalUserCourse } from '@/records/tables'
import { now } from '@/records/time'

export const isExpired = ({ NextExpiryDate }: Pick<TARVO_LocalUserCourse, 'NextExpiryDate'>) => NextExpiryDate <= now()

/** What is still expired online has no validity that could start anew. */
export const isExpiredForGood = (course: Pick<TARVO_LocalUserCourse, 'NextExpiryDate' | 'Validity'>) =>
  isExpired(course) && (online.value || course.Validity <= 0)
