/*
 * Sample accounts for the server, as plain data: how each person logs in, which roles they have
 * and which courses they start with. Courses are named by their ids from the course list, so an id
 * here has to exist there.
 */
import type { TARVO_LocalUser } from '@/records/tables'

export interface Person {
  /**
   * Starts above 0, because the log and the recorded calls use 0 for nobody.
   */
  id: number
  userName: string
  password: string
  /** Six digits. Clients send it as a number, without its leading zeros. */
  code: string
  roles: string[]
  courses: number[]
  /**
   * Only the columns that matter for this person; the third one has no address and no phone
   * numbers.
   */
  profile: Partial<TARVO_LocalUser>
  /** Custom profile fields. Their order gives the ids that phones keep: new ones go to the end. */
  fields: Record<string, string>
}

/**
 * The entries cover different cases: two people with a role, courses and custom fields, and one
 * whose roles, courses and fields are all empty.
 */
export const people: Person[] = [
  {
    id: 7,
    userName: 'elena.vidal',
    password: 'Runway-27L',
    code: '012345',
    roles: ['TARVO_User'],
    courses: [501, 503, 135, 502, 504, 505, 507, 508],
    profile: {
      Firstname: 'Elena',
      Lastname: 'Vidal Ortega',
      Email: 'elena.vidal@tarvo.example',
      Country: 'Spain',
      CityTown: 'Palma',
      Addresss: 'Carrer de la Llotja 14, 07012 Palma',
      Department: 'Cabin Crew',
      Institution: 'TARVO Airport Services',
      ID_number: 'PMI-2207',
      Phone: '+34 971 555 014',
      MobilePhone: '+34 600 555 014',
    },
    fields: { station: 'PMI', shift: 'early', licence: 'C1' },
  },
  {
    id: 8,
    userName: 'jomar.reyes',
    password: 'Taxiway-Bravo',
    code: '680024',
    roles: ['TARVO_User'],
    courses: [503, 501, 505, 506],
    profile: {
      Firstname: 'Jomar',
      Lastname: 'Reyes',
      Email: 'jomar.reyes@tarvo.example',
      Country: 'Philippines',
      CityTown: 'Cebu City',
      Addresss: '27 Salinas Drive, Lahug, 6000 Cebu City',
      Department: 'Ramp Services',
      Institution: 'TARVO Airport Services',
      ID_number: 'CEB-1183',
      Phone: '+63 32 555 0183',
      MobilePhone: '+63 917 555 0183',
    },
    fields: { station: 'CEB', shift: 'night', licence: 'B' },
  },
  {
    id: 9,
    userName: 'ingrid.solberg',
    password: 'Visitor-Pass',
    code: '555012',
    roles: [],
    courses: [],
    profile: {
      Firstname: 'Ingrid',
      Lastname: 'Solberg',
      Email: 'ingrid.solberg@tarvo.example',
      Country: 'Norway',
      CityTown: 'Bergen',
      Department: 'Accounting',
      Institution: 'TARVO Airport Services',
      ID_number: 'BGO-0412',
    },
    fields: {},
  },
]
