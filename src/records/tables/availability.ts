import { boolean, bytes, dateTime, enumeration, indexed, long, text, user } from '../columns'
import { type RowOf, table } from '../table'

export const ModuleAvailability = table('ModuleAvailability', {
  ActivityTypeId: enumeration,
  MoodleCourseId: long,
  ChapterId: indexed(text(50)),
  Availability: bytes,
  IsActive: boolean,
  LastUpdatedOn: dateTime,
})
export type ModuleAvailability = RowOf<typeof ModuleAvailability>

export const ModuleCompletion = table('ModuleCompletion', {
  Userid: user,
  ActivityTypeId: enumeration,
  MoodleCourseId: long,
  ChapterId: text(50),
  IsAvailable: boolean,
  IsActive: boolean,
})
export type ModuleCompletion = RowOf<typeof ModuleCompletion>
