import { integer, long, record, text } from '../columns'
import { withLists } from './derive'

/** What the queries behind the learning server's rules give. */
export const TARVO_Course_CS = withLists(
  {
    Integer1Record: record({ PassingScore: integer }),
    IntegerRecord: record({ Score: integer }),
    LongIntegerRecord: record({ Moddle_UserId: long }),
    TextRecord: record({ Value: text() }),
  },
  {
    Integer1RecordList: 'IntegerRecord',
    IntegerRecordList: 'Integer1Record',
  },
)
