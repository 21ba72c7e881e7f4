import type { InputsOf, OutputsOf } from '@/records/serverAction'
import type { serverActions } from '@/records/serverActions'
import type { Visit } from '../visit'

type Actions = typeof serverActions

/** What answers each call that the client can make. */
export type Handlers = {
  [Name in keyof Actions]: (inputs: InputsOf<Actions[Name]>, visit: Visit) => OutputsOf<Actions[Name]>
}
