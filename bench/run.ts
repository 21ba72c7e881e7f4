/*
 * Builds the client and the lab once, then runs the measures one after another, each with a
 * server, a browser and an empty profile of its own. A measure gives back comparisons, and for
 * each the ratio of the two medians is held against its limit and printed. One miss makes the
 * whole run end with a failing exit code.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type BrowserContext, chromium, type Page } from '@playwright/test'
import browserSettings from '../playwright.config'
import type { TrainingServer } from '../server/app'
import buildClientAndLab, { LAB_CLIENT } from '../tests/lab/build'
import { startTrainingServer } from '../tests/support/trainingServer'
import { measureCourse } from './course'
import { measureFirstVisit } from './firstVisit'
import { measureLargePackages } from './largePackages'
import { measureManyCourses } from './manyCourses'
import { measureOpening } from './opening'
import { measurePlaying } from './playing'
import { measureQuiz } from './quiz'
import { measureStart } from './start'
import { measureStoring } from './storing'
import { measureUnpacking } from './unpacking'
import { measureUpload } from './upload'

/** What was measured against what, and how many times as much it may be. */
export interface Comparison {
  what: string
  unit: 'ms' | 'MiB'
  measured: number[]
  against: number[]
  limit: number
}

export interface Bench {
  phone: BrowserContext
  page: Page
  server: TrainingServer
}

/**
 * With an even count this takes the upper of the middle two: 1, 2, 3, 4 gives 3. No values give
 * NaN.
 */
const median = (values: number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN

function report({ what, unit, measured, against, limit }: Comparison) {
  const ratio = median(measured) / median(against)
  const figure = (values: number[]) => `${Number(median(values).toPrecision(3))} ${unit}`
  const figures = `${figure(measured)} against ${figure(against)}`
  // NaN is not at most anything, so a comparison without values counts as a miss.
  const isMet = ratio <= limit
  console.log(
    `${isMet ? 'ok  ' : 'MISS'} ${ratio.toFixed(2)} times (at most ${Number(limit.toFixed(2))})  ${what}: ${figures}`,
  )
  if (!isMet) process.exitCode = 1
}

await buildClientAndLab()
const { launchOptions, viewport } = browserSettings.use ?? {}
for (const measure of [
  measureStoring,
  measureFirstVisit,
  measureStart,
  measureOpening,
  measureUnpacking,
  measureLargePackages,
  measurePlaying,
  measureCourse,
  measureQuiz,
  measureManyCourses,
  measureUpload,
]) {
  const server = await startTrainingServer({ clientFolder: LAB_CLIENT })
  const folder = mkdtempSync(join(tmpdir(), 'bench-'))
  const phone = await chromium.launchPersistentContext(folder, { ...launchOptions, viewport })
  try {
    const comparisons = await measure({ phone, page: await phone.newPage(), server })
    comparisons.forEach(report)
  } finally {
    // The browser goes before its profile folder is deleted. Nothing catches an error here, so a
    // measure that throws ends the run after the tidying.
    await phone.close()
    await server.close()
    rmSync(folder, { recursive: true, force: true })
  }
}
