import { type Columns, record } from '../columns'

const startsSmall = (name: string) => name.charAt(0).toLowerCase() + name.slice(1)

/** What the learning server writes as JSON: its keys begin with a small letter. */
export const structure = <C extends Columns>(columns: C) => record(columns, startsSmall)
