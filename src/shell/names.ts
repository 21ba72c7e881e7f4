import { engine } from '@/engine'
import { shortTitle } from './shortTitle'

/** An address can call a course, a chapter or a quiz anything. What is on the phone keeps its own name. */
export async function withOwnNames(parameters: Record<string, unknown>) {
  if (!('Moodle_CourseId' in parameters)) return parameters
  const { Moodle_CourseId = 0, Moodle_scormId = 0, MoodleQuizId = 0 } = parameters as Record<string, number>
  const { Course, Activity } = await engine.ReadNames(Moodle_CourseId, Moodle_scormId, MoodleQuizId)
  const given = String(parameters.ChNo ?? parameters.Chno)
  // Short names are not all of one length.
  const isOwn = given.endsWith('...') && Activity.startsWith(given.slice(0, -3))
  const short = isOwn ? given : shortTitle(Activity)
  const hasActivity = 'Moodle_scormId' in parameters || 'MoodleQuizId' in parameters
  const own: Record<string, unknown> = {
    CourseTitle: Course || parameters.CourseTitle,
    ...(hasActivity && { ChNo: short, Chno: short }),
  }
  return Object.fromEntries(Object.entries(parameters).map(([name, value]) => [name, own[name] ?? value]))
}
