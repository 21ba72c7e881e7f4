/** What the screens of a course's learning part hand on to each other. */
export interface LearnContext {
  CourseTitle: string
  Moodle_CourseId: number
  IsTestEnabled: boolean
  IsFeedbackEnabled: boolean
  IsCourseDownloading: boolean
  /** Chapters were on their way to the phone when the trainee came to the learning part. */
  IsLearnSyncing: boolean
}
