/** The colour for a share of the time: red while all of it is left, black at half, green at the end. */
export function getColorForPercentage(share: number): string {
  const distance = Math.floor(255 * Math.abs(share * 2 - 1))
  return share < 0.5 ? `rgb(0,${distance},0)` : `rgb(${distance},0,0)`
}

const DAY = 86_400

/** A time in parts, each with its name. Days are among them while there are any; without them the hours run on. */
export function periodsIn(seconds: number, UseDays: boolean, UseSeconds: boolean) {
  const days = UseDays ? Math.floor(seconds / DAY) : 0
  const periods = [
    { name: 'Days', value: days },
    { name: 'Hours', value: (seconds - days * DAY) / 3600 },
    { name: 'Minutes', value: (seconds / 60) % 60 },
    { name: 'Seconds', value: seconds % 60 },
  ]
  return periods.slice(days ? 0 : 1, UseSeconds ? 4 : 3)
}

export const clockText = (periods: readonly { readonly value: number }[]) =>
  periods.map(({ value }) => String(Math.floor(value)).padStart(2, '0')).join(':')
