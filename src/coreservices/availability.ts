import { ChapterAvailability_createorUpdate_All } from '@/localdb/availability'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { ModuleAvailability, TARVO_LocalUserCourse } from '@/records/tables'
import { now } from '@/records/time'
import { server } from './server'

/**
 * Brings a course's availability rules up to date. The first ones come as the server sends them; later ones take the
 * place of the rule of the same activity. Rules that the server no longer sends stay.
 */
export async function Sync_Availability(MoodleCourseId: number) {
  const { ModuleAvailabilityList: rules } = await server.Sync_Availability({ MoodleCourseId })
  store.atomically(() => {
    const isFirst = !store.exists(
      sql`select 1 from ${ModuleAvailability} where IsActive and MoodleCourseId = ${MoodleCourseId}`,
    )
    ChapterAvailability_createorUpdate_All(isFirst ? rules : rules.map(inPlaceOfStored))
  })
}

const inPlaceOfStored = (rule: ModuleAvailability): ModuleAvailability => ({
  ...rule,
  Id: activeRule(rule.MoodleCourseId, rule.ActivityTypeId, rule.ChapterId)?.Id ?? 0,
  IsActive: true,
  LastUpdatedOn: now(),
})

/** The rule of one activity. Ids count per kind, so the kind must match; a rule without a kind is for any. */
export const activeRule = (courseId: number, kind: number, activityId: string) =>
  store.first(
    ModuleAvailability,
    sql`where IsActive and MoodleCourseId = ${courseId} and ChapterId = ${activityId}
        and (ActivityTypeId = ${kind} or ActivityTypeId is null) order by ActivityTypeId desc`,
  )

/** Whether an activity has a rule at all. What the rule says of the trainee is for `src/rules` to judge. */
export const hasRule = (courseId: number, kind: number, activityId: number) =>
  (activeRule(courseId, kind, String(activityId))?.Availability.length ?? 0) > 0

export async function UpdateAvailability() {
  const courses = store.numbers(
    sql`select Moodle_Course_Id from ${TARVO_LocalUserCourse} where IsDownloaded order by CourseName`,
  )
  for (const id of courses) await Sync_Availability(id)
}
