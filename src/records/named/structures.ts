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

/** Tables of the learning server of which only the id is known. */
const ofTheLearningServer = named(
  // biome-ignore format: a list of names
  [
    'mdl_user', 'mdl_user_info_data', 'mdl_sessions', 'mdl_cohort', 'mdl_cohort_members', 'mdl_user_enrolments',
    'mdl_enrol', 'mdl_course', 'mdl_course_categories', 'mdl_course_sections', 'mdl_course_modules_completion',
    'mdl_course_format_options', 'mdl_context', 'mdl_block_instances', 'mdl_tag', 'mdl_course_completions',
    'mdl_course_completion_defaults', 'mdl_course_completion_aggr_methd', 'mdl_course_completion_criteria',
    'mdl_course_completion_crit_compl', 'mdl_competency', 'mdl_competency_modulecomp', 'mdl_rating',
    'mdl_grade_items', 'mdl_grade_grades', 'mdl_grade_categories', 'mdl_grade_settings', 'mdl_grading_definitions',
    'mdl_question', 'mdl_question_answers', 'mdl_question_categories', 'mdl_question_hints',
    'mdl_question_numerical_units', 'mdl_question_truefalse', 'mdl_question_gapselect', 'mdl_question_ddwtos',
    'mdl_question_calculated', 'mdl_question_calculated_options', 'mdl_question_dataset_definitions',
    'mdl_question_usages', 'mdl_question_attempts', 'mdl_question_attempt_steps', 'mdl_question_statistics',
    'mdl_question_response_analysis', 'mdl_question_response_count', 'mdl_quiz', 'mdl_quiz_attempts',
    'mdl_quiz_grades', 'mdl_quiz_slots', 'mdl_quiz_sections', 'mdl_quiz_feedback', 'mdl_scorm',
    'mdl_scorm_scoes_track', 'mdl_feedback', 'mdl_feedback_item', 'mdl_feedback_value', 'mdl_feedback_valuetmp',
    'mdl_feedback_completed', 'mdl_feedback_completedtmp', 'mdl_feedback_sitecourse_map', 'mdl_survey',
    'mdl_survey_answers', 'mdl_choice_options', 'mdl_choice_answers', 'mdl_external_services',
    'mdl_external_services_users', 'mdl_external_tokens', 'mdl_oauth2_endpoint', 'mdl_oauth2_issuer',
    'mdl_oauth2_system_account', 'mdl_oauth2_user_field_mapping', 'mdl_auth_oauth2_linked_login', 'mdl_lesson',
    'mdl_lesson_pages', 'mdl_lesson_grades', 'mdl_page', 'mdl_imscp',
  ],
  record({ id: long }),
)

/** The service's own tables, of which the phone knows no more than the id either. */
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
  ...ofTheLearningServer,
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
