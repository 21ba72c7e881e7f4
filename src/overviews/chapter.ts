import { isLaunchable, isNamed } from '@/download/presence'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { part } from '@/records/table'
import { Moodle_Chapter } from '@/records/tables'
import { CheckIfActivityIsRestricted } from '@/rules/availability'
import { isLearned } from '@/rules/completion'

export interface Neighbour {
  readonly Moodle_ScormId: number
  readonly Name: string
}

export interface ChapterOverview {
  readonly Name: string
  readonly Intro: string
  readonly FileSize: number
  /** Its package can be opened. */
  readonly IsThere: boolean
  readonly IsDownloading: boolean
  readonly IsRestricted: boolean
  readonly IsLearned: boolean
  readonly previous: Neighbour | undefined
  readonly next: Neighbour | undefined
}

/** The chapter with that number, among those whose names contain the text. */
const numbered = (courseId: number, ChapterNumber: number, TextIndex: string) =>
  store.first(
    part(Moodle_Chapter, 'Moodle_ScormId', 'Name'),
    sql`where Moodle_Course_Id = ${courseId}
        and ChapterNumber = ${ChapterNumber} and ${isNamed(TextIndex)} order by Id`,
  )

/** What the screen of a chapter shows, if the phone knows the chapter. */
export async function ReadChapterOverview(
  courseId: number,
  scormId: number,
  TextIndex: string,
): Promise<ChapterOverview | undefined> {
  const stored = store.first(
    Moodle_Chapter,
    sql`where Moodle_Course_Id = ${courseId} and Moodle_ScormId = ${scormId} order by Name, Id`,
  )
  if (!stored) return undefined
  const { Name, Intro, FileSize, IsDownloading, ChapterNumber, ...file } = stored
  return {
    Name,
    Intro,
    FileSize,
    IsThere: await isLaunchable(file),
    IsDownloading,
    IsRestricted: CheckIfActivityIsRestricted(courseId, scormId, ActivityType.scorm),
    IsLearned: isLearned(scormId),
    previous: numbered(courseId, ChapterNumber - 1, TextIndex),
    next: numbered(courseId, ChapterNumber + 1, TextIndex),
  }
}
