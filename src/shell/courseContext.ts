/** What the screens of one course hand on to each other. */
export interface CourseContext {
  CourseTitle: string
  Moodle_CourseId: number
  IsTestEnabled: boolean
  IsFeedbackEnabled: boolean
  IsCourseDownloading: boolean
}
