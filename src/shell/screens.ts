import { boolean, type Columns, long, text } from '@/records/columns'

/**
 * Who may open a screen: anyone, somebody who is not logged in, any logged-in user, or one who holds one of the two
 * trainee roles.
 */
export type Access = 'anyone' | 'guest' | 'user' | 'trainee'

export interface Screen<Parameters extends Columns = Columns> {
  readonly flow: string
  readonly access: Access
  readonly parameters: Parameters
  /** The file of the screen's component, where it does not bear the screen's name. */
  readonly file?: string
}

const screen = <P extends Columns = Record<never, never>>(
  flow: string,
  access: Access,
  parameters = {} as P,
  file?: string,
) => ({ flow, access, parameters, file })

/** For developers, who know the address: nothing leads there. */
const debug = (file: string) => screen('Debug', 'user', {}, file)

/** What the screens of one course hand on to each other. */
const course = {
  CourseTitle: text(),
  Moodle_CourseId: long,
  IsTestEnabled: boolean,
  IsFeedbackEnabled: boolean,
  IsCourseDownloading: boolean,
}

/**
 * The screens by the names in their addresses. A screen's component is the file of its name in its flow's folder, unless
 * it names another one.
 */
export const screens = {
  Login: screen('Common', 'guest', { IsSessionEnded: boolean }),
  InvalidPermissions: screen('Common', 'anyone'),
  Courses2: screen('MainFlow', 'trainee'),
  Courses: screen('MainFlow', 'trainee'),
  CourseDetail: screen('MainFlow', 'trainee', course),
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
