import { isNamed } from '@/download/presence'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { part, type RowOf } from '@/records/table'
import { Moodle_Chapter } from '@/records/tables'
import { CheckIfActivityIsRestricted } from '@/rules/availability'
import { isLearned } from '@/rules/completion'
import { systemInfo } from '@/stored/systemInfo'

/** A course's chapters as their lists show them. */

const StoredChapter = part(Moodle_Chapter, 'Moodle_ScormId', 'Name', 'FileSize', 'IsDownloaded', 'IsDownloading')
type StoredChapter = RowOf<typeof StoredChapter>

export interface ListedChapter extends StoredChapter {
  /** Another one is being fetched before it. */
  readonly IsPending: boolean
  readonly IsRestricted: boolean
  readonly IsLearned: boolean
}

/** Each once, however often the server has sent it. */
const storedChapters = (courseId: number, TextIndex: string) =>
  store.all(
    StoredChapter,
    sql`where Moodle_Course_Id = ${courseId} and ${isNamed(TextIndex)}
        group by Moodle_ScormId order by ChapterNumber, Name`,
  )

/** The chapter that is being fetched; 0 while it is something else or nothing. */
function fetchedChapter() {
  const { Down_Moodle_Activity, Down_Moodle_ActivityType } = systemInfo()
  return Down_Moodle_ActivityType === ActivityType.scorm ? Down_Moodle_Activity : 0
}

export function ReadChapterList(courseId: number, TextIndex: string): ListedChapter[] {
  const fetched = fetchedChapter()
  return storedChapters(courseId, TextIndex).map((chapter) => ({
    ...chapter,
    IsPending: chapter.IsDownloading && fetched !== 0 && chapter.Moodle_ScormId !== fetched,
    IsRestricted: CheckIfActivityIsRestricted(courseId, chapter.Moodle_ScormId, ActivityType.scorm),
    IsLearned: isLearned(chapter.Moodle_ScormId),
  }))
}

export interface ChapterCategory {
  readonly Title: 'Overview' | 'Procedure'
  readonly FileSize: number
  readonly IsDownloaded: boolean
  readonly IsDownloading: boolean
  /** None of its chapters is being fetched now. */
  readonly IsPending: boolean
}

/** The two kinds of chapters that some courses have, told by their names. A chapter can be of both or of none. */
export function ReadCategories(courseId: number): ChapterCategory[] {
  const fetched = fetchedChapter()
  return (['Overview', 'Procedure'] as const).map((Title) => {
    const chapters = storedChapters(courseId, Title)
    const onTheirWay = chapters.filter(({ IsDownloading }) => IsDownloading)
    return {
      Title,
      FileSize: chapters.reduce((sum, { FileSize }) => sum + FileSize, 0),
      IsDownloaded: chapters.every(({ IsDownloaded }) => IsDownloaded),
      IsDownloading: onTheirWay.length > 0,
      IsPending: onTheirWay.length > 0 && onTheirWay.every(({ Moodle_ScormId }) => Moodle_ScormId !== fetched),
    }
  })
}
