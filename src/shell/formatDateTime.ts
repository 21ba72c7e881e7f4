/*
 * Words stored times for the screen, with the dates going through toDate.
 */
import { toDate } from '@/records/time'

/** "3 February 2027" */
export const formatDate = (time: string) =>
  toDate(time).toLocaleDateString('en-GB', { day: 'numeric', month: 'long', year: 'numeric' })

/** "22 Dec 2026 18:00" */
export function formatDateTime(time: string): string {
  const moment = toDate(time)
  const month = moment.toLocaleString('en-US', { month: 'short' })
  // The clock time is cut from characters 11 to 15 of the text itself.
  return `${moment.getDate()} ${month} ${moment.getFullYear()} ${time.slice(11, 16)}`
}
