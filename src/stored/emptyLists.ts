import { serviceClock } from '@/platform/serviceClock'

/**
 * A list can come empty by mistake, and would take away what is on the phone. It counts when it is still empty an hour after
 * the first time, which stands in a note: trouble at the service lasts for a while, and a download asks again by itself.
 */
const LEAST_MS = 3_600_000

/** Since when a list has come empty. Without a note it is the first time. */
export const emptySince = (noted?: string) => Number(noted) || Math.trunc(serviceClock.now())

export const isEmptyForLong = (since: number) => serviceClock.now() - since >= LEAST_MS
