import { isOnline } from '@/platform/network'
import { store } from '@/platform/store'
import { ValidityRange } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { part } from '@/records/table'
import { TARVO_LocalUserCourse } from '@/records/tables'
import { addDays, addMonths, NULL_DATE_TIME, now } from '@/records/time'
import { changeCourse } from './changes'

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

const Expiry = part(TARVO_LocalUserCourse, 'Moodle_Course_Id', 'Validity', 'ValidityRangeId', 'NextExpiryDate')

/** Up to the hour, as dates and times are written. */
const HOUR = 'yyyy-mm-dd hh'.length

/**
 * A course expires when the phone has been offline for longer than its validity: each online run starts it anew. Once an
 * hour is enough, since a course is written with its picture.
 */
export function UpdateNextExpiry() {
  if (!isOnline()) return
  const time = now()
  store.atomically(() => {
    for (const { Moodle_Course_Id, Validity, ValidityRangeId, NextExpiryDate: before } of store.all(Expiry)) {
      const NextExpiryDate = ComputeValidity(Validity, ValidityRangeId, time)
      if (NextExpiryDate.slice(0, HOUR) !== before.slice(0, HOUR)) changeCourse(Moodle_Course_Id, { NextExpiryDate })
    }
  })
}

/** Nobody calls it yet. 1 while any course on the phone is still valid, else 0. */
export const CheckIFExpiredSession = () =>
  store.number(sql`select exists(select 1 from ${TARVO_LocalUserCourse} where NextExpiryDate > ${now()})`)

/** Nobody calls it yet. A number of seconds below one day as a time of day. */
export function FormatSeconds(TimeInSeconds: number): string {
  return new Date(TimeInSeconds * 1000).toISOString().slice(11, 19)
}
