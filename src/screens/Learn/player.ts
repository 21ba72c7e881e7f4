import { engine } from '@/engine'
import { addressPart } from '@/shell/navigation'
import type { LearnContext } from './context'

export interface PlayerContext extends LearnContext {
  /** The chapter's name in short. */
  ChNo: string
  FromOverView: boolean
  ISFromSingle: boolean
  Moodle_scormId: number
}

export const shortTitle = (name: string, length: number) => `${name.slice(0, length)}...`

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
