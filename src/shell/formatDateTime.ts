import { toDate } from '@/records/time'

/** "22 Dec 2026 18:00" */
export function formatDateTime(time: string): string {
  const moment = toDate(time)
  const month = moment.toLocaleString('en-US', { month: 'short' })
  return `${moment.getDate()} ${month} ${moment.getFullYear()} ${time.slice(11, 16)}`
}
