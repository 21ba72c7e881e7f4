import { engine } from '@/engine'
import { log } from '@/platform/log'
import { addressPart } from '@/shell/navigation'
import type { LearnContext } from './context'

export interface PlayerContext extends LearnContext {
  /** The chapter's name in short. */
  ChNo: string
  FromOverView: boolean
  ISFromSingle: boolean
  Moodle_scormId: number
}

const RETURNED = [
  'ChNo',
  'CourseTitle',
  'FromOverView',
  'Moodle_CourseId',
  'ISFromSingle',
  'Moodle_scormId',
  'IsTestEnabled',
  'IsFeedbackEnabled',
  'IsCourseDownloading',
] as const

/** Where a package leads when the trainee leaves it: to this screen. The package adds its state, and whether it is done. */
export async function returnLink(context: PlayerContext): Promise<string> {
  const { ServerPath } = await engine.systemInfo()
  const query = RETURNED.map((key) => `${key}=${encodeURIComponent(addressPart(context[key]))}`)
  return `https://${ServerPath || location.host}/TARVO/Course_Learn_Chapter?${query.join('&')}`
}

/** Tells the server's log what a package handed over: of slides, those that were viewed, "|", and the last one. */
export function logReturned(html: string, done: string) {
  const bar = html.indexOf('|')
  const viewed = bar < 0 ? html : html.slice(0, bar)
  log.server('html', html)
  log.server('current', viewed.replace(/,.*/s, ''))
  log.server('viewed', viewed)
  log.server('course', html.slice(bar + 1))
  if (done === 'true') log.server('done', 'done')
}
