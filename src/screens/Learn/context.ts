import type { CourseContext } from '@/shell/courseContext'

/** What the screens of a course's learning part hand on to each other. */
export interface LearnContext extends CourseContext {
  /** Chapters were on their way to the phone when the trainee came to the learning part. */
  IsLearnSyncing: boolean
}
