import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type BrowserContext, chromium, type Page } from '@playwright/test'
import buildClientAndLab, { LAB_CLIENT } from '../tests/lab/build'
import { startTrainingServer } from '../tests/support/trainingServer'
import { measureStart } from './start'
import { measureStoring } from './storing'

/** What was measured against what, and how many times as long it may take. */
export interface Comparison {
  what: string
  measured: number[]
  against: number[]
  limit: number
}

export interface Bench {
  phone: BrowserContext
  page: Page
  url: string
}

const median = (times: number[]) => times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)] ?? Number.NaN

function report({ what, measured, against, limit }: Comparison) {
  const ratio = median(measured) / median(against)
  const figures = `${median(measured).toFixed(0)} ms against ${median(against).toFixed(0)} ms`
  console.log(`${ratio <= limit ? 'ok  ' : 'SLOW'} ${ratio.toFixed(2)} times (at most ${limit})  ${what}: ${figures}`)
  if (ratio > limit) process.exitCode = 1
}

await buildClientAndLab()
const server = await startTrainingServer({ clientFolder: LAB_CLIENT })
const folder = mkdtempSync(join(tmpdir(), 'bench-'))
const executablePath = process.env.CHROMIUM ?? execFileSync('which', ['chromium'], { encoding: 'utf8' }).trim()
const phone = await chromium.launchPersistentContext(folder, { executablePath, viewport: { width: 390, height: 844 } })
const bench = { phone, page: await phone.newPage(), url: server.url }
try {
  for (const measure of [measureStoring, measureStart]) report(await measure(bench))
} finally {
  await phone.close()
  await server.close()
  rmSync(folder, { recursive: true, force: true })
}
