import { onMounted, shallowRef } from 'vue'
import { type ChapterOverview, engine } from '@/engine'
import { log } from '@/platform/log'
import { useIsHere } from '@/shell/here'
import { showMessage } from '@/shell/messages'
import { addressPart, replaceBy } from '@/shell/navigation'
import { finish, onChapterWork } from './chapterWork'
import type { LearnContext } from './context'

export interface PlayerContext extends LearnContext {
  /** The chapter's name in short. */
  ChNo: string
  FromOverView: boolean
  ISFromSingle: boolean
  Moodle_scormId: number
}

const RETURNED = [
  'ChNo',
  'CourseTitle',
  'FromOverView',
  'Moodle_CourseId',
  'ISFromSingle',
  'Moodle_scormId',
  'IsTestEnabled',
  'IsFeedbackEnabled',
  'IsCourseDownloading',
] as const

/** A package that is left gives this link back, with its state in `html` and in `done` whether all of it is done. */
async function returnLink(context: PlayerContext): Promise<string> {
  const { ServerPath } = await engine.systemInfo()
  const query = RETURNED.map((key) => `${key}=${encodeURIComponent(addressPart(context[key]))}`)
  return `https://${ServerPath || location.host}/TARVO/Course_Learn_Chapter?${query.join('&')}`
}

/** Tells the server's log what a package handed over: of slides, those that were viewed, "|", and the last one. */
function logReturned(html: string, isDone: boolean) {
  const bar = html.indexOf('|')
  const viewed = bar < 0 ? html : html.slice(0, bar)
  log.server('html', html)
  log.server('current', viewed.replace(/,.*/s, ''))
  log.server('viewed', viewed)
  if (html) log.server('course', html.slice(bar + 1))
  if (isDone) log.server('done', 'done')
}

/** Until the service worker is at work, nothing answers the addresses of files on the phone. */
const isSetUp = async () =>
  navigator.serviceWorker.controller || (await navigator.serviceWorker.getRegistration())?.active

/** The chapter and its package, which is got ready, opened in a frame, and stores what it hands over. */
export function usePackage(props: PlayerContext, category: string) {
  const { Moodle_CourseId, Moodle_scormId } = props
  const isHere = useIsHere()
  const chapter = shallowRef<ChapterOverview>()
  /** Of the package at play. */
  const address = shallowRef('')
  let isOpening = false
  /** The package is got ready while the trainee looks at the chapter, so that it opens at the tap. */
  let preparation: Promise<string> | undefined

  const prepare = async () => engine.PreparePackage(Moodle_CourseId, Moodle_scormId, await returnLink(props))
  const keep = (state: string) => engine.KeepPackageState(Moodle_CourseId, Moodle_scormId, state)

  /** Whoever is in the package stays there, whatever comes or goes meanwhile. */
  async function read() {
    if (address.value) return
    const found = await engine.ReadChapterOverview(Moodle_CourseId, Moodle_scormId, category)
    // The course has left the phone, or never had this chapter. Its page tells what there is.
    if (!found) return isHere() && replaceBy('CourseDetail', props)
    chapter.value = found
    if (chapter.value.IsThere) preparation ??= prepare().catch(() => '')
  }

  /** Takes the package off the screen once what its link hands over is stored, so that nobody goes on before. */
  async function leave(link: string) {
    const handed = new URLSearchParams(link.slice(link.indexOf('?')))
    const html = handed.get('html') ?? ''
    const isDone = handed.get('done') === 'true'
    logReturned(html, isDone)
    if (isDone) finish(Moodle_CourseId, Moodle_scormId)
    try {
      if (html) await keep(html)
    } finally {
      address.value = ''
      preparation = undefined
      await read()
    }
  }
  onMounted(read)
  onChapterWork(read)

  async function open() {
    if (!(await isSetUp())) return showMessage('The app is still being set up. Please try again in a moment.')
    address.value = (await preparation) || (await prepare())
    if (address.value) await engine.ChapterViewed(Moodle_scormId)
    else await read()
  }

  async function LinkOnClick() {
    if (isOpening) return
    isOpening = true
    await open().finally(() => {
      isOpening = false
    })
  }

  return { chapter, read, address, LinkOnClick, keep, leave }
}
