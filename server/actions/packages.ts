import { randomBytes } from 'node:crypto'
import { Refusal } from '../http'
import { benchmarkPackage, isBenchmark } from '../packages/benchmark'
import type { ChapterPackage } from '../packages/chapterPackage'
import type { Visit } from '../visit'
import type { Handlers } from './handler'

const SAMPLE_LIMIT_KB = 256

/** The package of a chapter that the trainee may learn. */
function packageFor(scormId: number, { trainee, catalogue }: Visit): ChapterPackage {
  if (isBenchmark(scormId)) return benchmarkPackage(scormId)
  const { course, packages } = catalogue.courseOfChapter(scormId) ?? {}
  const found = packages?.get(scormId)
  if (!course || !found) throw new Refusal(404, 'There is no such chapter')
  if (!trainee.courses.has(course.Moodle_Course_Id)) {
    throw new Refusal(403, 'You are not enrolled in the course of this chapter')
  }
  return found
}

export const packages = {
  /** What a connection of the needed speed takes in one second. It does not compress, so its time is true. */
  GetSampleImage: ({ MinimumSpeed }) => ({
    Binary: randomBytes(1024 * Math.min(Math.max(MinimumSpeed, 1), SAMPLE_LIMIT_KB)),
  }),

  GetScormContent({ Moodle_ScormId }, visit) {
    const { archive, launch, player } = packageFor(Moodle_ScormId, visit)
    return {
      Binary: archive(),
      DirectoryName: `${Math.floor(Moodle_ScormId / 100)}-${Moodle_ScormId}`,
      FileName: 'package.zip',
      Launch: launch,
      createminJs: player,
    }
  },
} satisfies Partial<Handlers>
