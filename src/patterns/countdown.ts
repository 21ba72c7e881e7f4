/** The colour for a share of the time: red while all of it is left, black at half, green at the end. */
export function getColorForPercentage(share: number): string {
  const distance = Math.floor(255 * Math.abs(share * 2 - 1))
  return share < 0.5 ? `rgb(0,${distance},0)` : `rgb(${distance},0,0)`
}

const two = (value: number) => String(value).padStart(2, '0')

/** Hours, minutes and seconds. */
export const clockText = (seconds: number) =>
  [seconds / 3600, (seconds / 60) % 60, seconds % 60].map((part) => two(Math.floor(part))).join(':')
