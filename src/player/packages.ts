import { isMine } from '@/coreservices/mine'
import { TARVO_CreateOrUpdateMoodle_ScormProgress } from '@/localdb/learning'
import { findFile, replaceFile } from '@/platform/files/files'
import { pathOf } from '@/platform/files/paths'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { Moodle_Chapter, UserScormProgress } from '@/records/tables'
import { prepareLaunchPage } from './launchPage'

/**
 * Each trainee has a launch page of their own for a package, which knows where they are in it. It takes the place of the
 * package's launch page when they open it.
 */

/** Only chapters whose package came onto the phone have its launch page. */
const chapterOf = (courseId: number, scormId: number) =>
  store.first(
    Moodle_Chapter,
    sql`where Moodle_Course_Id = ${courseId} and Moodle_ScormId = ${scormId} and HTMLBInary is not null
        order by Name, Id`,
  )

/** A trainee has one place in a package, in however many courses it stands. */
const keptFor = (scormId: number) =>
  store.first(UserScormProgress, sql`where ${isMine()} and Moodle_ScormId = ${scormId} order by Id`)

const encode = (text: string) => new TextEncoder().encode(text)

function keep(chapter: Moodle_Chapter, change: Partial<UserScormProgress>) {
  const { Moodle_ScormId, Moodle_Course_Id: Moodle_CourseId } = chapter
  const Userid = session.userId()
  TARVO_CreateOrUpdateMoodle_ScormProgress({
    ...keptFor(Moodle_ScormId),
    Userid,
    Moodle_CourseId,
    Moodle_ScormId,
    ...change,
  })
}

function pageOf({ Launch, HTMLBInary }: Moodle_Chapter, returnLink: string, state: string) {
  return encode(prepareLaunchPage(Launch, new TextDecoder().decode(HTMLBInary), { returnLink, state }))
}

/** Keeps where the trainee is in a package. */
export function KeepPackageState(courseId: number, scormId: number, returnLink: string, State: string) {
  const chapter = chapterOf(courseId, scormId)
  if (chapter) keep(chapter, { State, HtmlBinary: pageOf(chapter, returnLink, State) })
}

/** Empty when the package has left the phone. */
async function launchAddress({ Directory, Launch }: Moodle_Chapter): Promise<string> {
  const address = `${Directory}Content/${Launch}`
  return (await findFile(pathOf(address))) ? address : ''
}

/** The page as it was kept, or one for the kept place. */
function pageFor(chapter: Moodle_Chapter, returnLink: string): Uint8Array {
  const { HtmlBinary, State } = keptFor(chapter.Moodle_ScormId) ?? UserScormProgress.initial
  if (HtmlBinary.length) return HtmlBinary
  const page = pageOf(chapter, returnLink, State)
  keep(chapter, { HtmlBinary: page })
  return page
}

/** Gets a package ready for the trainee, and returns the address to open; empty when it is not on the phone. */
export async function PreparePackage(courseId: number, scormId: number, returnLink: string): Promise<string> {
  const chapter = chapterOf(courseId, scormId)
  const address = chapter && (await launchAddress(chapter))
  if (!address) return ''
  await replaceFile(pathOf(address), pageFor(chapter, returnLink))
  return address
}

/** How many sections a page shows, and how many of them as seen, by the classes that its player gives them. */
function sectionsOf(html: string) {
  const count = (text: string) => html.split(text).length - 1
  const inList = count('cs-listitem list-item')
  return inList
    ? { total: inList, done: count('cs-viewed') }
    : { total: count('pie-progress__pie'), done: count('pie-progress__check--completed') }
}

/** Keeps a page as it is as the trainee's, with the count of its sections, and puts it in the launch page's place. */
export async function SaveProgress(scormId: number, courseId: number, HTML: string) {
  const chapter = chapterOf(courseId, scormId)
  const address = chapter && (await launchAddress(chapter))
  if (!address || !HTML) return
  const HtmlBinary = encode(HTML)
  keep(chapter, { HtmlBinary, ...sectionsOf(HTML) })
  await replaceFile(pathOf(address), HtmlBinary)
}
