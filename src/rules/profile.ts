import { isMine } from '@/coreservices/mine'
import { store } from '@/platform/store'
import type { Condition } from '@/records/learningServer/rule'
import { sql } from '@/records/sql'
import { InfoFieldData, TARVO_LocalUser } from '@/records/tables'

/** The learning server's names for the fields that every profile has. */
const STANDARD_FIELDS = new Map<string, keyof TARVO_LocalUser>([
  ['address', 'Addresss'],
  ['aim', 'AIM_ID'],
  ['city', 'CityTown'],
  ['country', 'Country'],
  ['department', 'Department'],
  ['email', 'Email'],
  ['firstname', 'Firstname'],
  ['icq', 'ICQ_number'],
  ['idnumber', 'ID_number'],
  ['lastname', 'Lastname'],
  ['phone1', 'Phone'],
  ['phone2', 'MobilePhone'],
  ['skype', 'Skype_ID'],
  ['url', 'WebPage'],
  ['yahoo', 'Yahoo_ID'],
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
  store.first(InfoFieldData, sql`where ${isMine('UserId')} and FieldName = ${name} order by Id`)?.Value ?? ''

function standardField(name: string): string {
  const column = STANDARD_FIELDS.get(name)
  const user = store.first(TARVO_LocalUser, sql`where ${isMine('UserId')}`)
  return user && column ? String(user[column]) : ''
}

function ValidateText(operation: string, field: string, value: string): boolean | undefined {
  // Start and end are those of any line, and a blank text stands at neither.
  const lines = `\n${field.replace(/\r\n?/g, '\n')}\n`
  switch (operation) {
    case 'contains':
      return field.includes(value)
    case 'doesnotcontain':
      return !field.includes(value)
    case 'startswith':
      return value.trim() !== '' && lines.includes(`\n${value}`)
    case 'endswith':
      return value.trim() !== '' && lines.includes(`${value}\n`)
    case 'isequalto':
      return field === value
    case 'isempty':
      return field === ''
    default:
      return undefined
  }
}
