import { TARVO_LocalUserCourse_createorUpdateALL } from '@/localdb/courses'
import { tell } from '@/platform/events'
import { isOnline } from '@/platform/network'
import { store } from '@/platform/store'
import { ValidityRange } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { TARVO_LocalUserCourse } from '@/records/tables'
import { addDays, addMonths, NULL_DATE_TIME, now } from '@/records/time'

/** The end of a validity that starts at the given time; without a known unit there is none, which means expired. */
export function ComputeValidity(ValidityCount: number, ValidityRangeid: number, SuccesfulDownloadDate: string): string {
  switch (ValidityRangeid) {
    case ValidityRange.days:
      return addDays(SuccesfulDownloadDate, ValidityCount)
    case ValidityRange.weeks:
      return addDays(SuccesfulDownloadDate, ValidityCount * 7)
    case ValidityRange.months:
      return addMonths(SuccesfulDownloadDate, ValidityCount)
    default:
      return NULL_DATE_TIME
  }
}

/** A course expires when the phone has been offline for longer than its validity: each online run starts it anew. */
export function UpdateNextExpiry() {
  if (!isOnline()) return
  store.atomically(() => {
    const time = now()
    TARVO_LocalUserCourse_createorUpdateALL(
      store.all(TARVO_LocalUserCourse).map((course) => ({
        ...course,
        NextExpiryDate: ComputeValidity(course.Validity, course.ValidityRangeId, time),
      })),
    )
  })
  tell('refreshed', {})
}

/** 1 while any course on the phone is still valid, else 0. */
export const CheckIFExpiredSession = () =>
  store.number(sql`select exists(select 1 from ${TARVO_LocalUserCourse} where NextExpiryDate > ${now()})`)

/** A number of seconds below one day as a time of day. */
export function FormatSeconds(TimeInSeconds: number): string {
  return new Date(TimeInSeconds * 1000).toISOString().slice(11, 19)
}
