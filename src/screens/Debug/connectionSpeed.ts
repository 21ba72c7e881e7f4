import { log } from '@/platform/log'

const IMAGE_BYTES = 2000

export function speedLines(milliseconds: number): string[] {
  const bps = ((IMAGE_BYTES * 8) / (milliseconds / 1000)).toFixed(2)
  const kbps = (Number(bps) / 1024).toFixed(2)
  const Mbps = (Number(kbps) / 1024).toFixed(2)
  return ['Your connection speed is:', `${bps} bps`, `${kbps} kbps`, `${Mbps} Mbps`]
}

/** Times an image on its way from the server, and tells how that goes. */
export function MeasureConnectionSpeed(tell: (message: string) => unknown) {
  const show = (lines: string[]) => {
    for (const line of lines) log.trace('Debug', line)
    tell(lines.join('\n'))
  }
  const start = Date.now()
  const image = new Image()
  image.onload = () => show(speedLines(Date.now() - start))
  image.onerror = () => show(['Invalid image, or error downloading'])
  show(['Loading the image, please wait...'])
  // Another address each time, so that no cache has it.
  image.src = `${import.meta.env.VITE_SPEED_IMAGE}?nnn=${start}`
}
