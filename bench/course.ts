import { subscribe, unsubscribe } from 'node:diagnostics_channel'
import type { IncomingMessage } from 'node:http'
import { serverActions } from '@/records/serverActions'
import { sql } from '@/records/sql'
import { TARVO_LocalUserCourse } from '@/records/tables'
import type { TrainingServer } from '../server/app'
import type { ActionName } from '../server/controls'
import { enterEngine } from '../tests/journeys/lab'
import { CREDENTIALS } from '../tests/support/credentials'
import type { Bench, Comparison } from './run'
import { compareTaps } from './taps'

const COURSE = 900
/** How long a phone waits for the answer to a small call over a good mobile connection. */
const CALL_MS = 100
const CALLS = 100
/** A download that never ends is measured, too. */
const LONGEST_MS = 120_000

const IS_DOWNLOADED = sql`select 1 from ${TARVO_LocalUserCourse} where Moodle_Course_Id = ${COURSE} and IsDownloaded`

function slowDown({ controls }: TrainingServer) {
  for (const action of Object.keys(serverActions)) {
    controls.trouble(action as ActionName, { slowMs: CALL_MS }, CALLS)
  }
}

/** For how long calls were under way during the steps: from the arrival of each to the last byte of its answer. */
async function timeInCalls<T>(steps: () => Promise<T>): Promise<{ result: T; inCalls: number }> {
  const underWay = new Set<IncomingMessage>()
  let inCalls = 0
  let since = 0
  const isCall = ({ url = '' }: IncomingMessage) => url.startsWith('/screenservices/') && !url.endsWith('/log')
  const begin = (message: unknown) => {
    const { request } = message as { request: IncomingMessage }
    if (!isCall(request)) return
    if (!underWay.size) since = performance.now()
    underWay.add(request)
  }
  const end = (message: unknown) => {
    if (underWay.delete((message as { request: IncomingMessage }).request) && !underWay.size) {
      inCalls += performance.now() - since
    }
  }
  subscribe('http.server.request.start', begin)
  subscribe('http.server.response.finish', end)
  const result = await steps()
  unsubscribe('http.server.request.start', begin)
  unsubscribe('http.server.response.finish', end)
  return { result, inCalls }
}

/** Downloads the course while a trainee taps on and on. Each tap asks the engine something and waits for the picture. */
const download = (page: Bench['page']) =>
  page.evaluate(
    async ([course, isDownloaded, longest]) => {
      const start = performance.now()
      const taps: number[] = []
      const started = engine.StartCourseDownload(course)
      for (let isThere = false; !isThere && performance.now() - start < longest; ) {
        const tap = performance.now()
        await engine.getdownloadStatus(course)
        isThere = (await engine.rows(isDownloaded)).length > 0
        await new Promise(requestAnimationFrame)
        taps.push(performance.now() - tap)
      }
      await started
      return { whole: performance.now() - start, taps }
    },
    [COURSE, IS_DOWNLOADED, LONGEST_MS] as const,
  )

/** A course of 60 chapters, 40 quizzes and 4,000 questions. */
export async function measureCourse({ page, server }: Bench): Promise<Comparison[]> {
  await enterEngine(page, server.url)
  await page.evaluate((credentials) => engine.DoLogin(credentials), CREDENTIALS[7])
  server.controls.enrol(7, COURSE)
  await page.evaluate(() => engine.RefreshCourseList())
  slowDown(server)
  const { result, inCalls } = await timeInCalls(() => download(page))
  const { whole, taps } = result
  return [
    {
      what: 'the phone’s own time in the download of a large course, against all of it',
      unit: 'ms',
      measured: [whole - inCalls],
      against: [whole],
      limit: 1 / 3,
    },
    compareTaps('meanwhile', taps),
  ]
}
