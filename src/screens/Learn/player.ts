import { shallowRef, watch } from 'vue'
import { type ChapterPage, engine } from '@/engine'
import { log } from '@/platform/log'
import { handleError } from '@/shell/errors'
import { showMessage } from '@/shell/messages'
import { addressPart, replaceBy, replaceByLink } from '@/shell/navigation'
import { returned } from '@/shell/screens'
import { finish, onChapterWork } from './chapterWork'
import type { LearnContext } from './context'

export interface PlayerContext extends LearnContext {
  /** The chapter's name in short. */
  ChNo: string
  FromOverView: boolean
  ISFromSingle: boolean
  Moodle_scormId: number
  /** The state that a package has handed over, and "true" once all of it is done. */
  html: string
  done: string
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

/** Where a package leads when the trainee leaves it: to this screen. The package adds its state, and whether it is done. */
async function returnLink(context: PlayerContext): Promise<string> {
  const { ServerPath } = await engine.systemInfo()
  const query = RETURNED.map((key) => `${key}=${encodeURIComponent(addressPart(context[key]))}`)
  return `https://${ServerPath || location.host}/TARVO/Course_Learn_Chapter?${query.join('&')}`
}

/** Tells the server's log what a package handed over: of slides, those that were viewed, "|", and the last one. */
function logReturned(html: string, done: string) {
  const bar = html.indexOf('|')
  const viewed = bar < 0 ? html : html.slice(0, bar)
  log.server('html', html)
  log.server('current', viewed.replace(/,.*/s, ''))
  log.server('viewed', viewed)
  log.server('course', html.slice(bar + 1))
  if (done === 'true') log.server('done', 'done')
}

/** Until the service worker is at work, nothing answers the addresses of files on the phone. */
const isSetUp = async () =>
  navigator.serviceWorker.controller || (await navigator.serviceWorker.getRegistration())?.active

/** The chapter and its package, which is got ready, opened in a frame, and stores what it hands over. */
export function usePackage(props: PlayerContext, category: string) {
  const { Moodle_CourseId, Moodle_scormId } = props
  const chapter = shallowRef<ChapterPage>()
  /** Of the package at play. */
  const address = shallowRef('')
  let isOpening = false
  /** The package is got ready while the trainee looks at the chapter, so that it opens at the tap. */
  let preparation: Promise<string> | undefined

  const prepare = async () => engine.PreparePackage(Moodle_CourseId, Moodle_scormId, await returnLink(props))
  const keep = (state: string) => engine.KeepPackageState(Moodle_CourseId, Moodle_scormId, state)

  async function read() {
    chapter.value = await engine.ReadChapterPage(Moodle_CourseId, Moodle_scormId, category)
    if (chapter.value.IsThere && !address.value) preparation ??= prepare().catch(() => '')
  }

  /** What a package hands over is stored once, and then leaves the address, unless the trainee has gone on meanwhile. */
  async function takeReturned() {
    logReturned(props.html, props.done)
    if (props.html) await keep(props.html)
    if (props.done === 'true') finish(Moodle_CourseId, Moodle_scormId)
    const isHere = /[?&](html|done)=/.test(location.search)
    if (isHere) await replaceBy('Course_Learn_Chapter', { ...props, ...returned.initial })
  }

  /** Takes the package off the screen. That waits until what it handed over is stored, so that nobody goes on before. */
  async function show() {
    address.value = ''
    preparation = undefined
    await read()
  }
  watch(
    () => props.html || props.done,
    (isReturned) =>
      (isReturned ? takeReturned() : show()).catch((error) => {
        handleError(error)
        return show()
      }),
    { immediate: true },
  )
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

  /** Where the link cannot be followed, the package is closed all the same. */
  const leave = (link: string) => replaceByLink(link).catch(show)

  return { chapter, read, address, LinkOnClick, keep, leave }
}
