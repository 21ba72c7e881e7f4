import { randomBytes } from 'node:crypto'
import { Refusal } from '../http'
import { packageOf } from '../packages/package'
import type { Handlers } from './handler'

const SAMPLE_LIMIT_KB = 256

export const packages = {
  /** What a connection of the needed speed takes in one second. It does not compress, so its time is true. */
  GetSampleImage: ({ MinimumSpeed }) => ({
    Binary: randomBytes(1024 * Math.min(Math.max(MinimumSpeed, 1), SAMPLE_LIMIT_KB)),
  }),

  GetScormContent({ Moodle_ScormId }, { trainee, catalogue }) {
    const course = catalogue.courseOfChapter(Moodle_ScormId)
    if (!course) throw new Refusal(404, 'There is no such chapter')
    if (!trainee.courses.has(course.course.Moodle_Course_Id)) {
      throw new Refusal(403, 'You are not enrolled in the course of this chapter')
    }
    return packageOf(course, Moodle_ScormId)
  },
} satisfies Partial<Handlers>
