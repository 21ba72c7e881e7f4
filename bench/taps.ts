import type { Comparison } from './run'

/** Half of what feels immediate. */
const TAP_MS = 50

/** What all but one tap in a hundred have to wait at most. */
export function compareTaps(when: string, taps: number[]): Comparison {
  const longest = taps.toSorted((a, b) => a - b)[Math.floor(taps.length * 0.99)] ?? Number.NaN
  const what = `the wait after all but one tap in a hundred ${when}, against half of what feels immediate`
  return { what, unit: 'ms', measured: [longest], against: [TAP_MS], limit: 1 }
}
