import { listOf, record, text } from '@/records/columns'
import { decode } from './http'

/** What a phone writes to the server's log. */
const LogLines = record({ lines: listOf(record({ module: text(), text: text() })) })

export interface LogLine {
  /** 0 is nobody. */
  user: number
  module: string
  text: string
}

export const readLines = (body: unknown, user: number): LogLine[] =>
  decode(LogLines, body).lines.map((line) => ({ user, ...line }))
