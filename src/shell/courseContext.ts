/** What the screens of one course hand on to each other: `course` in `screens.ts`, as a type that Vue can read. */
export interface CourseContext {
  CourseTitle: string
  Moodle_CourseId: number
  IsTestEnabled: boolean
  IsFeedbackEnabled: boolean
  IsCourseDownloading: boolean
}
