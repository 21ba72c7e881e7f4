import { isOnline } from '@/platform/network'
import { store } from '@/platform/store'
import { ActivityType, SyncUnit } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { Moodle_Chapter } from '@/records/tables'
import { ChapterDownloading } from '@/stored/downloadState'
import { systemInfo } from '@/stored/systemInfo'
import { chaptersOf } from './presence'
import { isUnderWay, TriggerOfflineDataSync } from './syncUnits'

/**
 * Queues the download of a course's packages, and shows the chapters that lack theirs as downloading: all, or those whose
 * names contain the text.
 */
export function SyncLearnChapters(MoodleCourseId: number, IsAuto: boolean, TextIndex = '') {
  TriggerOfflineDataSync({ SyncUnitId: SyncUnit.downloadAllScorm, MoodleCourseId, IsAuto, TextIndex })
  store.atomically(() => {
    for (const chapter of chaptersOf(MoodleCourseId, TextIndex)) {
      if (!chapter.IsDownloaded) ChapterDownloading(chapter.Moodle_ScormId)
    }
  })
}

/** One chapter, as a trainee asks for it, whichever course is being downloaded as a whole. */
export function DownloadChapter(MoodleCourseId: number, Moodle_ScormId: number) {
  TriggerOfflineDataSync({ SyncUnitId: SyncUnit.download_Chapter, MoodleCourseId, Moodle_ScormId })
  ChapterDownloading(Moodle_ScormId)
}

/** The chapters whose names contain the text. */
export const DownloadCategory = (MoodleCourseId: number, TextIndex: string) =>
  SyncLearnChapters(MoodleCourseId, false, TextIndex)

/** Goes on with chapters that are still marked as downloading, unless something is on its way already. */
export function ContinueChapters(MoodleCourseId: number, TextIndex: string) {
  if (!isOnline() || isUnderWay(MoodleCourseId) || !AllowedToProceed()) return
  for (const { Moodle_ScormId, IsDownloading } of chaptersOf(MoodleCourseId, TextIndex)) {
    if (IsDownloading) DownloadChapter(MoodleCourseId, Moodle_ScormId)
  }
}

/** Whether a learning screen may ask for more packages: not while one is on its way. */
export function AllowedToProceed(): boolean {
  const { Down_Moodle_Course, Down_Moodle_Activity, Down_Moodle_ActivityType } = systemInfo()
  if (!Down_Moodle_Course || Down_Moodle_ActivityType !== ActivityType.scorm) return true
  return !store.exists(
    sql`select 1 from ${Moodle_Chapter} where Moodle_ScormId = ${Down_Moodle_Activity} and IsDownloading`,
  )
}
