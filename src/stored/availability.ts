import { store } from '@/platform/store'
import { type Sql, sql } from '@/records/sql'
import { ModuleAvailability } from '@/records/tables'

/** The condition of an activity's rule. Ids count per kind, so the kind must match; a rule without a kind is for any. */
export const isRuleOf = (courseId: number | Sql, kind: number, activityId: string | Sql) =>
  sql`IsActive and MoodleCourseId = ${courseId} and ChapterId = ${activityId}
      and (ActivityTypeId = ${kind} or ActivityTypeId is null)`

export const activeRule = (courseId: number, kind: number, activityId: string) =>
  store.first(ModuleAvailability, sql`where ${isRuleOf(courseId, kind, activityId)} order by ActivityTypeId desc`)

/** Whether an activity has a rule at all. What the rule says of the trainee is for `src/rules` to judge. */
export const hasRule = (courseId: number, kind: number, activityId: number) =>
  (activeRule(courseId, kind, String(activityId))?.Availability.length ?? 0) > 0
