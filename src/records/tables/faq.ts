import { bytes, text } from '../columns'
import { type RowOf, table } from '../table'

export const TARVO_Local_FAQ = table('TARVO_Local_FAQ', {
  Question: text(2000),
  Answer: text(2000),
  Image: bytes,
})
export type TARVO_Local_FAQ = RowOf<typeof TARVO_Local_FAQ>
