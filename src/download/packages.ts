import { messageOf, passOnPlatformFailure } from '@/platform/errors'
import { tell } from '@/platform/events'
import { createFile, deleteFile, deleteFolder, makeFolder, readFile, replacePage } from '@/platform/files/files'
import { addressOf, namesIn, unpackedIn } from '@/platform/files/paths'
import { SaveFile2 } from '@/platform/files/saveFile'
import { unpack } from '@/platform/files/unpack'
import { log } from '@/platform/log'
import { isOnline } from '@/platform/network'
import { store } from '@/platform/store'
import { NO_BYTES } from '@/records/columns'
import type { OutputsOf } from '@/records/serverAction'
import type { serverActions } from '@/records/serverActions'
import { server } from '@/service/server'
import { changeChapter, changeLaunchPages } from '@/stored/changes'
import { ChapterDownloaded, ChapterDownloadedFail, ChapterDownloading } from '@/stored/downloadState'
import { packageFolder, packagePath } from '@/stored/packageFolder'
import { DOWNLOAD_LOG, logActivity } from './activityLog'
import { SetScormAsCurrentDownloading } from './currentCourse'
import { chapterOf, isLaunchable } from './presence'
import { walk } from './walk'

type Package = OutputsOf<(typeof serverActions)['GetScormContent']>

const STORY = 'story_html5.html'

/**
 * Brings one learning package onto the phone: unpacked, with the service's player script in place of its own. It leaves
 * the chapter marked as downloading. True when the package can be opened.
 */
export async function SyncScorm(Moodle_ScormId: number, signal?: AbortSignal): Promise<boolean> {
  const note = (activity: string) => logActivity(DOWNLOAD_LOG, Moodle_ScormId, activity)
  try {
    note('set scorm as downloading')
    SetScormAsCurrentDownloading(Moodle_ScormId)
    const content = await install(Moodle_ScormId, note, signal)
    note('original scorm.zip file deleted')
    return await fitIn(Moodle_ScormId, content)
  } catch (error) {
    passOnPlatformFailure(error)
    log.error('SyncUtils.SyncScorm', error)
    // A cancelled call fails like one whose connection is lost.
    log.server(DOWNLOAD_LOG, messageOf(signal?.reason ?? error))
    return false
  }
}

/** The names come from outside, and must stay inside the package's folder. */
function checkNames({ DirectoryName, FileName, Launch }: Package) {
  const isOneName = (text: string) => !text.includes('/') && namesIn(text)?.length === 1
  if (!isOneName(DirectoryName) || !isOneName(FileName) || !namesIn(Launch)) {
    throw new Error(`A package cannot be stored under the names "${DirectoryName}", "${FileName}", "${Launch}"`)
  }
}

/**
 * Fetches the package and unpacks it into its folder. The archive goes to the disk as it comes. The names may come last,
 * so it lies where no chapter has its package: should the app be killed, the next start deletes it.
 */
async function install(Moodle_ScormId: number, note: (text: string) => void, signal?: AbortSignal): Promise<Package> {
  const path = packageFolder(`arriving/${Moodle_ScormId}.zip`)
  try {
    const content = await receive(Moodle_ScormId, path, signal)
    note('scorm fetched from server')
    checkNames(content)
    if (!chapterOf(Moodle_ScormId)) throw new Error('The course has been removed')
    const folder = packageFolder(content.DirectoryName)
    await makeFolder(folder)
    note('directory to save scorm created')
    note('scormfile .zip is saved')
    log.server(`${DOWNLOAD_LOG}:save uri`, addressOf(path))
    // The old package stays until the whole archive has been looked at.
    await unpack(path, folder)
    note('scormfile.zip is unzipped')
    return content
  } finally {
    await deleteFile(path)
  }
}

/** Tells of each per cent of the package that has come, where its size is known. */
function progressOf(Moodle_ScormId: number) {
  const size = chapterOf(Moodle_ScormId)?.FileSize || Number.POSITIVE_INFINITY
  let received = 0
  let told = 0
  return (piece: Uint8Array) => {
    received += piece.length
    const ProgressPercentage = Math.min(Math.floor((received / size) * 100), 100)
    if (ProgressPercentage === told) return
    told = ProgressPercentage
    tell('ScormProgress', { ProgressValue: `${ProgressPercentage}%`, ProgressPercentage })
  }
}

async function receive(Moodle_ScormId: number, path: string, signal?: AbortSignal): Promise<Package> {
  const archive = await createFile(path)
  try {
    const showProgress = progressOf(Moodle_ScormId)
    const Binary = (piece: Uint8Array) => {
      archive.append(piece)
      showProgress(piece)
    }
    return await server.GetScormContent({ Moodle_ScormId }, signal, { Binary })
  } finally {
    archive.close()
  }
}

async function save(content: Uint8Array, name: string, path: string): Promise<string> {
  const { Uri, Error: failure } = await SaveFile2(content, name, path)
  if (!Uri) throw new Error(failure.ErrorMessage)
  return Uri
}

/** Makes what was unpacked a package of this phone. One that was not made so to the end would keep no progress. */
async function fitIn(scormId: number, content: Package): Promise<boolean> {
  try {
    if (content.createminJs.length) await replacePlayer(content)
    return await recordPackage(scormId, content)
  } catch (error) {
    await deleteFolder(unpackedIn(packageFolder(content.DirectoryName)))
    throw error
  }
}

async function replacePlayer({ DirectoryName, Launch, createminJs }: Package) {
  const [path, name] = Launch === STORY ? ['html5/lib/scripts', 'app.min.js'] : ['scormcontent/lib', 'main.bundle.js']
  log.server(DOWNLOAD_LOG, await save(createminJs, name, `${unpackedIn(packagePath(DirectoryName))}/${path}`))
}

async function recordPackage(scormId: number, { DirectoryName, Launch }: Package): Promise<boolean> {
  const folder = packageFolder(DirectoryName)
  const page = Launch || chapterOf(scormId)?.Launch || ''
  const path = `${unpackedIn(folder)}/${page}`
  const HTMLBInary = (await readFile(path)) ?? NO_BYTES
  // The trainees' own pages get their room now: later, the phone may have none.
  if (HTMLBInary.length) await replacePage(path, HTMLBInary)
  store.atomically(() => {
    changeChapter(scormId, { Launch: page, Directory: addressOf(`${folder}/`), HTMLBInary, IsViewed: false })
    // Trainees' own pages belong to the edition before. Their places in it stay, and go into new pages.
    changeLaunchPages(scormId, { HtmlBinary: NO_BYTES })
  })
  if (!chapterOf(scormId)) await deleteFolder(folder)
  return CheckScormIsLoaded(scormId)
}

export async function CheckScormIsLoaded(Moodle_ScormId: number): Promise<boolean> {
  const chapter = chapterOf(Moodle_ScormId)
  return chapter !== undefined && (await isLaunchable(chapter))
}

/** Fetches a chapter's package if it is not there. A cancel that came meanwhile decides on the chapter's state. */
async function fetchChapter(scormId: number, signal: AbortSignal): Promise<boolean> {
  const chapter = chapterOf(scormId)
  if (!chapter) return false
  if (await isLaunchable(chapter)) {
    ChapterDownloaded(scormId)
    return !chapter.IsDownloaded
  }
  ChapterDownloading(scormId)
  // An app that is killed now would else take the package for whole before it has the phone's player.
  changeChapter(scormId, { Directory: '' })
  if (!(await SyncScorm(scormId, signal))) {
    // Without a network it is only interrupted.
    if (isOnline()) ChapterDownloadedFail(scormId)
    throw new Error(`The chapter "${chapter.Name}" could not be fetched`)
  }
  if (chapterOf(scormId)?.IsDownloading) ChapterDownloaded(scormId)
  return true
}

/** The database gets its room before the packages take the phone's last, once for the whole slice: small packages come fast. */
export async function Sync_All_Scorm(scormIds: readonly number[], signal: AbortSignal) {
  store.keepReserve()
  return walk(signal.aborted ? [] : scormIds, fetchChapter, signal)
}
