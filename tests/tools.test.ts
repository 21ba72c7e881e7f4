/*
 * Pins down the small pure helpers for validity, numbers, titles, colours, countdowns and times.
 * Most cases are tables of input and expected text, chosen at the edges: overflow, zero, negative
 * numbers, month ends and characters made of several code points. The helpers keep no state
 * between cases; only the time zone test changes the environment, and it puts that back at its
 * end.
 */
import { describe, expect, it, vi } from 'vitest'
import { clockText, getColorForPercentage, periodsIn } from '@/patterns/countdown'
import { ValidityRange } from '@/records/enumerations'
import { NumberCeiling, RandomNumberRange } from '@/records/numbers'
import { fromWireTime, NULL_DATE_TIME, toWireTime } from '@/records/time'
import { speedLines } from '@/screens/Debug/connectionSpeed'
import { formatDateTime } from '@/shell/formatDateTime'
import { FormatNumber } from '@/shell/formatNumber'
import { shortTitle } from '@/shell/shortTitle'
import { ComputeValidity, FormatSeconds } from '@/stored/validity'

const { days, weeks, months } = ValidityRange

describe('ComputeValidity', () => {
  // A month that is too short ends on its last day: 31 January plus one month is 28 February. An
  // unknown unit gives NULL_DATE_TIME, and a count too large for the calendar stops at the last
  // second of 9999 instead of failing.
  it.each([
    [10, days, '2023-12-25 08:30:00', '2024-01-04 08:30:00'],
    [1, weeks, '2024-02-26 23:00:00', '2024-03-04 23:00:00'],
    [3, months, '2024-03-01 08:30:00', '2024-06-01 08:30:00'],
    [1, months, '2025-01-31 08:30:00', '2025-02-28 08:30:00'],
    [0, days, '2024-03-01 08:30:00', '2024-03-01 08:30:00'],
    [5, 0, '2024-03-01 08:30:00', NULL_DATE_TIME],
    [99_999, months, '2024-03-01 08:30:00', '9999-12-31 23:59:59'],
    [2 ** 31 - 1, days, '2024-03-01 08:30:00', '9999-12-31 23:59:59'],
  ])('%i of unit %i after %s is %s', (count, range, start, end) => {
    expect(ComputeValidity(count, range, start)).toBe(end)
  })
})

// The unit is chosen before rounding, so 999,999 stays in thousands and becomes 1000.00k, not
// 1.00M. Units are steps of 1000: 1536 is 1.54k. Below 1000 the decimals are ignored.
it.each([
  [999, 2, '999'],
  [-512, 1, '-512'],
  [1000, 1, '1k'],
  [1000, 2, '1.00k'],
  [1536, 2, '1.54k'],
  [2_345_678, 2, '2.35M'],
  [-2500, 1, '-2.5k'],
  [999_999, 2, '1000.00k'],
  [1_000_000_000, 0, '1G'],
])('FormatNumber writes %i with %i decimals as %s', (number, decimals, text) => {
  expect(FormatNumber(number, decimals)).toBe(text)
})

// The cut comes after ten characters as a reader sees them, so a flag or a pilot with a skin tone
// counts as one and is not split. Eleven flags become ten. The dots follow even a short or empty
// title.
it.each([
  ['Approach 🛬 and landing', 'Approach 🛬...'],
  ['👩🏽‍✈️👨🏽‍✈️', '👩🏽‍✈️👨🏽‍✈️...'],
  ['🇵🇭🇪🇸🇳🇴🇵🇭🇪🇸🇳🇴🇵🇭🇪🇸🇳🇴🇵🇭🇪🇸', '🇵🇭🇪🇸🇳🇴🇵🇭🇪🇸🇳🇴🇵🇭🇪🇸🇳🇴🇵🇭...'],
  ['', '...'],
])('“%s” is “%s” in short', (name, short) => {
  expect(shortTitle(name)).toBe(short)
})

it('formatDateTime writes the day as people do', () => {
  expect(formatDateTime('2026-09-02 08:05:59')).toBe('2 Sep 2026 08:05')
})

it('a speed is told from the time that 2000 bytes took', () => {
  const title = 'Your connection speed is:'
  // 2000 bytes are 16,000 bits; in 500 ms that makes 32,000 bps. The larger units divide by 1024:
  // 31.25 kbps, then 0.03 Mbps. A time of 0 gives Infinity and no error.
  expect(speedLines(500)).toEqual([title, '32000.00 bps', '31.25 kbps', '0.03 Mbps'])
  expect(speedLines(0)).toEqual([title, 'Infinity bps', 'Infinity kbps', 'Infinity Mbps'])
})

it('FormatSeconds gives a time of day', () => {
  expect([0, 3599, 3725, 86_399].map(FormatSeconds)).toEqual(['00:00:00', '00:59:59', '01:02:05', '23:59:59'])
})

it('NumberCeiling gives the next whole number', () => {
  // Negative fractions differ from Math.ceil: -2.5 gives -1 and not -2, and -0.5 gives 1. Whole
  // numbers stay as they are.
  expect([8, 8.1, 0.5, 0, -2.5, -0.5, -3].map(NumberCeiling)).toEqual([8, 9, 1, 0, -1, 1, -3])
})

it('a countdown goes from red over black to green', () => {
  // The share is what is left of the time. Red fades out at one half, where green begins, and
  // channels are cut down, not rounded: 0.75 gives 127.5, shown as 127.
  const shares = [1, 599 / 600, 0.75, 0.5, 0.25, 0]
  expect(shares.map(getColorForPercentage)).toEqual(
    ['255,0,0', '254,0,0', '127,0,0', '0,0,0', '0,127,0', '0,255,0'].map((channels) => `rgb(${channels})`),
  )
})

// 90,061 seconds are one day, one hour, one minute and one second. Without days the hours run on
// to 25. Days are left out below 86,400 seconds even when they are allowed.
it.each([
  [5400, true, true, 'Hours Minutes Seconds 01:30:00'],
  [86_399, true, true, 'Hours Minutes Seconds 23:59:59'],
  [90_061, true, true, 'Days Hours Minutes Seconds 01:01:01:01'],
  [90_061, false, true, 'Hours Minutes Seconds 25:01:01'],
  [90_061, true, false, 'Days Hours Minutes 01:01:01'],
  [59, false, false, 'Hours Minutes 00:00'],
])('a countdown shows %i seconds with days %s and seconds %s as "%s"', (seconds, UseDays, UseSeconds, shown) => {
  const periods = periodsIn(seconds, UseDays, UseSeconds)
  expect([...periods.map(({ name }) => name), clockText(periods)].join(' ')).toBe(shown)
})

it('RandomNumberRange reaches both ends and never passes them', () => {
  // With five possible values, 500 draws make it practically impossible to miss one by chance.
  const drawn = new Set(Array.from({ length: 500 }, () => RandomNumberRange(4)))
  expect([...drawn].sort()).toEqual([0, 1, 2, 3, 4])
})

it.each(['Europe/Madrid', 'Asia/Manila', 'America/New_York'])('times go to the server and back in %s', (zone) => {
  vi.stubEnv('TZ', zone)
  // Four spellings of the same instant: a time without a zone is read as UTC, and 20:00+02:00 is
  // 18:00 UTC. In Manila, eight hours ahead, that is already 02:00 of the next day.
  for (const wire of [
    '2026-12-22T18:00:00Z',
    '2026-12-22T18:00:00',
    '2026-12-22 18:00:00.000',
    '2026-12-22T20:00+02:00',
  ]) {
    expect(fromWireTime(wire)).toBe(
      { 'Europe/Madrid': '2026-12-22 19:00:00', 'Asia/Manila': '2026-12-23 02:00:00' }[zone] ?? '2026-12-22 13:00:00',
    )
  }
  for (const time of ['2026-12-22 18:00:00', NULL_DATE_TIME]) expect(fromWireTime(toWireTime(time))).toBe(time)
  expect(toWireTime(NULL_DATE_TIME)).toBe('1900-01-01T00:00:00Z')
  // The empty date must not shift with the zone, or it would become an ordinary date. Any of these
  // spellings has to lead back to it.
  for (const end of ['T00:00:00.000Z', 'T00:00:00+00:00', 'T00:00:00', 'T08:00:00+08:00', ' 00:00:00', '']) {
    expect(fromWireTime(`1900-01-01${end}`), end).toBe(NULL_DATE_TIME)
  }
  vi.unstubAllEnvs()
})
