import { boolean, bytes, dateTime, entity, integer, long, record, text, user } from '../columns'
import { replies } from '../learningServer/replies'
import { Condition, Restriction, RulePart } from '../learningServer/rule'
import * as serverTables from '../learningServer/tables'
import { Feedbacklist, LearnSuccessfullist, LocalAnswer, LocalFeedback, QuizList } from '../progress'
import { SyncUnitStruc } from '../syncUnit'
import * as tables from '../tables'
import { named } from './derive'

const change = { CreatedBy: user, CreatedOn: dateTime, LastUpdatedBy: user, LastUpdatedOn: dateTime }

/** Tables of the service's database. Their rows reach the phone in the shape of its own tables. */
const entities = {
  TARVO_FAQ: record({
    Id: long,
    Question: text(),
    Answer: text(),
    IsActive: boolean,
    ...change,
    TARVO_Course_ImageId: entity,
  }),
  TAVR_User_Course: record({ Id: long, UserId: user, TARVO_Course_Id: entity, IsActive: boolean, ...change }),
  TARVO_Scorm_Content: record({ Id: long, Content: bytes }),
}

const kind = record({ Id: integer, Label: text(), Order: integer, Is_Active: boolean })

/** The records behind the ids of `enumerations.ts`, and those that only the service uses. */
const enumerations = {
  ...named(['ActivityType', 'SyncUnit', 'ValidityRange', 'StorageType'], kind),
  feedbackType: record({ Id: integer, Label: text() }),
  DownloadSpeed: record({ Id: integer, Label: text(), Order: integer, Vaue: integer }),
  FileSize: record({ Id: integer, Label: text(), Order: integer, Value: integer }),
  launch: record({ MoodleLaunch: text(), TarvoLaunch: text() }),
}

const others = {
  MoodleFeedbackStructure: record({ Moodle_FeedbackitemId: long, Moodle_CourseId: long, Value: text() }),
  SendQuestionData: record({ Name: text(), Value: text(), Order: integer }),
  Boolean: record({ Value: boolean }),
  Text: record({ Value: text() }),
  Error: record({ ErrorCode: text(), ErrorMessage: text() }),
  User_Role: record({ Tenant_Id: integer, Id: integer, User_Id: integer, Role_Id: integer }),
}

/** The service's own tables, of which the phone knows no more than the id. */
const ofTheService = named(
  // biome-ignore format: a list of names
  [
    'TARVO_Course', 'TARVO_Course_Image', 'TARVO_PracticeTestAttempt', 'TARVO_PracticeTestAttemptData',
    'TARVO_Scorm', 'TARVO_UserExtension', 'DownloadPerSpeed', 'User', 'Role',
  ],
  record({ Id: long }),
)

/** Kinds that are told by a text. */
const withTextId = named(
  // biome-ignore format: a list of names
  [
    'TextOperations', 'NumberOperations', 'LogicalOperations', 'RestrictionType', 'SfFields', 'MessageType',
    'MessageStatus', 'MasterDetailItem', 'Alert', 'AnimationType', 'Autoplay', 'Color', 'ColumnBreak', 'MenuAction',
    'Position', 'Speed', 'Steps', 'LoaderType', 'Mobile_OperatingSystem', 'Options', 'AndroidOptions', 'IOSOptions',
    'Target',
  ],
  record({ Id: text() }),
)

/** Whatever is passed around as a whole. */
export const structures = {
  ...tables,
  ...serverTables,
  ...entities,
  ...ofTheService,
  ...enumerations,
  ...withTextId,
  ...replies,
  ...others,
  QuizList,
  LocalAnswer,
  Feedbacklist,
  LocalFeedback,
  LearnSuccessfullist,
  SyncUnitStruc,
  Restriction,
  Profile: RulePart,
  Profile2: Condition,
  Profile3: Condition,
  Profile4: Condition,
  Profile5: Condition,
}
