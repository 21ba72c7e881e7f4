/** The learning server's words in its rules for who may open an activity, as it writes them. */

const named = <Word extends string>(...words: Word[]) =>
  Object.fromEntries(words.map((word) => [word, word])) as { readonly [Each in Word]: Each }

export const RestrictionType = named('completion', 'date', 'grade', 'profile')
export const NumberOperations = { lessThan: '<', greaterEqualTo: '>=' } as const
export const TextOperations = named('contains', 'doesnotcontain', 'startswith', 'endswith', 'isequalto', 'isempty')
export const SfFields = named(
  'address',
  'aim',
  'city',
  'country',
  'department',
  'email',
  'firstname',
  'icq',
  'idnumber',
  'lastname',
  'phone1',
  'phone2',
  'skype',
  'url',
  'yahoo',
)
export const LogicalOperations = { all: '&', any: '|', notAll: '!&', notAny: '!|' } as const
