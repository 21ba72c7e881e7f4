import { text } from '@/records/columns'
import { sql } from '@/records/sql'
import { table } from '@/records/table'
import { store } from './store'

/** What the platform itself remembers between starts, by name. */
export const Setting = table('PLATFORM_SETTING', { Name: text(50), Value: text(2000) })

const row = (name: string) => store.first(Setting, sql`where Name = ${name}`)

export const setting = {
  get: (name: string) => row(name)?.Value,
  set: (name: string, value: string) => store.put(Setting, { Id: row(name)?.Id, Name: name, Value: value }),
}
