import { listOf, long, record, text, type ValueOf } from '../columns'
import { replies } from '../learningServer/replies'
import { named, withLists, wrappersOf } from './derive'
import { joins } from './joins'
import { structures } from './structures'
import { TARVO } from './TARVO'
import { TARVO_Course_CS } from './TARVO_Course_CS'
import { TARVO_CS } from './TARVO_CS'

/** Rows that hold nothing but the id of a table's row. */
const identifiers = named(
  [
    'Moodle_Answer_PracticeIdentifierRecord',
    'Moodle_Answer_TestIdentifierRecord',
    'Moodle_ChapterIdentifierRecord',
    'Moodle_FeedBack_AnswerIdentifierRecord',
    'Moodle_FeedBack_ChapterIdentifierRecord',
    'Moodle_FeedBack_QuestionIdentifierRecord',
    'Moodle_Question_PracticeIdentifierRecord',
    'Moodle_Question_TestIdentifierRecord',
    'Moodle_QuizChapter_PracticeIdentifierRecord',
    'Moodle_QuizChapter_TestIdentifierRecord',
    'TARVO_Local_FAQIdentifierRecord',
    'TARVO_LocalUserCourseIdentifierRecord',
    'TARVO_SystemInfoIdentifierRecord',
    'TARVO_TopScoresIdentifierRecord',
    'UserAnswerIdentifierRecord',
    'UserAttemptIdentifierRecord',
  ],
  record({ Id: long }),
)

const everywhere = {
  ...withLists({ ...structures, ...wrappersOf(structures), ...joins, ...identifiers }),
  /** `TextList` lists `Text` records, but in `TARVO_IS`. */
  PlainTextList: listOf(text()),
}

const error = { Error: replies.Error }

/**
 * Every record type that the system's modules name. A name means the same in all of them, unless the module has one of
 * its own. The client imports only the declarations behind them, so the names cost a phone nothing.
 */
export const records = {
  everywhere,
  TARVO: { ...everywhere, ...TARVO },
  TARVO_CS: { ...everywhere, ...TARVO_CS },
  TARVO_Course_CS: { ...everywhere, ...TARVO_Course_CS },
  TARVO_IS: {
    ...everywhere,
    ...withLists({ ...error, ...wrappersOf(error) }),
    TextList: everywhere.PlainTextList,
  },
}

type Records = typeof records

/** A record type by its name, in a module: `Named<'mdl_cohortRecordList'>`, `Named<'IntegerRecord', 'TARVO'>`. */
export type Named<Name extends keyof Records[Module], Module extends keyof Records = 'everywhere'> = ValueOf<
  Records[Module][Name]
>
