import { boolean, type Columns, long, text } from '@/records/columns'

/** Who may open a screen: anyone, somebody who is not logged in, or a user who holds one of the two trainee roles. */
export type Access = 'anyone' | 'guest' | 'trainee'

export interface Screen<Parameters extends Columns = Columns> {
  readonly flow: string
  readonly access: Access
  readonly parameters: Parameters
}

const screen = <P extends Columns = Record<never, never>>(flow: string, access: Access, parameters = {} as P) => ({
  flow,
  access,
  parameters,
})

/** What the screens of one course hand on to each other. */
const course = {
  CourseTitle: text(),
  Moodle_CourseId: long,
  IsTestEnabled: boolean,
  IsFeedbackEnabled: boolean,
  IsCourseDownloading: boolean,
}

/** The screens by the names in their addresses. A screen's component is the file of its name in its flow's folder. */
export const screens = {
  Login: screen('Common', 'guest', { IsSessionEnded: boolean }),
  InvalidPermissions: screen('Common', 'anyone'),
  Courses2: screen('MainFlow', 'trainee'),
  Courses: screen('MainFlow', 'trainee'),
  CourseDetail: screen('MainFlow', 'trainee', course),
  FeedbackStart: screen('Feedback', 'trainee', { ...course, Moodle_feedbackItemId: long, MoodleFeedbackId: long }),
  FeedbackQuestion: screen('Feedback', 'trainee', { ...course, Moodle_feedbackItemId: long, MoodleFeedbackId: long }),
  FeedbackDone: screen('Feedback', 'trainee', { ...course, MoodleFeedbackId: long }),
  FAQ: screen('Faq', 'trainee'),
} satisfies Record<string, Screen>
