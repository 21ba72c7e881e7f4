import { TARVO_CreateOrUpdateMoodle_ScormProgress } from '@/localdb/learning'
import { ifThereIsRoom } from '@/platform/errors'
import { contentsOf, findFile, replacePage } from '@/platform/files/files'
import { addressOf, encoded, pathOf, unpackedIn } from '@/platform/files/paths'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { NO_BYTES } from '@/records/columns'
import { sql } from '@/records/sql'
import { Moodle_Chapter, UserScormProgress } from '@/records/tables'
import { isMine } from '@/stored/mine'
import { launchPathOf } from '@/stored/packageFolder'
import { prepareLaunchPage } from './launchPage'

/**
 * Each trainee has a launch page of their own for a package, which knows where they are in it. It takes the place of the
 * package's launch page when they open it.
 */

/** Only chapters whose package came onto the phone have its launch page. */
const playable = (courseId: number, scormId: number) =>
  sql`where Moodle_Course_Id = ${courseId} and Moodle_ScormId = ${scormId} and HTMLBInary is not null
      order by Name, Id`

const chapterOf = (courseId: number, scormId: number) => store.first(Moodle_Chapter, playable(courseId, scormId))

/** A trainee has one place in a package, in however many courses it stands. */
const keptFor = (scormId: number) =>
  store.first(UserScormProgress, sql`where ${isMine()} and Moodle_ScormId = ${scormId} order by Id`)

const encode = (text: string) => new TextEncoder().encode(text)

function keep(Moodle_CourseId: number, Moodle_ScormId: number, change: Partial<UserScormProgress>) {
  const row = { ...keptFor(Moodle_ScormId), Userid: session.userId(), Moodle_CourseId, Moodle_ScormId }
  TARVO_CreateOrUpdateMoodle_ScormProgress({ ...row, ...change })
}

/**
 * Keeps where the trainee is in a package, at every step: the page for it, which may be large, waits for its opening. The
 * course may have lost the chapter since the trainee opened it.
 */
export function KeepPackageState(courseId: number, scormId: number, State: string) {
  const isPlayable = store.exists(sql`select 1 from ${Moodle_Chapter} ${playable(courseId, scormId)}`)
  if (isPlayable || keptFor(scormId)) keep(courseId, scormId, { State, HtmlBinary: NO_BYTES })
}

/** The page as it was kept in this course, to which it leads back, or one for the kept place. */
function pageFor(chapter: Moodle_Chapter, returnLink: string): Uint8Array {
  const { Moodle_Course_Id, Moodle_ScormId, Launch, HTMLBInary } = chapter
  const { HtmlBinary, State: state, Moodle_CourseId } = keptFor(Moodle_ScormId) ?? UserScormProgress.initial
  if (HtmlBinary.length && Moodle_CourseId === Moodle_Course_Id) return HtmlBinary
  return encode(prepareLaunchPage(Launch, new TextDecoder().decode(HTMLBInary), { returnLink, state }))
}

/** Gets a package ready for the trainee, and returns the address to open; empty when it is not on the phone. */
export async function PreparePackage(courseId: number, scormId: number, returnLink: string): Promise<string> {
  const chapter = chapterOf(courseId, scormId)
  if (!chapter || !(await findFile(launchPathOf(chapter)))) return ''
  await replacePage(launchPathOf(chapter), pageFor(chapter, returnLink))
  // By this row, what is done in the package counts also when the course loses the chapter before the first step.
  if (!keptFor(scormId)) ifThereIsRoom(() => keep(courseId, scormId, {}))
  return encoded(addressOf(launchPathOf(chapter)))
}

/** How many sections a page shows, and how many of them as seen, by the classes that its player gives them. */
function sectionsOf(html: string) {
  const count = (text: string) => html.split(text).length - 1
  const inList = count('cs-listitem list-item')
  return inList
    ? { total: inList, done: count('cs-viewed') }
    : { total: count('pie-progress__pie'), done: count('pie-progress__check--completed') }
}

/**
 * Nobody calls it yet. Keeps a page as it is as the trainee's, with the count of its sections, and puts it in the
 * launch page's place.
 */
export async function SaveProgress(scormId: number, courseId: number, HTML: string) {
  const chapter = chapterOf(courseId, scormId)
  if (!chapter || !HTML || !(await contentsOf(pathOf(unpackedIn(chapter.Directory)))).length) return
  const HtmlBinary = encode(HTML)
  keep(courseId, scormId, { HtmlBinary, ...sectionsOf(HTML) })
  await replacePage(launchPathOf(chapter), HtmlBinary)
}
