import { contentsOf, deleteFolder } from '@/platform/files/files'
import { pathOf, unpackedIn } from '@/platform/files/paths'
import { log } from '@/platform/log'
import { store } from '@/platform/store'
import { type Sql, sql } from '@/records/sql'
import { Moodle_Chapter } from '@/records/tables'

/** Where the unpacked learning packages stand on the phone: a folder for each, with its files in "Content". */
const PACKAGES = 'TARVO/SCORM/'

/** The path below a storage, as files are saved. */
export const packagePath = (name: string) => `${PACKAGES}${name}`
export const packageFolder = (name: string) => `internal/${packagePath(name)}`

/** Where the page stands that opens a chapter's package. */
export const launchPathOf = ({ Directory, Launch }: Pick<Moodle_Chapter, 'Directory' | 'Launch'>) =>
  pathOf(`${unpackedIn(Directory)}/${Launch}`)

/** The name of the package's folder in its address; empty where there is none. */
const packageNameOf = (directory: string) =>
  directory.includes('SCORM') ? directory.slice(directory.indexOf('SCORM') + 'SCORM'.length).replaceAll('/', '') : ''

const packagesOf = (chapters: Sql) =>
  new Set(
    store
      .rows(sql`select distinct Directory from ${Moodle_Chapter} ${chapters}`)
      .map(([text]) => packageNameOf(`${text}`)),
  )

/**
 * Deletes the course's packages that no other course uses. One that cannot be deleted now goes at a later start. Returns
 * the names of the course's packages.
 */
export async function DeletePackagesOf(courseId: number): Promise<string[]> {
  const others = packagesOf(sql`where Moodle_Course_Id is not ${courseId}`)
  const names = [...packagesOf(sql`where Moodle_Course_Id = ${courseId}`)]
  for (const name of names) {
    if (!name || others.has(name)) continue
    await deleteFolder(packageFolder(name)).catch((error) => log.error('DeletePackagesOf', error))
  }
  return names
}

/** Deletes what no chapter names: the app was closed in the middle, or the server has taken the chapter away. */
export async function DeleteStrayPackages() {
  const named = packagesOf(sql``)
  for (const name of await contentsOf(packageFolder(''))) if (!named.has(name)) await deleteFolder(packageFolder(name))
}

/** Makes room where nothing else can: the largest package goes, since it can be fetched again. False where there is none. */
export async function DeleteLargestPackage(): Promise<boolean> {
  for (const name of packagesOf(sql`group by Directory order by max(FileSize) desc`)) {
    if (!name || !(await contentsOf(packageFolder(name))).length) continue
    await deleteFolder(packageFolder(name))
    return true
  }
  return false
}
