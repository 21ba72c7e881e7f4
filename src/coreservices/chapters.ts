import { TARVO_CreateOrUpdateMoodle_Chapter } from '@/localdb/learning'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { Moodle_Chapter, TARVO_SystemInfo } from '@/records/tables'

function changeChapter(ScormId: number, change: Partial<Moodle_Chapter>) {
  const chapter = store.first(Moodle_Chapter, sql`where Moodle_ScormId = ${ScormId} order by Name`)
  if (chapter) TARVO_CreateOrUpdateMoodle_Chapter({ ...chapter, ...change })
}

export const ChapterDownloadedFail = (ScormId: number) =>
  changeChapter(ScormId, { IsDownloading: false, IsDownloaded: false })

/** A package that was being fetched when the app was closed is not on the phone, so that it is fetched again. */
export function FailInterruptedChapters() {
  const interrupted = store.all(
    Moodle_Chapter,
    sql`where IsDownloading and Moodle_ScormId in (
      select Down_Moodle_Activity from ${TARVO_SystemInfo} where Down_Moodle_ActivityType = ${ActivityType.scorm})`,
  )
  for (const chapter of interrupted) ChapterDownloadedFail(chapter.Moodle_ScormId)
}
