/*
 * Checks the learning packages from two sides. First the archives are unpacked and compared with
 * what their chapters and launch pages say; then chapters run in a real browser, inside a frame.
 * For that, open serves the unpacked files from memory, puts lines into the launch page that
 * report to the outer page, and returns functions that press buttons and read what was reported.
 * The state that one visit reports is put into the next, which has to go on from there.
 */
import { type Browser, chromium } from '@playwright/test'
import { unzipSync } from 'fflate'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import browserSettings from '../../playwright.config'
import { courses } from '../../server/content/courses'
import { publish } from '../../server/content/publish'
import { benchmarkId, benchmarkPackage } from '../../server/packages/benchmark'

const published = courses.map((course) => publish(course, new Uint8Array(9)))
const packages = new Map(published.flatMap(({ packages }) => [...packages]))
const packageOf = (scormId: number) => {
  const found = packages.get(scormId)
  if (!found) throw new Error(`No chapter ${scormId}`)
  return found
}

const players: Record<string, string> = {
  'scormcontent/index.html': 'scormcontent/lib/main.bundle.js',
  'story_html5.html': 'html5/lib/scripts/app.min.js',
}

test('every package is as large as its chapter says, and holds just what its page uses', () => {
  for (const { Name, Moodle_ScormId, Launch, FileSize } of published.flatMap(({ chapters }) => chapters)) {
    const archive = packageOf(Moodle_ScormId).archive()
    expect(archive.length, Name).toBe(FileSize)
    const files = unzipSync(archive)
    const page = new TextDecoder().decode(files[Launch])
    // Names in the page are relative to its own folder: lib/main.bundle.js in
    // scormcontent/index.html stands for scormcontent/lib/main.bundle.js. A page at the top, such
    // as story_html5.html, gives an empty folder.
    const folder = Launch.replace(/[^/]*$/, '')
    const used = new Set([...page.matchAll(/(?:src|href)="([^"]*)"/g)].map(([, name]) => folder + name))
    expect(used, Name).toContain(players[Launch])
    expect(Object.keys(files).sort(), Name).toEqual([Launch, ...used].sort())
  }
})

test('the package for measurements has 2,000 files and 100 MiB', () => {
  const { archive, launch } = benchmarkPackage(benchmarkId(100))
  const names = new Set<string>()
  // The filter notes each name and returns false, as the set that add returns is truthy. Nothing
  // is inflated, which spares unpacking 100 MiB.
  unzipSync(archive(), { filter: ({ name }) => !names.add(name) })
  expect(names.size).toBe(2000)
  expect(names).toContain(launch)
  expect(archive().length).toBeGreaterThanOrEqual(100 * 1024 * 1024)
})

describe('a chapter in a frame', () => {
  let browser: Browser
  beforeAll(async () => {
    browser = await chromium.launch(browserSettings.use?.launchOptions)
  })
  afterAll(() => browser.close())

  /** Opens the chapter as phones do, with their own player script and with lines put into the launch page. */
  async function open(scormId: number, lines: [marker: string, replacement: string][]) {
    const { archive, launch, player } = packageOf(scormId)
    const files = new Map(Object.entries(unzipSync(archive())).map(([name, bytes]) => [`/${name}`, Buffer.from(bytes)]))
    files.set(`/${players[launch]}`, Buffer.from(player))
    let page = files.get(`/${launch}`)?.toString() ?? ''
    for (const [marker, replacement] of lines) {
      // Two pieces mean that the marker stands in the page exactly once. If it were gone, replace
      // would change nothing and the chapter would run without the added line.
      expect(page.split(marker), marker).toHaveLength(2)
      // A function as replacement keeps dollar signs in the text from being read as patterns.
      page = page.replace(marker, () => replacement)
    }
    files.set(`/${launch}`, Buffer.from(page))
    // The frame has the same origin as this outer page, so its scripts may reach parent.left
    // directly.
    files.set('/', Buffer.from(`<script>left = []</script><iframe src="/${launch}" height="600"></iframe>`))
    const tab = await browser.newPage()
    await tab.route('**/*', (route) => {
      const { pathname } = new URL(route.request().url())
      const contentType = /html$|\/$/.test(pathname) ? 'text/html' : undefined
      return route.fulfill({ status: files.has(pathname) ? 200 : 404, body: files.get(pathname), contentType })
    })
    await tab.goto('http://phone.test/')
    const frame = tab.frameLocator('iframe')
    return {
      heading: () => frame.locator('h2:visible').allTextContents(),
      press: (name: string) => frame.getByRole('button', { name, exact: true }).click(),
      left: () => tab.evaluate('left'),
      count: (text: string) =>
        frame.locator('html').evaluate((html, text) => html.outerHTML.split(text).length - 1, text),
    }
  }

  // On exit, the state and the progress go to the outer page as one pair. A given state takes the
  // place of what getLMSData returns. It is put between single quotes, so it must not contain any.
  const pages = (state?: string): [string, string][] => [
    ['function exit() {', 'function exit() {parent.left.push([compress(cache), JSON.stringify(CourseProgress)]);'],
    [
      'function setCourseProgress(courseProgress) {',
      'function setCourseProgress(courseProgress) {CourseProgress = courseProgress;',
    ],
    ["var reporting = 'completed-incomplete';", "var reporting = 'completed-incomplete'; var CourseProgress = 0;"],
    ['var cache = getLMSData();', state ? `var cache = decompress('${state}');` : 'var cache = getLMSData();'],
  ]
  const slides = (state = ''): [string, string][] => [
    [
      '<body class="slides">',
      `<body class="slides"><script>savedSlides = '${state}'; leaveSlides = (...state) => parent.left.push(state)</script>`,
    ],
  ]

  test('of pages goes on where it was left, and is done when all has been seen', async () => {
    // Next twice and Back once lead from s1 over s3 to s2: three of four parts are seen, which
    // makes 75 percent, and s2 is where the second visit opens.
    const place = '{"seen":["s1","s2","s3"],"last":"s2"}'
    const first = await open(50101, pages())
    expect(await first.heading()).toEqual(['A workplace that moves'])
    await first.press('Next')
    await first.press('Next')
    await first.press('Back')
    await first.press('Exit lesson')
    expect(await first.left()).toEqual([[place, '{"percent":75}']])

    const second = await open(50101, pages(place))
    expect(await second.heading()).toEqual(['What hurts people here'])
    expect(await second.count('pie-progress__pie')).toBe(4)
    expect(await second.count('pie-progress__check--completed')).toBe(3)
    await second.press('Next')
    await second.press('Next')
    await second.press('Finish')
    expect(await second.left()).toEqual([['{"seen":["s1","s2","s3","s4"],"last":"s4"}', '{"percent":100}']])
  })

  test('of slides does so, too', async () => {
    const first = await open(50301, slides())
    await first.press('Next')
    await first.press('Save progress')
    // Before the bar are the slides seen, after it the last one; false says that the third is
    // still to be seen.
    expect(await first.left()).toEqual([['s1,s2|s2', false]])

    const second = await open(50301, slides('s1,s2|s2'))
    expect(await second.heading()).toEqual(['The first three minutes'])
    expect(await second.count('cs-listitem list-item')).toBe(3)
    expect(await second.count('cs-viewed')).toBe(2)
    await second.press('Next')
    await second.press('Finish')
    expect(await second.left()).toEqual([['s1,s2,s3|s3', true]])
  })
})
