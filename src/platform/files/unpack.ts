import { append, openAccess } from './handles'
import type { PackedFile } from './pack'
import { unpackedIn } from './paths'
import { packInto, placeOf } from './places'
import { entriesOf, extractorOf } from './zip'

/**
 * Puts the archive's files in the place of all that `Content` in the folder holds, in one step. An archive that is
 * damaged, or that names a file outside the folder, changes nothing.
 */
export async function unpack(archivePath: string, folderPath: string) {
  const source = await placeOf(archivePath)
  if (!source?.folder) throw new DOMException(`No archive at ${archivePath}`, 'NotFoundError')
  const archive = await openAccess(await source.folder.getFileHandle(source.name))
  try {
    const entries = entriesOf(archive)
    const extract = extractorOf(archive)
    await packInto(unpackedIn(folderPath), async (data) => {
      const files: PackedFile[] = []
      for (const entry of entries) {
        files.push([entry.path, data.getSize(), entry.size])
        await extract(entry, (content) => append(data, content))
      }
      return files
    })
  } finally {
    archive.close()
  }
}
