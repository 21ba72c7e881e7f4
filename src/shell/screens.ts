import { boolean, type Columns, long, text } from '@/records/columns'

/**
 * Who may open a screen: anyone, somebody who is not logged in, any logged-in user, or one who holds one of the two
 * trainee roles.
 */
export type Access = 'anyone' | 'guest' | 'user' | 'trainee'

export interface Screen<Parameters extends Columns = Columns> {
  /** The log names it with each error. */
  readonly flow: string
  readonly access: Access
  readonly parameters: Parameters
  /** The component in `src/screens`, where it is not the file of the screen's name in its flow's folder. */
  readonly file?: string
}

const screen = <P extends Columns = Record<never, never>>(
  flow: string,
  access: Access,
  parameters = {} as P,
  file?: string,
) => ({ flow, access, parameters, file })

/** For developers, who know the address: nothing leads there. */
const debug = (file: string) => screen('Debug', 'user', {}, `Debug/${file}`)

/** What the screens of one course hand on to each other. */
const course = {
  CourseTitle: text(),
  Moodle_CourseId: long,
  IsTestEnabled: boolean,
  IsFeedbackEnabled: boolean,
  IsCourseDownloading: boolean,
}

/** What the screens of a course's learning part hand on beside the course. */
const learn = { ...course, IsLearnSyncing: boolean }
const learnList = { ...learn, ISFromSingle: boolean }

/** Practices and tests share their screens, but not their addresses and all names in them. */
const practices = { ...course, IsPracticeDownloading: boolean }
const practice = { ...practices, ChNo: text(), MoodleQuizId: long, UserAttemptId: long }
const tests = { ...course, IsTestDownloading: boolean }
const test = { ...tests, Chno: text(), MoodleQuizId: long, UserAttemptId: long }
const question = { MoodleQuestionId: long, QNO: text() }

const form = { ...course, MoodleFeedbackId: long }
const formItem = { ...form, Moodle_feedbackItemId: long }

/**
 * The screens by the names in their addresses. A screen's component is the file of its name in its flow's folder, unless
 * it names another one.
 */
export const screens = {
  Login: screen('Common', 'guest'),
  InvalidPermissions: screen('Common', 'anyone'),
  Courses2: screen('MainFlow', 'trainee'),
  Courses: screen('MainFlow', 'trainee'),
  CourseDetail: screen('MainFlow', 'trainee', course),
  CourseLearn: screen('Learn', 'trainee', learnList),
  Course_Learn_Overview: screen('Learn', 'trainee', learnList, 'Learn/ChapterList'),
  Course_Learn_Procedure: screen('Learn', 'trainee', learnList, 'Learn/ChapterList'),
  Course_Learn_Single: screen('Learn', 'trainee', learn, 'Learn/ChapterList'),
  Course_Learn_Chapter: screen('Learn', 'trainee', {
    ...learnList,
    ChNo: text(),
    FromOverView: boolean,
    Moodle_scormId: long,
  }),
  Course_Learn_Chapter_Video: screen('Learn', 'trainee', { ...learnList, ChNo: text(), Src: text() }),
  Course_Practice: screen('Practice', 'trainee', practices, 'Quiz/QuizList'),
  Course_Practice_Chapter: screen(
    'Practice',
    'trainee',
    { ...practices, Chno: text(), MoodleQuizId: long, UserAttemptId: long },
    'Quiz/QuizChapter',
  ),
  Course_Practice_Chapter_Question: screen('Practice', 'trainee', { ...practice, ...question }, 'Quiz/QuizQuestion'),
  Course_Practice_Chapter_Result: screen('Practice', 'trainee', practice, 'Quiz/QuizResult'),
  Course_Practice_TopScores: screen('Practice', 'trainee', practice, 'Quiz/QuizTopScores'),
  Course_Test: screen('Test', 'trainee', tests, 'Quiz/QuizList'),
  Course_Test_Chapter: screen('Test', 'trainee', test, 'Quiz/QuizChapter'),
  Course_Test_Chapter_Question: screen('Test', 'trainee', { ...test, ...question }, 'Quiz/QuizQuestion'),
  Course_Test_Chapter_Result: screen('Test', 'trainee', test, 'Quiz/QuizResult'),
  Course_Test_Chapter_TopScores: screen('Test', 'trainee', test, 'Quiz/QuizTopScores'),
  FeedbackStart: screen('FeedBack', 'trainee', formItem, 'Feedback/FeedbackStart'),
  FeedbackQuestion: screen('FeedBack', 'trainee', formItem, 'Feedback/FeedbackQuestion'),
  FeedbackDone: screen('FeedBack', 'trainee', form, 'Feedback/FeedbackDone'),
  FAQ: screen('FAQ', 'trainee', {}, 'Faq/FAQ'),
  Screen1: debug('Contents'),
  Screen2: debug('Progress'),
  Screen3: debug('Tests'),
  Screen4: debug('TestQuestions'),
  Screen5: debug('UnsyncedChapters'),
  Screen6: debug('FeedbackAnswers'),
  Screen7: debug('Chapters'),
  Screen8: debug('QuizAttempts'),
  Screen9: debug('ServerRule'),
  Screen10: debug('StoredRules'),
  Screen11: debug('Chapters'),
  Screen12: debug('Practices'),
} satisfies Record<string, Screen>
