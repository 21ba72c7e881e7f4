import { ChapterAvailability_createorUpdate_All } from '@/localdb/availability'
import { orLog } from '@/platform/log'
import { store } from '@/platform/store'
import { type Sql, sql } from '@/records/sql'
import { ModuleAvailability, TARVO_LocalUserCourse } from '@/records/tables'
import { now } from '@/records/time'
import { DoubtCourseLists } from './courseLists'
import { server } from './server'

/**
 * Brings a course's availability rules up to date. The first ones come as the server sends them; later ones take the
 * place of the rule of the same activity. Rules that the server no longer sends stay. A new one can name chapters or
 * quizzes of which the phone has not heard, so the lists are in doubt then. True when there is one.
 */
export async function Sync_Availability(MoodleCourseId: number) {
  const { ModuleAvailabilityList: rules } = await server.Sync_Availability({ MoodleCourseId })
  return store.atomically(() => {
    const stored = store.all(ModuleAvailability, sql`where IsActive and MoodleCourseId = ${MoodleCourseId}`)
    const news = stored.length ? rules.flatMap((rule) => newsFor(stored, rule)) : rules
    ChapterAvailability_createorUpdate_All(news)
    if (news.length) DoubtCourseLists(MoodleCourseId)
    return news.length > 0
  })
}

/** The rule in the place of the stored one, or nothing where that says the same. */
function newsFor(stored: ModuleAvailability[], rule: ModuleAvailability): ModuleAvailability[] {
  const ofKind = (kind: number) =>
    stored.find(({ ActivityTypeId, ChapterId }) => ActivityTypeId === kind && ChapterId === rule.ChapterId)
  const before = ofKind(rule.ActivityTypeId) ?? ofKind(0)
  const isKnown =
    before?.ActivityTypeId === rule.ActivityTypeId && String(before.Availability) === String(rule.Availability)
  return isKnown ? [] : [{ ...rule, Id: before?.Id ?? 0, IsActive: true, LastUpdatedOn: now() }]
}

/** The condition of an activity's rule. Ids count per kind, so the kind must match; a rule without a kind is for any. */
export const isRuleOf = (courseId: number | Sql, kind: number, activityId: string | Sql) =>
  sql`IsActive and MoodleCourseId = ${courseId} and ChapterId = ${activityId}
      and (ActivityTypeId = ${kind} or ActivityTypeId is null)`

export const activeRule = (courseId: number, kind: number, activityId: string) =>
  store.first(ModuleAvailability, sql`where ${isRuleOf(courseId, kind, activityId)} order by ActivityTypeId desc`)

/** Whether an activity has a rule at all. What the rule says of the trainee is for `src/rules` to judge. */
export const hasRule = (courseId: number, kind: number, activityId: number) =>
  (activeRule(courseId, kind, String(activityId))?.Availability.length ?? 0) > 0

/**
 * Of all courses on the phone, and of those of which it has a part. One that the server refuses does not hold up the others.
 * True when a rule has changed.
 */
export async function UpdateAvailability(partlyThere: readonly number[]) {
  const courses = store.numbers(sql`select Moodle_Course_Id from ${TARVO_LocalUserCourse} where IsDownloaded`)
  const asked = [...courses, ...partlyThere].map((id) => orLog('UpdateAvailability', Sync_Availability(id)))
  const areChanged = await Promise.all(asked)
  return areChanged.includes(true)
}
