// biome-ignore-all format: columns side by side keep a hundred tables readable

import { boolean, type Columns, decimal, integer, long, record, text } from '../columns'

/**
 * Tables of the learning server's database, under its own names. The phone stores none of them.
 * Of the numbers there, those of ten digits are `long`, and shorter ones `integer`; a flag of one digit is `boolean`.
 */

/* @__NO_SIDE_EFFECTS__ */
const serverTable = <C extends Columns>(columns: C) => record({ id: long, ...columns })

// Users, profiles and enrolments

export const mdl_user = serverTable({
  auth: text(), confirmed: boolean, policyagreed: boolean, deleted: boolean, suspended: boolean, mnethostid: long,
  username: text(), password: text(), idnumber: text(), firstname: text(), lastname: text(), email: text(),
  emailstop: boolean, icq: text(), skype: text(), yahoo: text(), aim: text(), msn: text(), phone1: text(),
  phone2: text(), institution: text(), department: text(), address: text(), city: text(), country: text(), lang: text(),
  calendartype: text(), theme: text(), timezone: text(), firstaccess: long, lastaccess: long, lastlogin: long,
  currentlogin: long, lastip: text(), secret: text(), picture: long, url: text(), description: text(),
  descriptionformat: integer, mailformat: integer, maildigest: integer, maildisplay: integer, autosubscribe: boolean,
  trackforums: boolean, timecreated: long, timemodified: long, trustbitmask: long, imagealt: text(),
  lastnamephonetic: text(), firstnamephonetic: text(), middlename: text(), alternatename: text(),
})
/**
 * These flags are `integer`, unlike `visible` in `mdl_course`, so a 2 passes here. `boolean` takes
 * nothing but true, false, 1 and 0, and throws on the rest.
 */
export const mdl_user_info_field = serverTable({
  shortname: text(), name: text(), datatype: text(), description: text(), descriptionformat: integer, categoryid: long,
  sortorder: long, required: integer, locked: integer, visible: integer, forceunique: integer, signup: integer,
  defaultdata: text(), defaultdataformat: integer, param1: text(), param2: text(), param3: text(), param4: text(),
  param5: text(),
})
/**
 * `fieldid` is the id of a row in `mdl_user_info_field`. `data` is a text whatever that field's
 * `datatype` says, so a bare number in the JSON is refused.
 */
export const mdl_user_info_data = serverTable({ userid: long, fieldid: long, data: text(), dataformat: integer })
export const mdl_user_info_category = serverTable({ name: text(), sortorder: long })
/**
 * `serverTable` puts `id` in front, so a row takes four cells: read from cell 0, `id` is cell 0,
 * `userid` 1, `name` 2 and `value` 3.
 */
export const mdl_user_preferences = serverTable({ userid: long, name: text(), value: text() })
/**
 * `private` is reserved in strict code, but allowed as a key. It has to stay as it is, because the
 * name is also the key on the line.
 */
export const mdl_my_pages = serverTable({ userid: long, name: text(), private: boolean, sortorder: integer })
/**
 * `sessdata` is taken at full length: the 250 of `text()` goes into the SQL type, and `fromWire`
 * does not check it.
 */
export const mdl_sessions = serverTable({
  state: long, sid: text(), userid: long, sessdata: text(), timecreated: long, timemodified: long, firstip: text(),
  lastip: text(),
})
export const mdl_role = serverTable({
  name: text(), shortname: text(), description: text(), sortorder: long, archetype: text(),
})
/**
 * A cohort belongs to a context, by `contextid`, and not directly to a course.
 */
export const mdl_cohort = serverTable({
  contextid: long, name: text(), idnumber: text(), description: text(), descriptionformat: integer, visible: boolean,
  component: text(), timecreated: long, timemodified: long, theme: text(),
})
export const mdl_cohort_members = serverTable({ cohortid: long, userid: long, timeadded: long })
/**
 * `enrolid` names a row of `mdl_enrol`, and the course is found there as `courseid`. The times are
 * seconds since 1970, so they need a factor of 1000 before they go into a `Date`.
 */
export const mdl_user_enrolments = serverTable({
  status: long, enrolid: long, userid: long, timestart: long, timeend: long, modifierid: long, timecreated: long,
  timemodified: long,
})
/**
 * What the `custom` columns mean depends on the method in `enrol`. `cost` is a text, not a
 * `decimal`: '12.50' keeps its last zero, and a bare 12.5 is refused.
 */
export const mdl_enrol = serverTable({
  enrol: text(), status: long, courseid: long, sortorder: long, name: text(), enrolperiod: long, enrolstartdate: long,
  enrolenddate: long, expirynotify: boolean, expirythreshold: long, notifyall: boolean, password: text(), cost: text(),
  currency: text(), roleid: long, customint1: long, customint2: long, customint3: long, customint4: long,
  customint5: long, customint6: long, customint7: long, customint8: long, customchar1: text(), customchar2: text(),
  customchar3: text(), customdec1: decimal, customdec2: decimal, customtext1: text(), customtext2: text(),
  customtext3: text(), customtext4: text(), timecreated: long, timemodified: long,
})

// Courses and what they consist of

export const mdl_course = serverTable({
  category: long, sortorder: long, fullname: text(), shortname: text(), idnumber: text(), summary: text(),
  summaryformat: integer, format: text(), showgrades: integer, newsitems: integer, startdate: long, enddate: long,
  marker: long, maxbytes: long, legacyfiles: integer, showreports: integer, visible: boolean, visibleold: boolean,
  groupmode: integer, groupmodeforce: integer, defaultgroupingid: long, lang: text(), calendartype: text(),
  theme: text(), timecreated: long, timemodified: long, requested: boolean, enablecompletion: boolean,
  completionnotify: boolean, cacherev: long,
})
/**
 * `path` lists the ids from the top down to the row's own: '/2/5' has a `depth` of 2 and belongs
 * to category 5, whose `parent` is 2. At the top, `parent` is 0.
 */
export const mdl_course_categories = serverTable({
  name: text(), idnumber: text(), description: text(), descriptionformat: integer, parent: long, sortorder: long,
  coursecount: long, visible: boolean, visibleold: boolean, timemodified: long, depth: long, path: text(),
  theme: text(),
})
/**
 * `section` is the place within the course, not an id. `sequence` holds the ids of the activities
 * in their order, joined by commas, hence a text: `long` would refuse '14,9,21'.
 */
export const mdl_course_sections = serverTable({
  course: long, section: long, name: text(), summary: text(), summaryformat: integer, sequence: text(),
  visible: boolean, availability: text(),
})
/**
 * `module` tells the kind of activity and `instance` the row in that kind's own table, so
 * `instance` alone is not unique. `section` is the id of a row in `mdl_course_sections`, not the
 * `section` of that row. `availability` is JSON within a text, and has to be parsed before
 * `Restriction.fromWire` in `rule.ts`, which refuses a text.
 */
export const mdl_course_modules = serverTable({
  course: long, module: long, instance: long, section: long, idnumber: text(), added: long, score: integer,
  indent: integer, visible: boolean, visibleoncoursepage: boolean, visibleold: boolean, groupmode: integer,
  groupingid: long, completion: integer, completiongradeitemnumber: long, completionview: boolean,
  completionexpected: long, showdescription: boolean, availability: text(), deletioninprogress: boolean,
})
/**
 * `completionstate` knows more than two states, so it is an `integer`: `boolean` would throw on a
 * 2. A null state comes out as 0.
 */
export const mdl_course_modules_completion = serverTable({
  coursemoduleid: long, userid: long, completionstate: integer, viewed: boolean, overrideby: long, timemodified: long,
})
/**
 * A row holds one option, whatever its type, so `value` is a text. An option of the whole course
 * has a `sectionid` of 0.
 */
export const mdl_course_format_options = serverTable({
  courseid: long, format: text(), sectionid: long, name: text(), value: text(),
})
export const mdl_course_request = serverTable({
  fullname: text(), shortname: text(), summary: text(), summaryformat: integer, category: long, reason: text(),
  requester: long, password: text(),
})
/**
 * `contextlevel` says what kind of thing `instanceid` is the id of, so the two identify a context
 * only together. A `path` of '/1/3/25' has a `depth` of 3 and ends in the row's own id.
 */
export const mdl_context = serverTable({ contextlevel: long, instanceid: long, path: text(), depth: integer })
export const mdl_context_temp = serverTable({ path: text(), depth: integer })
export const mdl_block = serverTable({ name: text(), cron: long, lastcron: long, visible: boolean })
/**
 * `blockname` matches the `name` in `mdl_block`, not its `id`. `configdata` is passed on as the
 * text that arrives, and nothing here decodes it.
 */
export const mdl_block_instances = serverTable({
  blockname: text(), parentcontextid: long, showinsubcontexts: integer, requiredbytheme: integer,
  pagetypepattern: text(), subpagepattern: text(), defaultregion: text(), defaultweight: long, configdata: text(),
  timecreated: long, timemodified: long,
})
/**
 * `rawname` keeps the tag as it was typed. `name` is its normalised form, the one to compare by.
 */
export const mdl_tag = serverTable({
  userid: long, tagcollid: long, name: text(), rawname: text(), isstandard: boolean, description: text(),
  descriptionformat: integer, flag: integer, timemodified: long,
})

// Completion, competencies, ratings and grades

export const mdl_course_completions = serverTable({
  userid: long, course: long, timeenrolled: long, timestarted: long, timecompleted: long, reaggregate: long,
})
/**
 * `module` is an id here, but a text in `mdl_course_completion_criteria`. The two cannot be
 * compared directly, and a name in this one throws.
 */
export const mdl_course_completion_defaults = serverTable({
  course: long, module: long, completion: integer, completionview: boolean, completionusegrade: boolean,
  completionexpected: long, customrules: text(),
})
export const mdl_course_completion_aggr_methd = serverTable({
  course: long, criteriatype: long, method: integer, value: decimal,
})
/**
 * One table serves the different kinds of criteria, and `criteriatype` decides which of the other
 * columns count. Those left null on the server come out as 0 or ''.
 */
export const mdl_course_completion_criteria = serverTable({
  course: long, criteriatype: long, module: text(), moduleinstance: long, courseinstance: long, enrolperiod: long,
  timeend: long, gradepass: decimal, role: long,
})
/**
 * `criteriaid` is the id of a row in `mdl_course_completion_criteria`. A `gradefinal` of 0 can be
 * a real 0 or a null.
 */
export const mdl_course_completion_crit_compl = serverTable({
  userid: long, course: long, criteriaid: long, gradefinal: decimal, unenroled: long, timecompleted: long,
})
/**
 * `ruleconfig` and `scaleconfiguration` hold JSON within a text. It is not parsed here, and an
 * object in place of the text is refused.
 */
export const mdl_competency = serverTable({
  shortname: text(), description: text(), descriptionformat: integer, idnumber: text(), competencyframeworkid: long,
  parentid: long, path: text(), sortorder: long, ruletype: text(), ruleoutcome: integer, ruleconfig: text(),
  scaleid: long, scaleconfiguration: text(), timecreated: long, timemodified: long, usermodified: long,
})
/**
 * Links an activity to a competency: `cmid` is the id in `mdl_course_modules`, and `competencyid`
 * the one in `mdl_competency`.
 */
export const mdl_competency_modulecomp = serverTable({
  cmid: long, timecreated: long, timemodified: long, usermodified: long, sortorder: long, competencyid: long,
  ruleoutcome: integer,
})
/**
 * `itemid` belongs to whatever `component` and `ratingarea` point to, so it identifies nothing by
 * itself.
 */
export const mdl_rating = serverTable({
  contextid: long, component: text(), ratingarea: text(), itemid: long, scaleid: long, rating: long, userid: long,
  timecreated: long, timemodified: long,
})
/**
 * `hidden` and `locked` are `long` and not flags, because they can hold a time of ten digits. For
 * the grade of an activity, `itemmodule` names the kind and `iteminstance` the row, so a search
 * needs both.
 */
export const mdl_grade_items = serverTable({
  courseid: long, categoryid: long, itemname: text(), itemtype: text(), itemmodule: text(), iteminstance: long,
  itemnumber: long, iteminfo: text(), idnumber: text(), calculation: text(), gradetype: integer, grademax: decimal,
  grademin: decimal, scaleid: long, outcomeid: long, gradepass: decimal, multfactor: decimal, plusfactor: decimal,
  aggregationcoef: decimal, aggregationcoef2: decimal, sortorder: long, display: long, decimals: integer, hidden: long,
  locked: long, locktime: long, needsupdate: long, weightoverride: boolean, timecreated: long, timemodified: long,
})
/**
 * A null `finalgrade` comes out as 0, just like a real grade of 0. `decimal` takes numbers alone:
 * 7.5 passes and '7.50000' throws, whereas `long` also reads digits in a text, so '42' gives 42.
 */
export const mdl_grade_grades = serverTable({
  itemid: long, userid: long, rawgrade: decimal, rawgrademax: decimal, rawgrademin: decimal, rawscaleid: long,
  usermodified: long, finalgrade: decimal, hidden: long, locked: long, locktime: long, exported: long, overridden: long,
  excluded: long, feedback: text(), feedbackformat: long, information: text(), informationformat: long,
  timecreated: long, timemodified: long, aggregationstatus: text(), aggregationweight: decimal,
})
/**
 * `hidden` is a `boolean` here but a `long` in `mdl_grade_items`: a time, which passes there,
 * would throw here.
 */
export const mdl_grade_categories = serverTable({
  courseid: long, parent: long, depth: long, path: text(), fullname: text(), aggregation: long, keephigh: long,
  droplow: long, aggregateonlygraded: boolean, aggregateoutcomes: boolean, timecreated: long, timemodified: long,
  hidden: boolean,
})
/**
 * A letter holds from its `lowerboundary` up to the next higher one: with B at 80 and A at 90, a
 * grade of 85 is a B.
 */
export const mdl_grade_letters = serverTable({ contextid: long, lowerboundary: decimal, letter: text() })
export const mdl_grade_settings = serverTable({ courseid: long, name: text(), value: text() })
/**
 * `activemethod` picks one of the definitions whose `areaid` is this row's id, by their `method`.
 */
export const mdl_grading_areas = serverTable({
  contextid: long, component: text(), areaname: text(), activemethod: text(),
})
/**
 * An area can have definitions for several methods, so `areaid` finds a single one only together
 * with `method`.
 */
export const mdl_grading_definitions = serverTable({
  areaid: long, method: text(), name: text(), description: text(), descriptionformat: integer, status: long,
  copiedfromid: long, timecreated: long, usercreated: long, timemodified: long, usermodified: long, timecopied: long,
  options: text(),
})

// The question bank

export const mdl_question = serverTable({
  category: long, parent: long, name: text(), questiontext: text(), questiontextformat: integer,
  generalfeedback: text(), generalfeedbackformat: integer, defaultmark: decimal, penalty: decimal, qtype: text(),
  length: long, stamp: text(), version: text(), hidden: boolean, timecreated: long, timemodified: long, createdby: long,
  modifiedby: long,
})
/**
 * `fraction` is a share of the question's mark and may be negative, which `decimal` lets through.
 * On a question of 2 marks, 0.5 gives one mark and -0.5 takes one away.
 */
export const mdl_question_answers = serverTable({
  question: long, answer: text(), answerformat: integer, fraction: decimal, feedback: text(), feedbackformat: integer,
})
/**
 * Categories form a tree by `parent`, and `contextid` says where the tree belongs.
 */
export const mdl_question_categories = serverTable({
  name: text(), contextid: long, info: text(), infoformat: integer, stamp: text(), parent: long, sortorder: long,
})
/**
 * `shownumcorrect` is a `boolean` here and an `integer` in `mdl_question_gapselect`, so it reads
 * as true in one and as 1 in the other. A test with `===` does not fit both.
 */
export const mdl_question_hints = serverTable({
  questionid: long, hint: text(), hintformat: integer, shownumcorrect: boolean, clearwrong: boolean, options: text(),
})
/**
 * `sequence` lists the ids of the part questions, joined by commas. Those questions name this one
 * as their `parent` in `mdl_question`.
 */
export const mdl_question_multianswer = serverTable({ question: long, sequence: text() })
/**
 * `answer` is the id of a row in `mdl_question_answers`, where the number itself stands as a text.
 * `tolerance` is a text too, so 0.01 has to arrive as '0.01'.
 */
export const mdl_question_numerical = serverTable({ question: long, answer: long, tolerance: text() })
export const mdl_question_numerical_options = serverTable({
  question: long, showunits: integer, unitsleft: integer, unitgradingtype: integer, unitpenalty: decimal,
})
export const mdl_question_numerical_units = serverTable({ question: long, multiplier: decimal, unit: text() })
/**
 * Both answers are ids in `mdl_question_answers`, not truth values. Which of them is right shows
 * in the `fraction` there.
 */
export const mdl_question_truefalse = serverTable({ question: long, trueanswer: long, falseanswer: long })
export const mdl_question_gapselect = serverTable({
  questionid: long, shuffleanswers: integer, correctfeedback: text(), correctfeedbackformat: integer,
  partiallycorrectfeedback: text(), partiallycorrectfeedbackformat: integer, incorrectfeedback: text(),
  incorrectfeedbackformat: integer, shownumcorrect: integer,
})
/**
 * The very same object, not a copy: a column added to `mdl_question_gapselect` appears here as
 * well. Should the two tables ever differ, this one needs its own `serverTable`.
 */
export const mdl_question_ddwtos = mdl_question_gapselect
/**
 * Not shared with `mdl_question_calculated_options`, although the columns from `single` on are the
 * same: that table says `question` for `questionid`, and has `synchronize` in the place of
 * `layout`.
 */
export const mdl_qtype_multichoice_options = serverTable({
  questionid: long, layout: integer, single: integer, shuffleanswers: integer, correctfeedback: text(),
  correctfeedbackformat: integer, partiallycorrectfeedback: text(), partiallycorrectfeedbackformat: integer,
  incorrectfeedback: text(), incorrectfeedbackformat: integer, answernumbering: text(), shownumcorrect: integer,
})

// Calculated questions, and the use of questions

export const mdl_question_calculated = serverTable({
  question: long, answer: long, tolerance: text(), tolerancetype: long, correctanswerlength: long,
  correctanswerformat: long,
})
export const mdl_question_calculated_options = serverTable({
  question: long, synchronize: integer, single: integer, shuffleanswers: integer, correctfeedback: text(),
  correctfeedbackformat: integer, partiallycorrectfeedback: text(), partiallycorrectfeedbackformat: integer,
  incorrectfeedback: text(), incorrectfeedbackformat: integer, answernumbering: text(), shownumcorrect: integer,
})
/**
 * A link between questions and datasets, so that several questions can draw on one dataset.
 * `datasetdefinition` is an id in `mdl_question_dataset_definitions`.
 */
export const mdl_question_datasets = serverTable({ question: long, datasetdefinition: long })
export const mdl_question_dataset_definitions = serverTable({
  category: long, name: text(), type: long, options: text(), itemcount: long,
})
/**
 * `itemnumber` ties the values of different datasets together: a variant of a question that takes
 * number 3 from one dataset takes number 3 from the others too. `definition` is the id of the
 * dataset.
 */
export const mdl_question_dataset_items = serverTable({ definition: long, itemnumber: long, value: text() })
/**
 * The start of a chain of ids: from here to `mdl_question_attempts` by `questionusageid`, on to
 * the steps by `questionattemptid`, and to their data by `attemptstepid`. A quiz attempt enters it
 * by its `uniqueid`.
 */
export const mdl_question_usages = serverTable({ contextid: long, component: text(), preferredbehaviour: text() })
/**
 * `maxmark` turns the fractions of the steps into marks: with a `maxmark` of 4, a step whose
 * `fraction` is 0.75 is worth 3.
 */
export const mdl_question_attempts = serverTable({
  questionusageid: long, slot: long, behaviour: text(), questionid: long, variant: long, maxmark: decimal,
  minfraction: decimal, maxfraction: decimal, flagged: boolean, questionsummary: text(), rightanswer: text(),
  responsesummary: text(), timemodified: long,
})
/**
 * `sequencenumber` orders the steps of one attempt, and the last step holds the present state. A
 * null `fraction`, as before grading, comes out as 0, so `state` has to tell whether it counts.
 */
export const mdl_question_attempt_steps = serverTable({
  questionattemptid: long, sequencenumber: long, state: text(), fraction: decimal, timecreated: long, userid: long,
})
/**
 * A step has a row here for each of its variables, so one answer can be spread over several rows
 * with the same `attemptstepid`.
 */
export const mdl_question_attempt_step_data = serverTable({ attemptstepid: long, name: text(), value: text() })
/**
 * `subquestions` and `positions` are texts because they can list several numbers. A measure that
 * is null on the server comes out as 0, and looks like a measured 0.
 */
export const mdl_question_statistics = serverTable({
  hashcode: text(), timemodified: long, questionid: long, slot: long, subquestion: integer, variant: long, s: long,
  effectiveweight: decimal, negcovar: integer, discriminationindex: decimal, discriminativeefficiency: decimal,
  sd: decimal, facility: decimal, subquestions: text(), maxmark: decimal, positions: text(), randomguessscore: decimal,
})
/**
 * `subqid` and `aid` are texts although they look like ids, so a bare number in them is refused.
 */
export const mdl_question_response_analysis = serverTable({
  hashcode: text(), whichtries: text(), timemodified: long, questionid: long, variant: long, subqid: text(),
  aid: text(), response: text(), credit: decimal,
})
/**
 * `analysisid` is an id in `mdl_question_response_analysis`. `try` is a reserved word: it works as
 * a key, but needs another name when it is destructured into a variable.
 */
export const mdl_question_response_count = serverTable({ analysisid: long, try: long, rcount: long })

// Quizzes and packages

export const mdl_quiz = serverTable({
  course: long, name: text(), intro: text(), introformat: integer, timeopen: long, timeclose: long, timelimit: long,
  overduehandling: text(), graceperiod: long, preferredbehaviour: text(), canredoquestions: integer, attempts: integer,
  attemptonlast: integer, grademethod: integer, decimalpoints: integer, questiondecimalpoints: integer,
  reviewattempt: integer, reviewcorrectness: integer, reviewmarks: integer, reviewspecificfeedback: integer,
  reviewgeneralfeedback: integer, reviewrightanswer: integer, reviewoverallfeedback: integer, questionsperpage: long,
  navmethod: text(), shuffleanswers: integer, sumgrades: decimal, grade: decimal, timecreated: long, timemodified: long,
  password: text(), subnet: text(), browsersecurity: text(), delay1: long, delay2: long, showuserpicture: integer,
  showblocks: integer, completionattemptsexhausted: boolean, completionpass: boolean, allowofflineattempts: boolean,
})
/**
 * `attempt` counts the tries of one user at one quiz. The questions are found by `uniqueid`, an id
 * in `mdl_question_usages`, and not by `id`. `timefinish` is 0 while the attempt is still open.
 */
export const mdl_quiz_attempts = serverTable({
  quiz: long, userid: long, attempt: integer, uniqueid: long, layout: text(), currentpage: long, preview: integer,
  state: text(), timestart: long, timefinish: long, timemodified: long, timemodifiedoffline: long, timecheckstate: long,
  sumgrades: decimal,
})
/**
 * `grade` is on the scale of the quiz, while `sumgrades` of an attempt counts raw marks: 15 marks,
 * in a quiz with a `sumgrades` of 20 and a `grade` of 10, make 7.5.
 */
export const mdl_quiz_grades = serverTable({ quiz: long, userid: long, grade: decimal, timemodified: long })
/**
 * The quiz is `quizid` here, but `quiz` in the attempts and the grades. A wrong key on the line
 * raises no error: the attribute counts as missing and becomes 0.
 */
export const mdl_quiz_slots = serverTable({
  slot: long, quizid: long, page: long, requireprevious: integer, questionid: long, questioncategoryid: long,
  includingsubcategories: integer, maxmark: decimal,
})
/**
 * `tagname` stands beside `tagid`, so the tag can still be named when its row in `mdl_tag` is
 * gone.
 */
export const mdl_quiz_slot_tags = serverTable({ slotid: long, tagid: long, tagname: text() })
/**
 * A section ends where the next one begins: with a `firstslot` of 1 and of 6, the first section
 * has the slots 1 to 5.
 */
export const mdl_quiz_sections = serverTable({
  quizid: long, firstslot: long, heading: text(), shufflequestions: integer,
})
/**
 * The lower bound belongs to the range and the upper one does not: where one text ends at 5 and
 * the next begins at 5, a grade of 5 gets the next.
 */
export const mdl_quiz_feedback = serverTable({
  quizid: long, feedbacktext: text(), feedbacktextformat: integer, mingrade: decimal, maxgrade: decimal,
})
/**
 * `launch` is a number here, the id of a row in `mdl_scorm_scoes`. There `launch` is a text, what
 * that part of the package opens.
 */
export const mdl_scorm = serverTable({
  course: long, name: text(), scormtype: text(), reference: text(), intro: text(), introformat: integer,
  version: text(), maxgrade: decimal, grademethod: integer, whatgrade: long, maxattempt: long, forcecompleted: boolean,
  forcenewattempt: integer, lastattemptlock: boolean, masteryoverride: boolean, displayattemptstatus: integer,
  displaycoursestructure: boolean, updatefreq: integer, sha1hash: text(), md5hash: text(), revision: long, launch: long,
  skipview: integer, hidebrowse: boolean, hidetoc: integer, nav: integer, navpositionleft: long, navpositiontop: long,
  auto: boolean, popup: boolean, options: text(), width: long, height: long, timeopen: long, timeclose: long,
  timemodified: long, completionstatusrequired: boolean, completionscorerequired: long,
  completionstatusallscos: boolean, displayactivityname: integer, autocommit: boolean,
})
/**
 * `parent` holds the `identifier` of another row of the same package, not its `id`, so it has to
 * be looked up together with `scorm`.
 */
export const mdl_scorm_scoes = serverTable({
  scorm: long, manifest: text(), organization: text(), parent: text(), identifier: text(), launch: text(),
  scormtype: text(), title: text(), sortorder: long,
})
export const mdl_scorm_scoes_data = serverTable({ scoid: long, name: text(), value: text() })
/**
 * A row holds one element of one attempt, so the score and the status of the same attempt are two
 * rows. `value` is a text even for a score.
 */
export const mdl_scorm_scoes_track = serverTable({
  userid: long, scormid: long, scoid: long, attempt: long, element: text(), value: text(), timemodified: long,
})
export const mdl_scorm_seq_mapinfo = serverTable({
  scoid: long, objectiveid: long, targetobjectiveid: long, readsatisfiedstatus: boolean, readnormalizedmeasure: boolean,
  writesatisfiedstatus: boolean, writenormalizedmeasure: boolean,
})

// Feedback forms, surveys and choices

export const mdl_feedback = serverTable({
  course: long, name: text(), intro: text(), introformat: integer, anonymous: integer, email_notification: boolean,
  multiple_submit: boolean, autonumbering: boolean, site_after_submit: text(), page_after_submit: text(),
  page_after_submitformat: integer, publish_stats: boolean, timeopen: long, timeclose: long, timemodified: long,
  completionsubmit: boolean,
})
/**
 * The key is `typ`, not `type`. A `dependitem` of 0 means that the question depends on no other,
 * and null gives the same.
 */
export const mdl_feedback_item = serverTable({
  feedback: long, template: long, name: text(), label: text(), presentation: text(), typ: text(), hasvalue: boolean,
  position: integer, required: boolean, dependitem: long, dependvalue: text(), options: text(),
})
/**
 * `completed` is no flag but the id of a row in `mdl_feedback_completed`, and `tmp_completed` is
 * one in `mdl_feedback_completedtmp`. As `boolean`, they would throw from id 2 on.
 */
export const mdl_feedback_value = serverTable({
  course_id: long, item: long, completed: long, tmp_completed: long, value: text(),
})
/**
 * One object under two names, so a change to the columns of `mdl_feedback_value` reaches this
 * table too.
 */
export const mdl_feedback_valuetmp = mdl_feedback_value
export const mdl_feedback_completed = serverTable({
  feedback: long, userid: long, timemodified: long, random_response: long, anonymous_response: integer, courseid: long,
})
/**
 * Spelt out and not shared like the values, because `mdl_feedback_completed` has no `guestid`.
 */
export const mdl_feedback_completedtmp = serverTable({
  feedback: long, userid: long, guestid: text(), timemodified: long, random_response: long, anonymous_response: integer,
  courseid: long,
})
export const mdl_feedback_template = serverTable({ course: long, ispublic: boolean, name: text() })
export const mdl_feedback_sitecourse_map = serverTable({ feedbackid: long, courseid: long })
/**
 * `questions` lists ids of `mdl_survey_questions`, joined by commas, hence a text.
 */
export const mdl_survey = serverTable({
  course: long, template: long, days: integer, timecreated: long, timemodified: long, name: text(), intro: text(),
  introformat: integer, questions: text(), completionsubmit: boolean,
})
export const mdl_survey_answers = serverTable({
  userid: long, survey: long, question: long, time: long, answer1: text(), answer2: text(),
})
export const mdl_survey_analysis = serverTable({ survey: long, userid: long, notes: text() })
/**
 * The key `text` does not hide the function `text`: a key makes no variable, so the calls after it
 * still reach the import.
 */
export const mdl_survey_questions = serverTable({
  text: text(), shorttext: text(), multi: text(), intro: text(), type: integer, options: text(),
})
export const mdl_choice = serverTable({
  course: long, name: text(), intro: text(), introformat: integer, publish: integer, showresults: integer,
  display: integer, allowupdate: integer, allowmultiple: integer, showunanswered: integer, includeinactive: integer,
  limitanswers: integer, timeopen: long, timeclose: long, showpreview: integer, timemodified: long,
  completionsubmit: boolean,
})
/**
 * `maxanswers` counts only where `limitanswers` is set in `mdl_choice`.
 */
export const mdl_choice_options = serverTable({ choiceid: long, text: text(), maxanswers: long, timemodified: long })
/**
 * Where `allowmultiple` is set, a user has a row for each chosen option, so `choiceid` and
 * `userid` may find several.
 */
export const mdl_choice_answers = serverTable({ choiceid: long, userid: long, optionid: long, timemodified: long })

// Web services, and logins by other services

export const mdl_external_functions = serverTable({
  name: text(), classname: text(), methodname: text(), classpath: text(), component: text(), capabilities: text(),
  services: text(),
})
export const mdl_external_services = serverTable({
  name: text(), enabled: boolean, requiredcapability: text(), restrictedusers: boolean, component: text(),
  timecreated: long, timemodified: long, shortname: text(), downloadfiles: boolean, uploadfiles: boolean,
})
/**
 * The service is linked by its id, but the function by its name, which is `name` in
 * `mdl_external_functions`.
 */
export const mdl_external_services_functions = serverTable({ externalserviceid: long, functionname: text() })
/**
 * These rows matter for services with `restrictedusers` set, where they name the users who are let
 * in.
 */
export const mdl_external_services_users = serverTable({
  externalserviceid: long, userid: long, iprestriction: text(), validuntil: long, timecreated: long,
})
/**
 * A `validuntil` of 0 means no end, and a null comes out the same. It must be compared with the
 * present time only when it is not 0.
 */
export const mdl_external_tokens = serverTable({
  token: text(), privatetoken: text(), tokentype: integer, userid: long, externalserviceid: long, sid: text(),
  contextid: long, creatorid: long, iprestriction: text(), validuntil: long, timecreated: long, lastaccess: long,
})
/**
 * An issuer has several endpoints, told apart by `name`. `issuerid` is an id in
 * `mdl_oauth2_issuer`.
 */
export const mdl_oauth2_endpoint = serverTable({
  timecreated: long, timemodified: long, usermodified: long, name: text(), url: text(), issuerid: long,
})
/**
 * `enabled` is an `integer` here and a `boolean` in `mdl_external_services`, so it gives 1 and not
 * true.
 */
export const mdl_oauth2_issuer = serverTable({
  timecreated: long, timemodified: long, usermodified: long, name: text(), image: text(), baseurl: text(),
  clientid: text(), clientsecret: text(), loginscopes: text(), loginscopesoffline: text(), loginparams: text(),
  loginparamsoffline: text(), alloweddomains: text(), scopessupported: text(), enabled: integer,
  showonloginpage: integer, basicauth: integer, sortorder: long, requireconfirmation: integer,
})
export const mdl_oauth2_system_account = serverTable({
  timecreated: long, timemodified: long, usermodified: long, issuerid: long, refreshtoken: text(),
  grantedscopes: text(), email: text(), username: text(),
})
/**
 * A row carries one field of the issuer's answer, `externalfield`, over to an attribute of the
 * user, `internalfield`.
 */
export const mdl_oauth2_user_field_mapping = serverTable({
  timemodified: long, timecreated: long, usermodified: long, issuerid: long, externalfield: text(),
  internalfield: text(),
})
export const mdl_auth_oauth2_linked_login = serverTable({
  timecreated: long, timemodified: long, usermodified: long, userid: long, issuerid: long, username: text(),
  email: text(), confirmtoken: text(), confirmtokenexpires: long,
})

// Lessons, pages and content packages

export const mdl_lesson = serverTable({
  course: long, name: text(), intro: text(), introformat: integer, practice: integer, modattempts: integer,
  usepassword: integer, password: text(), dependency: long, conditions: text(), grade: long, custom: integer,
  ongoing: integer, usemaxgrade: integer, maxanswers: integer, maxattempts: integer, review: integer,
  nextpagedefault: integer, feedback: integer, minquestions: integer, maxpages: integer, timelimit: long,
  retake: integer, activitylink: long, mediafile: text(), mediaheight: long, mediawidth: long, mediaclose: integer,
  slideshow: integer, width: long, height: long, bgcolor: text(), displayleft: integer, displayleftif: integer,
  progressbar: integer, available: long, deadline: long, timemodified: long, completionendreached: boolean,
  completiontimespent: long, allowofflineattempts: boolean,
})
/**
 * The pages form a chain in both directions, with 0 at either end. Their order follows from
 * `prevpageid` and `nextpageid`, not from `id`.
 */
export const mdl_lesson_pages = serverTable({
  lessonid: long, prevpageid: long, nextpageid: long, qtype: integer, qoption: integer, layout: integer,
  display: integer, timecreated: long, timemodified: long, title: text(), contents: text(), contentsformat: integer,
})
/**
 * `completed` is a time in seconds, not a flag, so it has to be a `long`.
 */
export const mdl_lesson_grades = serverTable({
  lessonid: long, userid: long, grade: decimal, late: integer, completed: long,
})
export const mdl_page = serverTable({
  course: long, name: text(), intro: text(), introformat: integer, content: text(), contentformat: integer,
  legacyfiles: integer, legacyfileslast: long, display: integer, displayoptions: text(), revision: long,
  timemodified: long,
})
/**
 * `structure` is a column of the server here. It has nothing to do with the function of that name
 * in `structure.ts`, which is not imported.
 */
export const mdl_imscp = serverTable({
  course: long, name: text(), intro: text(), introformat: integer, revision: long, keepold: long, structure: text(),
  timemodified: long,
})
