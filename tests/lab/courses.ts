/*
 * Fills the local database and file storage with made-up courses for the user in `session`, so
 * somebody has to be logged in before. `storeCourses` derives every id from the course number,
 * writes the rows of one course in a single transaction, and then creates a launch page for each
 * of its chapters. The quizzes are written before the rules, because the rules of the tests name
 * the quizzes that count as finished. `storeUnsentAttempts` stands apart: it adds only attempts
 * not yet synced, at a fixed practice.
 */
import {
  TARVO_LocalAnswer_createorUpdate,
  TARVO_LocalAttempt_createorUpdate,
  TARVO_LocalUserTopscore_createorUpdateAll,
} from '@/localdb/attempts'
import { ChapterAvailability_createorUpdate_All } from '@/localdb/availability'
import { CourseLists_createorUpdate, TARVO_LocalUserCourse_createorUpdate } from '@/localdb/courses'
import {
  TARVO_Feedback_Answers_createorUpdateALL,
  TARVO_FeedbackQuestions_createorUpdateALL,
  TARVO_LocalChapter_FeedBack_reateorUpdateALL,
} from '@/localdb/feedback'
import { TARVO_LocalChapter_createorUpdateALL } from '@/localdb/learning'
import {
  TARVO_LocalChapter_Practice_createorUpdateALL,
  TARVO_PracticeAnswers_createorUpdateALL,
  TARVO_PracticeQuestions_createorUpdateALL,
  TARVO_Question_Feedback_createorUpdateALL,
} from '@/localdb/practice'
import {
  TARVO_LocalChapter_Test_createorUpdateALL,
  TARVO_TestAnswers_createorUpdateALL,
  TARVO_TestQuestions_createorUpdateALL,
} from '@/localdb/tests'
import { createFile } from '@/platform/files/files'
import { addressOf, unpackedIn } from '@/platform/files/paths'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { ActivityType, feedbackType, ValidityRange } from '@/records/enumerations'
import type { UserAnswer } from '@/records/tables'
import { now, toMoment } from '@/records/time'
import { packageFolder } from '@/stored/packageFolder'
import { ComputeValidity } from '@/stored/validity'

/**
 * Whole courses on the phone of the logged-in trainee, without a server. Each has 20 chapters, all learned, 20 practices,
 * 5 tests that open after learning, and a form: thirty of them are as much as a phone ever holds.
 */

const CHAPTERS = 20
const PRACTICES = 20
const TESTS = 5
const QUESTIONS = 40
const CHOICES = 4
/** Quizzes of each course that the trainee has finished. */
const FINISHED = 7
const LARGE_PAGE = 300_000

/**
 * Each level below a course adds two digits to the id: course 10001, quiz 1000121, question
 * 100012101, choice 10001210101. Two digits leave room for 99 children, so none of the counts
 * above may exceed that.
 */
const FIRST_COURSE = 10_001

/**
 * Counts from 1, not from 0: `numbers(3)` is [1, 2, 3].
 */
const numbers = (count: number) => Array.from({ length: count }, (_, index) => index + 1)
const encode = (text: string) => new TextEncoder().encode(text)

/** Ids tell where something belongs: test 1000121 is the 21st quiz of course 10001. */
const partsOf = (id: number, count: number) => numbers(count).map((number) => id * 100 + number)
/**
 * Chapters and quizzes of a course share the same id range, so chapters get module ids 50 higher:
 * chapter 1000101 is module 1000151. Quizzes use their own ids, 1000101 to 1000125, and so never
 * meet the chapters' 1000151 to 1000170. `storeChapters` writes the same sum into `MoodleCMID`,
 * and both places have to change together.
 */
const modulesOf = (chapters: readonly number[]) => chapters.map((id) => id + 50)

/**
 * The paragraph is 33 bytes long and `repeat` drops the fraction, so this makes 9090 paragraphs or
 * 299,970 bytes.
 */
const largePage = encode('<p>Keep clear of the engines.</p>'.repeat(LARGE_PAGE / 33))
const smallPage = encode('<p>Keep clear of the engines.</p>')

const DOWNLOADED = { IsDownloaded: true }
const directoryOf = (chapter: number) => packageFolder(`${chapter}/`)

function storeCourse(course: number) {
  TARVO_LocalUserCourse_createorUpdate({
    ...DOWNLOADED,
    CourseName: `Course ${course}`,
    Moodle_Course_Id: course,
    Validity: 12,
    ValidityRangeId: ValidityRange.months,
    NextExpiryDate: ComputeValidity(12, ValidityRange.months, now()),
  })
  CourseLists_createorUpdate({ Userid: session.userId(), Moodle_Course_Id: course, IsComplete: true })
}

/**
 * Chapters with an even index get the large page, which makes ten of twenty. Each chapter also
 * gets a finished attempt of its own with one right answer, and that is what makes it learned.
 */
function storeChapters(course: number, chapters: readonly number[]) {
  TARVO_LocalChapter_createorUpdateALL(
    chapters.map((id, index) => ({
      ...DOWNLOADED,
      ChapterNumber: index + 1,
      Moodle_Course_Id: course,
      Moodle_ScormId: id,
      Name: `Chapter ${index + 1}`,
      Launch: 'index.html',
      Directory: addressOf(directoryOf(id)),
      ISrequiredForCompletion: true,
      FileSize: 1_000_000,
      HTMLBInary: index % 2 ? smallPage : largePage,
      MoodleCMID: String(id + 50),
    })),
  )
  for (const ActivityItemId of chapters) {
    storeAttempt({ ActivityTypeId: ActivityType.scorm, ActivityId: 0, Moodle_CourseId: course }, [
      { ActivityItemId, Answer: 'done', IsCorrectAnswer: true },
    ])
  }
}

type Activity = Pick<UserAnswer, 'ActivityTypeId' | 'ActivityId' | 'Moodle_CourseId'>

/**
 * The attempt goes in first, because its answers carry the id that this returns. The user, the
 * attempt id and the sync state are spread last, so an answer cannot override them. `Score` is the
 * number of answers, which fits only because the callers here pass nothing but right ones.
 */
function storeAttempt(activity: Activity, answers: readonly Partial<UserAnswer>[], IsSynced = true) {
  const Userid = session.userId()
  const isQuiz = activity.ActivityTypeId === ActivityType.quiz
  const UserAttemptId = TARVO_LocalAttempt_createorUpdate({
    ...activity,
    Userid,
    AttemptCount: Number(isQuiz),
    IsCurrentattempt: isQuiz,
    IsDone: true,
    IsSynced,
    Score: answers.length,
    IsPassed: true,
  })
  for (const answer of answers) {
    TARVO_LocalAnswer_createorUpdate({ ...activity, ...answer, Userid, UserAttemptId, IsSynced })
  }
}

/**
 * Picks the first choice of each question, the one that `storeQuizzes` gives the text 'Nobody.'
 * and the fraction 1. For quiz 1000101 the first question is 100010101 and its right choice
 * 10001010101.
 */
const rightAnswers = (quiz: number) =>
  partsOf(quiz, QUESTIONS).map((ActivityItemId) => ({
    ActivityItemId,
    Answer: 'Nobody.',
    Moodle_AnswerId: ActivityItemId * 100 + 1,
    IsCorrectAnswer: true,
    DatetimeAnswered: toMoment(new Date()),
  }))

/** Work of a long time offline, at a practice that the training server knows. */
export function storeUnsentAttempts(count: number) {
  // These ids lie outside the range of the courses made here, so `storeCourses` does not create
  // the rows of this practice. One transaction holds all the attempts, each with 40 answers.
  const activity = { ActivityTypeId: ActivityType.quiz, ActivityId: 50101, Moodle_CourseId: 501 }
  store.atomically(() => {
    for (let number = 0; number < count; number++) storeAttempt(activity, rightAnswers(activity.ActivityId), false)
  })
}

/**
 * Builds practices and tests as one list, 25 quizzes with 1000 questions and 4000 choices, and
 * splits it by id only when storing. `storeRules` needs what it returns.
 */
function storeQuizzes(course: number) {
  const Userid = session.userId()
  const ids = partsOf(course, PRACTICES + TESTS)
  const quizzes = ids.map((Moodle_QuizId, Order) => ({
    ...DOWNLOADED,
    Name: `Quiz ${Order + 1}`,
    Moodle_Course_Id: course,
    Moodle_QuizId,
    PassingScore: 5,
    Order,
    ChapterSize: 50_000,
    ShuffleAnswers: true,
    MoodleCMID: String(Moodle_QuizId),
    MoodleGradeItemID: Moodle_QuizId,
  }))
  const questions = ids.flatMap((Moodle_QuizId) =>
    partsOf(Moodle_QuizId, QUESTIONS).map((Moodle_QuestionId, Order) => ({
      Moodle_QuizId,
      Moodle_QuestionId,
      Order,
      Name: `Question ${Order + 1}`,
      Question_HTML: encode(`<p>Who may stand behind engine ${Order + 1} while it runs?</p>`),
    })),
  )
  const choices = questions.flatMap(({ Moodle_QuestionId }) =>
    partsOf(Moodle_QuestionId, CHOICES).map((Moodle_AnswerId, Order) => ({
      Moodle_QuestionId,
      Moodle_AnswerId,
      Order,
      Answer: Order ? `Whoever has badge ${Order} and asks the ramp agent before.` : 'Nobody.',
      Fraction: Order ? 0 : 1,
    })),
  )
  // Ids rise in the order of the list, so one comparison tells practices from tests. In course
  // 10001 the first test is 1000121.
  const firstTest = ids[PRACTICES] ?? 0
  const isPractice = ({ Moodle_QuizId }: { Moodle_QuizId: number }) => Moodle_QuizId < firstTest
  // Choices know only their question, so the border moves up by two digits. The last question of
  // the last practice, 100012040, lies below 100012100, and the first of the first test,
  // 100012101, above it.
  const isOfPractice = ({ Moodle_QuestionId }: { Moodle_QuestionId: number }) => Moodle_QuestionId < firstTest * 100
  // Rows of tests belong to one user and get a `Userid`; those of practices are stored without
  // one.
  const ownTests = <Row extends object>(rows: readonly Row[], isShared: (row: Row) => boolean) =>
    rows.filter((row) => !isShared(row)).map((row) => ({ ...row, Userid }))

  TARVO_LocalChapter_Practice_createorUpdateALL(quizzes.filter(isPractice))
  TARVO_PracticeQuestions_createorUpdateALL(questions.filter(isPractice))
  TARVO_PracticeAnswers_createorUpdateALL(choices.filter(isOfPractice))
  TARVO_Question_Feedback_createorUpdateALL(
    questions.filter(isPractice).map(({ Moodle_QuestionId }) => ({
      Moodle_Question_Practice_Id: Moodle_QuestionId,
      Question_Feedback: encode('<p>The blast reaches farther than you can see.</p>'),
    })),
  )
  TARVO_LocalChapter_Test_createorUpdateALL(ownTests(quizzes, isPractice))
  TARVO_TestQuestions_createorUpdateALL(ownTests(questions, isPractice))
  TARVO_TestAnswers_createorUpdateALL(ownTests(choices, isOfPractice))

  // The first seven ids are all practices, so no test counts as finished. Should `FINISHED` exceed
  // `PRACTICES`, tests would have to be finished before they open.
  const finished = ids.slice(0, FINISHED)
  for (const ActivityId of finished) {
    const activity = { ActivityTypeId: ActivityType.quiz, ActivityId, Moodle_CourseId: course }
    storeAttempt(activity, rightAnswers(ActivityId))
  }
  TARVO_LocalUserTopscore_createorUpdateAll(
    ids.map((id) => ({ UserId: Userid, Moodle_QuizId: id, Top1Score: finished.includes(id) ? QUESTIONS : 0 })),
  )
  return { tests: ids.slice(PRACTICES), finished }
}

type Quizzes = ReturnType<typeof storeQuizzes>

/** Tests open once all is learned, and some practices are done and well done. */
function storeRules(course: number, { tests, finished }: Quizzes, chapters: readonly number[]) {
  // For a course this makes 34 conditions: completion of 20 chapters and 7 practices, and a grade
  // of at least 50 in those 7. `cm` has to match a `MoodleCMID`, and `id` a `MoodleGradeItemID`;
  // for quizzes both equal the quiz id.
  const conditions = [
    ...[...modulesOf(chapters), ...finished].map((cm) => ({ type: 'completion', cm, e: 1 })),
    ...finished.map((id) => ({ type: 'grade', id, min: 50 })),
  ]
  const Availability = encode(JSON.stringify({ op: '&', c: conditions, show: true }))
  ChapterAvailability_createorUpdate_All(
    tests.map((id) => ({
      ActivityTypeId: ActivityType.quiz,
      MoodleCourseId: course,
      ChapterId: String(id),
      Availability,
      IsActive: true,
    })),
  )
}

function storeForm(course: number) {
  // There is one form with one question in a course, so the course id serves as the id of both.
  const item = { Moodle_FeedBack_Id: course, Moodle_FeedbackItemId: course, Order: 1 }
  TARVO_LocalChapter_FeedBack_reateorUpdateALL([
    { ...DOWNLOADED, Name: 'Feedback', Moodle_FeedBack_Id: course, Moodle_Course_Id: course, ChapterSize: 1000 },
  ])
  TARVO_FeedbackQuestions_createorUpdateALL([{ ...item, Name: 'How was it?', Type: feedbackType.multichoice }])
  TARVO_Feedback_Answers_createorUpdateALL(
    ['Good', 'Bad'].map((Name, index) => ({ Moodle_FeedbackItemId: course, Name, Order: index + 1 })),
  )
}

/** Only what tells that a package is there, and what opens it: its launch page. */
async function storePackage(chapter: number) {
  // The path comes from the same `directoryOf` as the chapter's `Directory`, so the row and the
  // file point to one folder.
  const page = await createFile(`${unpackedIn(directoryOf(chapter))}/index.html`)
  page.append(smallPage)
  page.close()
}

/** Stores the courses with these numbers, from 1 on, and returns their ids. */
export async function storeCourses(from: number, to: number): Promise<number[]> {
  // Both ends are included: from 3 to 5 gives 10003, 10004 and 10005. A later call can therefore
  // go on at 6 without touching the earlier courses.
  const courses = numbers(to)
    .slice(from - 1)
    .map((number) => FIRST_COURSE + number - 1)
  for (const course of courses) {
    const chapters = partsOf(course, CHAPTERS)
    // The rows of a course appear together or not at all. Its packages are files, outside the
    // transaction, and are awaited before the next course begins.
    store.atomically(() => {
      storeCourse(course)
      storeChapters(course, chapters)
      storeRules(course, storeQuizzes(course), chapters)
      storeForm(course)
    })
    await Promise.all(chapters.map(storePackage))
  }
  return courses
}
