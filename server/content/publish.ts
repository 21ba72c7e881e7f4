/*
 * Turns a course as written into the rows, packages and rules that phones receive. modulesOf first
 * gives each activity its ids; with them the chapters are packed, then the lists are built, and
 * the course row follows because its size is the sum over those lists. Activities are looked up by
 * name throughout, so a name must be unique within its course: of two equal ones, the later would
 * win in the map and both would share its ids.
 */
import { ValidityRange } from '@/records/enumerations'
import {
  ModuleAvailability,
  Moodle_Chapter,
  Moodle_FeedBack_Chapter,
  Moodle_QuizChapter_Practice,
  Moodle_QuizChapter_Test,
  TARVO_LocalUserCourse,
} from '@/records/tables'
import { type ChapterPackage, packageOf } from '../packages/chapterPackage'
import type { Activity, Course, Quiz } from './course'
import { type Modules, moduleOf, modulesOf, ruleText } from './modules'
import { itemsOf, questionsOf } from './questions'
import { page, row } from './rows'

/** A course as phones take it, with the server's ids. What differs from user to user is filled in with each answer. */
export type PublishedCourse = ReturnType<typeof publish>

/**
 * Bytes of the JSON text in UTF-8, not characters: an Arabic letter counts as two, so the string's
 * length would be too small.
 */
const sizeOf = (content: object) => Buffer.byteLength(JSON.stringify(content))
const sum = (sizes: number[]) => sizes.reduce((total, size) => total + size, 0)

export function publish(course: Course, picture: Uint8Array) {
  // A course that has only begun may lack all four lists; the empty defaults let it be published
  // with no activities and a size of 0.
  const { chapters = [], practices = [], tests = [], feedback = [] } = course
  const modules = modulesOf(course)
  const idOf = ({ name }: Activity) => moduleOf(modules, name).id
  // Packing happens here once for each chapter to learn its size; the archive with its sound is
  // built later, when archive() is called.
  const packages = new Map(chapters.map((chapter) => [idOf(chapter), packageOf(chapter, picture)]))
  const lists = listsOf(course, modules, packages)
  // Rules are taken from the modules and not from course.tests, because with isLearningFirst only
  // the modules' copies of the tests have the added rule. An activity without a rule gets an empty
  // text.
  const activities = [...modules.values()].map((module) => ({
    ...module,
    availability: module.opens ? ruleText(module.opens, modules) : '',
  }))
  return {
    ...lists,
    packages,
    isDownloadRefused: course.isDownloadRefused ?? false,
    isLearningFirst: course.isLearningFirst ?? false,
    course: courseRow(course, picture, sizeOfAll(lists)),
    questions: new Map([...practices, ...tests].map((quiz) => [idOf(quiz), questionsOf(idOf(quiz), quiz)])),
    items: new Map(feedback.map((form) => [idOf(form), itemsOf(idOf(form), form)])),
    modules: activities,
    rules: activities.map(({ ActivityTypeId, id, availability }) =>
      row(ModuleAvailability, {
        ActivityTypeId,
        MoodleCourseId: course.id,
        ChapterId: String(id),
        Availability: page(availability),
        IsActive: true,
      }),
    ),
  }
}

/**
 * Fixed offsets keep the ids apart: course 903 gets Id 10903 and TARVO_CourseId 20903, while its
 * grade item is plain 903, far below those of activities, which start above 1,000,000.
 */
const courseRow = (course: Course, picture: Uint8Array, Size: number) =>
  row(TARVO_LocalUserCourse, {
    Id: 10_000 + course.id,
    CourseName: course.name,
    TARVO_CourseId: 20_000 + course.id,
    Moodle_Course_Id: course.id,
    Validity: course.validFor[0],
    CourseImage: picture,
    ValidityRangeId: ValidityRange[course.validFor[1]],
    Type: course.isSingleActivity ? 'singleactivity' : 'topics',
    Size,
    Instructor: course.instructor,
    MoodleGradeItemID: course.id,
  })

/** The lists of a course's activities, in the order in which the course names them. */
function listsOf(course: Course, modules: Modules, packages: ReadonlyMap<number, ChapterPackage>) {
  const { chapters = [], practices = [], tests = [], feedback = [] } = course
  return {
    chapters: chapters.map(({ name, intro }, index) => {
      const Moodle_ScormId = moduleOf(modules, name).id
      const { launch, size } = packages.get(Moodle_ScormId) ?? {}
      return row(Moodle_Chapter, {
        ...common(course, modules, name),
        ChapterNumber: index + 1,
        Moodle_ScormId,
        Intro: intro,
        Launch: launch,
        FileSize: size,
        ISrequiredForCompletion: true,
      })
    }),
    practices: practices.map((quiz, index) =>
      row(Moodle_QuizChapter_Practice, { ...quizColumns(course, modules, quiz, index), ShuffleAnswers: true }),
    ),
    tests: tests.map((quiz, index) =>
      row(Moodle_QuizChapter_Test, {
        ...quizColumns(course, modules, quiz, index),
        NoofSlots: String(quiz.questions.length),
      }),
    ),
    forms: feedback.map((form) =>
      row(Moodle_FeedBack_Chapter, {
        ...common(course, modules, form.name),
        Moodle_FeedBack_Id: moduleOf(modules, form.name).id,
        SubmitPage: page(form.thanks),
        ChapterSize: sizeOf(form),
      }),
    ),
  }
}

const sizeOfAll = ({ chapters, practices, tests, forms }: ReturnType<typeof listsOf>) =>
  sum([
    ...chapters.map(({ FileSize }) => FileSize),
    ...[...practices, ...tests, ...forms].map(({ ChapterSize }) => ChapterSize),
  ])

function common(course: Course, modules: Modules, name: string) {
  const { cmId, gradeItemId } = moduleOf(modules, name)
  return { Name: name, Moodle_Course_Id: course.id, MoodleCMID: String(cmId), MoodleGradeItemID: gradeItemId }
}

/**
 * Shared by practices and tests. PassingScore stays as written, such as 7, while the module's
 * passingGrade is in per cent, 70. Order starts at 1 in each list, and a Timelimit of 0 means
 * none.
 */
const quizColumns = (course: Course, modules: Modules, quiz: Quiz, index: number) => ({
  ...common(course, modules, quiz.name),
  Moodle_QuizId: moduleOf(modules, quiz.name).id,
  PassingScore: quiz.passingScore,
  Order: index + 1,
  ChapterSize: sizeOf(quiz),
  Timelimit: quiz.timeLimitSeconds ?? 0,
})
