/**
 * Date-times are texts of the phone's wall clock, "2026-12-22 18:00:00": they sort as texts, in SQL and in code.
 * The null date means "never" and is the same everywhere, whatever the time zone.
 */
export const NULL_DATE = '1900-01-01'
export const NULL_DATE_TIME = `${NULL_DATE} 00:00:00`
const NULL_WIRE_TIME = `${NULL_DATE}T00:00:00Z`

/** The year after would have a fifth digit, and sort before all others. */
const LATEST = '9999-12-31 23:59:59'

const two = (part: number) => String(part).padStart(2, '0')

export function fromDate(moment: Date): string {
  // What is too far off even for a Date has no year at all.
  if (!(moment.getFullYear() <= 9999)) return LATEST
  const year = String(moment.getFullYear()).padStart(4, '0')
  const day = `${year}-${two(moment.getMonth() + 1)}-${two(moment.getDate())}`
  return `${day} ${two(moment.getHours())}:${two(moment.getMinutes())}:${two(moment.getSeconds())}`
}

export function toDate(time: string): Date {
  return new Date(time.replace(' ', 'T'))
}

export const now = () => fromDate(new Date())

/** "2026-12-22T18:00:00Z": for what must stay the same moment on a phone that travels. `toDate` reads both forms. */
export const toMoment = (date: Date) => date.toISOString().replace(/\.\d+Z$/, 'Z')

export function addDays(time: string, days: number): string {
  const moment = toDate(time)
  moment.setDate(moment.getDate() + days)
  return fromDate(moment)
}

/** Calendar months; a day that the month lacks becomes its last day. */
export function addMonths(time: string, months: number): string {
  const moment = toDate(time)
  const day = moment.getDate()
  moment.setDate(1)
  moment.setMonth(moment.getMonth() + months)
  const lastDay = new Date(moment.getFullYear(), moment.getMonth() + 1, 0).getDate()
  moment.setDate(Math.min(day, lastDay))
  return fromDate(moment)
}

const DAY = 86_400_000

/** Nothing happened around the null date, so it is "never" however it is written, and in whatever time zone. */
const isNever = (moment: Date) => Math.abs(moment.getTime() - Date.parse(NULL_WIRE_TIME)) < DAY

/** A time without a zone is UTC; a `Date` would take it for the phone's. */
const withZone = (wire: string) => wire.replace(/[T ](\d\d:\d\d(:\d\d(\.\d+)?)?)$/, 'T$1Z')

export function fromWireTime(wire: string, toText = fromDate): string {
  const moment = new Date(withZone(wire))
  if (Number.isNaN(moment.getTime())) throw new TypeError(`Not a date and time: ${wire.slice(0, 40)}`)
  return isNever(moment) ? NULL_DATE_TIME : toText(moment)
}

export function toWireTime(time: string): string {
  return time === NULL_DATE_TIME ? NULL_WIRE_TIME : toMoment(toDate(time))
}
