import { ChapterAvailability_createorUpdate_All } from '@/localdb/availability'
import { orLog } from '@/platform/log'
import { session } from '@/platform/session'
import { setting } from '@/platform/setting'
import { sharing } from '@/platform/sharing'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { ModuleAvailability, TARVO_LocalUserCourse } from '@/records/tables'
import { now } from '@/records/time'
import { DoubtCourseLists } from '@/stored/courseLists'
import { server } from './server'

/**
 * Brings a course's availability rules up to date. The first ones come as the server sends them; later ones take the
 * place of the rule of the same activity. Rules that the server no longer sends stay. A new one can name chapters or
 * quizzes of which the phone has not heard, so the lists are in doubt then. True when there is one.
 */
export async function Sync_Availability(MoodleCourseId: number) {
  const { ModuleAvailabilityList } = await server.Sync_Availability({ MoodleCourseId })
  const rules = lastOfEach(ModuleAvailabilityList)
  return store.atomically(() => {
    const stored = store.all(ModuleAvailability, sql`where MoodleCourseId = ${MoodleCourseId}`)
    const active = stored.filter(({ IsActive }) => IsActive)
    const news = active.length
      ? rules.flatMap((rule) => newsFor(active, rule))
      : rules.filter((rule) => rule.IsActive || !stored.some((other) => isSame(rule, other)))
    ChapterAvailability_createorUpdate_All(news)
    if (news.length) DoubtCourseLists(MoodleCourseId)
    return news.length > 0
  })
}

/**
 * Two rules for one activity would take each other's place every time, as if they were news. One that is not in force gives
 * way to one that is.
 */
const lastOfEach = (rules: ModuleAvailability[]) => {
  const activeLast = [...rules].sort((one, other) => Number(one.IsActive) - Number(other.IsActive))
  return [...new Map(activeLast.map((rule) => [`${rule.ActivityTypeId} ${rule.ChapterId}`, rule])).values()]
}

const isSame = (one: ModuleAvailability, other: ModuleAvailability) =>
  one.ActivityTypeId === other.ActivityTypeId &&
  one.ChapterId === other.ChapterId &&
  String(one.Availability) === String(other.Availability)

/** The rule in the place of the stored one, or nothing where that says the same. */
function newsFor(stored: ModuleAvailability[], rule: ModuleAvailability): ModuleAvailability[] {
  const ofKind = (kind: number) =>
    stored.find(({ ActivityTypeId, ChapterId }) => ActivityTypeId === kind && ChapterId === rule.ChapterId)
  const before = ofKind(rule.ActivityTypeId) ?? ofKind(0)
  return before && isSame(before, rule) ? [] : [{ ...rule, Id: before?.Id ?? 0, IsActive: true, LastUpdatedOn: now() }]
}

/** On a poor line, the rules of all courses at once would hold up what the trainee taps meanwhile. */
const AT_ONCE = 3
const SILENCE_MS = 60_000

/** The last course whose rules were asked for, in a round that may have been cut off there. */
const ASKED_UP_TO = 'rules asked up to'

const updating = sharing<boolean>()

/**
 * Of all courses on the phone, and of those of which it has a part. One that the server refuses does not hold up the others.
 * A round goes on where the last one ended. True when a rule has changed.
 */
export const UpdateAvailability = (partlyThere: readonly number[]) =>
  updating(session.generation(), async () => {
    const courses = store.numbers(sql`select Moodle_Course_Id from ${TARVO_LocalUserCourse} where IsDownloaded`)
    const last = Number(setting.get(ASKED_UP_TO) ?? 0)
    const isAsked = (id: number) => Number(id <= last)
    const waiting = [...courses, ...partlyThere].sort((one, other) => isAsked(one) - isAsked(other) || one - other)
    let isAnyChanged = false
    while (waiting.length) {
      const begun = performance.now()
      const ids = waiting.splice(0, AT_ONCE)
      const asked = ids.map((id) => orLog('UpdateAvailability', Sync_Availability(id)))
      if ((await Promise.all(asked)).includes(true)) isAnyChanged = true
      if (waiting.length) setting.set(ASKED_UP_TO, String(ids.at(-1)))
      // The line is silent: each of the others would take as long.
      if (performance.now() - begun > SILENCE_MS) break
    }
    return isAnyChanged
  })
