type Colour = readonly [red: number, green: number, blue: number]

const percentColors: readonly { share: number; color: Colour }[] = [
  { share: 0, color: [0, 255, 0] },
  { share: 0.5, color: [0, 0, 0] },
  { share: 1, color: [255, 0, 0] },
]

/** The colour for a share of the time: red while all of it is left, black at half, green at the end. */
export function getColorForPercentage(share: number): string {
  const [end, half, all] = percentColors as [
    (typeof percentColors)[0],
    (typeof percentColors)[0],
    (typeof percentColors)[0],
  ]
  const [lower, upper] = share < half.share ? [end, half] : [half, all]
  const part = (share - lower.share) / (upper.share - lower.share)
  const channels = lower.color.map((value, index) => Math.floor(value * (1 - part) + (upper.color[index] ?? 0) * part))
  return `rgb(${channels.join(',')})`
}

const two = (value: number) => String(value).padStart(2, '0')

/** Hours, minutes and seconds. */
export const clockText = (seconds: number) =>
  [seconds / 3600, (seconds / 60) % 60, seconds % 60].map((part) => two(Math.floor(part))).join(':')
