import { append, openAccess } from './handles'
import { replacePack } from './pack'
import { UNPACKED } from './paths'
import { placeOf } from './places'
import { entriesOf, extractorOf } from './zip'

/**
 * Puts the archive's files in the place of all that the folder `Content` beside it holds, in one step. An archive that
 * is damaged, or that names a file outside the folder, changes nothing.
 */
export async function unpack(archivePath: string) {
  const source = await placeOf(archivePath)
  if (!source?.folder) throw new DOMException(`No archive at ${archivePath}`, 'NotFoundError')
  const archive = await openAccess(await source.folder.getFileHandle(source.name))
  try {
    const entries = entriesOf(archive)
    const extract = extractorOf(archive)
    const folder = await source.folder.getDirectoryHandle(UNPACKED, { create: true })
    await replacePack(folder, (data) =>
      entries.map((entry) => {
        const offset = data.getSize()
        extract(entry, (content) => append(data, content))
        return [entry.path, offset, entry.size]
      }),
    )
  } finally {
    archive.close()
  }
}
