import { boolean, bytes, dateTime, enumeration, long, text, user } from '../columns'
import { type RowOf, table } from '../table'

export const TARVO_LocalUser = table('TARVO_LocalUser', {
  Firstname: text(),
  Lastname: text(),
  UserId: user,
  Auth: text(),
  Email: text(),
  Moodle_UserId: long,
  ProfilePicture: bytes,
  Country: text(),
  Addresss: text(),
  AIM_ID: text(),
  CityTown: text(),
  Department: text(),
  EmailAddress: text(),
  ICQ_number: text(),
  ID_number: text(),
  Institution: text(),
  MobilePhone: text(),
  MSN_ID: text(),
  Skype_ID: text(),
  WebPage: text(),
  Yahoo_ID: text(),
  Phone: text(),
})
export type TARVO_LocalUser = RowOf<typeof TARVO_LocalUser>

export const InfoFieldData = table('InfoFieldData', {
  FieldId: text(50),
  MoodleUserId: long,
  Value: text(800),
  FieldName: text(50),
  UserId: user,
})
export type InfoFieldData = RowOf<typeof InfoFieldData>

export const TARVO_SystemInfo = table('TARVO_SystemInfo', {
  DontWarnUponDownload: boolean,
  ServerPath: text(150),
  LastCourseSync: dateTime,
  UserId: user,
  Down_Moodle_Course: long,
  Down_Moodle_Activity: long,
  Down_Moodle_ActivityType: enumeration,
  ScormProgress: text(50),
})
export type TARVO_SystemInfo = RowOf<typeof TARVO_SystemInfo>
