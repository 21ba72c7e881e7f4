/*
 * Builds packages of a chosen size for measurements: a real chapter package is unpacked, filled up
 * with generated files and packed again without compression.
 */
import { unzipSync, zipSync } from 'fflate'
import { NO_BYTES } from '@/records/columns'
import { type ChapterPackage, packageOf, STORED } from './chapterPackage'

/** Belong to no course: measurements ask for a package of so many MiB by this id. */
export const benchmarkId = (size: number) => 999_000 + size
/**
 * The limit itself stands for size 0 and does not count as one.
 */
export const isBenchmark = (id: number) => id > 999_000

const FILES_PER_MIB = 20
const FILE_SIZE = Math.ceil((1024 * 1024) / FILES_PER_MIB)

export function benchmarkPackage(id: number): ChapterPackage {
  const count = (id - benchmarkId(0)) * FILES_PER_MIB
  const sections = [
    { title: 'A large package', text: ['It has thousands of files, and this page shows none of them.'] },
  ]
  const page = packageOf({ name: 'Benchmark', intro: '', sections }, NO_BYTES)
  const files = unzipSync(page.archive())
  const content = new Uint8Array(FILE_SIZE + count).map((_, index) => (index * index) >> 7)
  for (let number = Object.keys(files).length; number < count; number++) {
    // Each file is a window one byte further along the same buffer, so nothing is copied here. 2
    // MiB means 40 files in all, the added ones 52429 bytes each.
    files[`scormcontent/assets/${number}.bin`] = content.subarray(number, number + FILE_SIZE)
  }
  const archive = zipSync(files, STORED)
  return { ...page, size: archive.length, archive: () => archive }
}
