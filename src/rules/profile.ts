import { store } from '@/platform/store'
import type { Condition } from '@/records/learningServer/rule'
import { SfFields, TextOperations } from '@/records/ruleWords'
import { sql } from '@/records/sql'
import { InfoFieldData, TARVO_LocalUser } from '@/records/tables'
import { isMine } from '@/stored/mine'

/** Where the fields stand that every profile has. */
const STANDARD_FIELDS = new Map<string, keyof TARVO_LocalUser>([
  [SfFields.address, 'Addresss'],
  [SfFields.aim, 'AIM_ID'],
  [SfFields.city, 'CityTown'],
  [SfFields.country, 'Country'],
  [SfFields.department, 'Department'],
  [SfFields.email, 'Email'],
  [SfFields.firstname, 'Firstname'],
  [SfFields.icq, 'ICQ_number'],
  [SfFields.idnumber, 'ID_number'],
  [SfFields.lastname, 'Lastname'],
  [SfFields.phone1, 'Phone'],
  [SfFields.phone2, 'MobilePhone'],
  [SfFields.skype, 'Skype_ID'],
  [SfFields.url, 'WebPage'],
  [SfFields.yahoo, 'Yahoo_ID'],
])

/**
 * Whether a field of the trainee's profile passes the test; one that the trainee does not have is empty. Of an unknown
 * test nobody can say.
 */
export function Profile({ Cf, Sf, Op, V }: Condition): boolean | undefined {
  if (!Cf && !Sf) return true
  return ValidateText(Op, Cf ? customField(Cf) : standardField(Sf), V)
}

const customField = (name: string) =>
  store.first(InfoFieldData, sql`where ${isMine()} and FieldName = ${name} order by Id`)?.Value ?? ''

function standardField(name: string): string {
  const column = STANDARD_FIELDS.get(name)
  const user = store.first(TARVO_LocalUser, sql`where ${isMine()}`)
  return user && column ? String(user[column]) : ''
}

function ValidateText(operation: string, field: string, value: string): boolean | undefined {
  // Start and end are those of any line, and a blank text stands at neither.
  const lines = `\n${field.replace(/\r\n?/g, '\n')}\n`
  switch (operation) {
    case TextOperations.contains:
      return field.includes(value)
    case TextOperations.doesnotcontain:
      return !field.includes(value)
    case TextOperations.startswith:
      return value.trim() !== '' && lines.includes(`\n${value}`)
    case TextOperations.endswith:
      return value.trim() !== '' && lines.includes(`${value}\n`)
    case TextOperations.isequalto:
      return field === value
    case TextOperations.isempty:
      return field === ''
    default:
      return undefined
  }
}
