import { unzipSync, zipSync } from 'fflate'
import { NO_BYTES } from '@/records/columns'
import { type ChapterPackage, packageOf, STORED } from './chapterPackage'

/** Belongs to no course: measurements ask for it by this id. */
export const BENCHMARK_PACKAGE = 999_001

const FILES = 2000
const FILE_SIZE = Math.ceil((100 * 1024 * 1024) / FILES)

/** A package of 100 MiB in 2,000 files. */
export function benchmarkPackage(): ChapterPackage {
  const sections = [{ title: 'A large package', text: ['It has 2,000 files, and this page shows none of them.'] }]
  const page = packageOf({ name: 'Benchmark', intro: '', sections }, NO_BYTES)
  const files = unzipSync(page.archive())
  const content = new Uint8Array(FILE_SIZE + FILES).map((_, index) => (index * index) >> 7)
  for (let number = Object.keys(files).length; number < FILES; number++) {
    files[`scormcontent/assets/${number}.bin`] = content.subarray(number, number + FILE_SIZE)
  }
  const archive = zipSync(files, STORED)
  return { ...page, size: archive.length, archive: () => archive }
}
