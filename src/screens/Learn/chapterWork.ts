import { shallowRef, watch } from 'vue'
import { engine } from '@/engine'
import { NotLoggedIn, ServerFailure } from '@/platform/errors'
import { isCovered } from '@/platform/page/back'
import { online } from '@/platform/page/online'
import { isOfPickedChapters, readSyncUnit } from '@/records/syncUnit'
import { onSync, onWork } from '@/shell/engineEvents'
import { handleError, wordsFor } from '@/shell/errors'
import { showMessage } from '@/shell/messages'

/** How many reports of finished chapters have come to an end. A refusal takes the finish back. */
const reports = shallowRef(0)

/** Marks a chapter as finished. It is so at once; the report to the server may outlast the screen. */
export async function finish(MoodleCourseId: number, Moodle_ScormId: number) {
  await engine.ReadChapter(MoodleCourseId, Moodle_ScormId).catch(handleError)
  reports.value++
}

/** As `onWork`, and whenever chapters may have been finished. */
export function onChapterWork(handler: () => unknown) {
  watch(reports, handler)
  onWork(handler)
  onSync('syncError', ({ unit, message, isSessionEnded }) => {
    if (!isOfPickedChapters(readSyncUnit(unit))) return
    if (!isSessionEnded) showMessage(wordsFor(new ServerFailure(message)), 'error')
    // Whoever is in a package stays there: the next thing that needs the service says so.
    else if (!isCovered()) handleError(new NotLoggedIn())
  })
}

/** Goes on with the download of chapters once for each visit: what fails then is the trainee's to ask for. */
export function useContinuedDownload(courseId: number, category: string, read: () => unknown) {
  let isContinued = false
  async function goOn() {
    if (!online.value || isContinued) return
    isContinued = true
    await engine.ContinueChapters(courseId, category)
    await read()
  }
  watch(online, goOn, { immediate: true })
}
