import { boolean, type Columns, decimal, integer, long, record, text } from '../columns'

/** Tables of the learning server's database, under its own names. The phone stores none of them. */

/* @__NO_SIDE_EFFECTS__ */
const serverTable = <C extends Columns>(columns: C) => record({ id: long, ...columns })

export const mdl_user_info_field = serverTable({
  shortname: text(),
  name: text(),
  datatype: text(),
  description: text(),
  descriptionformat: integer,
  categoryid: long,
  sortorder: long,
  required: integer,
  locked: integer,
  visible: integer,
  forceunique: integer,
  signup: integer,
  defaultdata: text(),
  defaultdataformat: integer,
  param1: text(),
  param2: text(),
  param3: text(),
  param4: text(),
  param5: text(),
})
export const mdl_user_info_category = serverTable({ name: text(), sortorder: long })
export const mdl_user_preferences = serverTable({ userid: long, name: text(), value: text() })
export const mdl_my_pages = serverTable({ userid: long, name: text(), private: boolean, sortorder: integer })
export const mdl_role = serverTable({
  name: text(),
  shortname: text(),
  description: text(),
  sortorder: long,
  archetype: text(),
})
export const mdl_course_request = serverTable({
  fullname: text(),
  shortname: text(),
  summary: text(),
  summaryformat: integer,
  category: long,
  reason: text(),
  requester: long,
  password: text(),
})
export const mdl_course_modules = serverTable({ availability: text() })
export const mdl_context_temp = serverTable({ path: text(), depth: integer })
export const mdl_block = serverTable({ name: text(), cron: long, lastcron: long, visible: boolean })
export const mdl_grade_letters = serverTable({ contextid: long, lowerboundary: decimal, letter: text() })
export const mdl_grading_areas = serverTable({
  contextid: long,
  component: text(),
  areaname: text(),
  activemethod: text(),
})
export const mdl_question_multianswer = serverTable({ question: long, sequence: text() })
export const mdl_question_numerical = serverTable({ question: long, answer: long, tolerance: text() })
export const mdl_question_numerical_options = serverTable({
  question: long,
  showunits: integer,
  unitsleft: integer,
  unitgradingtype: integer,
  unitpenalty: decimal,
})
export const mdl_qtype_multichoice_options = serverTable({
  questionid: long,
  layout: integer,
  single: integer,
  shuffleanswers: integer,
  correctfeedback: text(),
  correctfeedbackformat: integer,
  partiallycorrectfeedback: text(),
  partiallycorrectfeedbackformat: integer,
  incorrectfeedback: text(),
  incorrectfeedbackformat: integer,
  answernumbering: text(),
  shownumcorrect: integer,
})
export const mdl_question_datasets = serverTable({ question: long, datasetdefinition: long })
export const mdl_question_dataset_items = serverTable({ definition: long, itemnumber: long, value: text() })
export const mdl_question_attempt_step_data = serverTable({ attemptstepid: long, name: text(), value: text() })
export const mdl_quiz_slot_tags = serverTable({ slotid: long, tagid: long, tagname: text() })
export const mdl_scorm_scoes = serverTable({
  scorm: long,
  manifest: text(),
  organization: text(),
  parent: text(),
  identifier: text(),
  launch: text(),
  scormtype: text(),
  title: text(),
  sortorder: long,
})
export const mdl_scorm_scoes_data = serverTable({ scoid: long, name: text(), value: text() })
export const mdl_scorm_seq_mapinfo = serverTable({
  scoid: long,
  objectiveid: long,
  targetobjectiveid: long,
  readsatisfiedstatus: boolean,
  readnormalizedmeasure: boolean,
  writesatisfiedstatus: boolean,
  writenormalizedmeasure: boolean,
})
export const mdl_feedback_template = serverTable({ course: long, ispublic: boolean, name: text() })
export const mdl_survey_analysis = serverTable({ survey: long, userid: long, notes: text() })
export const mdl_survey_questions = serverTable({
  text: text(),
  shorttext: text(),
  multi: text(),
  intro: text(),
  type: integer,
  options: text(),
})
export const mdl_choice = serverTable({
  course: long,
  name: text(),
  intro: text(),
  introformat: integer,
  publish: integer,
  showresults: integer,
  display: integer,
  allowupdate: integer,
  allowmultiple: integer,
  showunanswered: integer,
  includeinactive: integer,
  limitanswers: integer,
  timeopen: long,
  timeclose: long,
  showpreview: integer,
  timemodified: long,
  completionsubmit: boolean,
})
export const mdl_external_functions = serverTable({
  name: text(),
  classname: text(),
  methodname: text(),
  classpath: text(),
  component: text(),
  capabilities: text(),
  services: text(),
})
export const mdl_external_services_functions = serverTable({ externalserviceid: long, functionname: text() })
