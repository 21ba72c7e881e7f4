/*
 * Runs launch pages as prepareLaunchPage returns them inside a bare VM context, and checks what
 * they tell the app. `open` prepares a page, executes its inline scripts in order and collects the
 * messages posted to `parent`: `keep` carries a state to store, `leave` the address to return to.
 * Tests then call the page's functions with `run` or send it events with `fire`. A second load
 * gets a new context, so a later state can reach it only through the shared `frameElement`.
 */
import { createContext, runInContext } from 'node:vm'
import { describe, expect, it } from 'vitest'
import { prepareLaunchPage } from '@/player/launchPage'

const TITLE = "L'été: 100% & <Plus> #1+2"
/**
 * encodeURIComponent leaves the apostrophe of the title as it is, so this address would end a
 * single-quoted string in a script that held it unescaped.
 */
const LINK = `https://phone.test/TARVO/Course_Learn_Chapter?ChNo=1&CourseTitle=${encodeURIComponent(TITLE)}`
/** More than 20 kB of what means something in scripts, pages, addresses and replacements. */
const STATE = '</script><!-- \' " \\ $& $1 + & # % = | , ~ \u2028\u2029 é function exit() {\n'.repeat(500)

/** What the app sends when the trainee goes Back. */
const ASKED = { origin: 'https://phone.test', data: 'leave' }

/**
 * The functions stand one to a line because a test removes one with a pattern that runs to the
 * line's end. `compress` and `decompress` hand text through, so a returned state equals `cache`.
 */
const PAGES = `<!doctype html><body><script>
var reporting = 'completed-incomplete';
function getLMSData() { return 'the beginning' }
function compress(data) { return data }
function decompress(text) { return text }
function setCourseProgress(courseProgress) { }
function exit() { }
var cache = getLMSData();
</script>`

/**
 * Both attribute values contain `>`, so a search for the first one would cut the tag short.
 */
const BODY = `<body class="slides"
  data-any="a > b" data-other='"c" > d'>`
const SLIDES = `<!doctype html>
${BODY}
<script>var begun = savedSlides</script>`

/** The page in its frame, where its scripts run as they stand in it and the app hears what it says. */
function open(launch: string, source: string, state = '', frameElement = {}) {
  const page = prepareLaunchPage(launch, source, { state, returnLink: LINK })
  const heard: { leave?: string; keep?: string }[] = []
  const handlers = new Map<string, (event: object) => void>()
  const window = createContext({
    parent: { postMessage: (message: object) => heard.push(message) },
    location: { origin: 'https://phone.test' },
    addEventListener: (type: string, handler: () => void) => handlers.set(type, handler),
    // Deferred steps run at once, whatever delay is asked for, so their messages are in `heard`
    // when `run` or `fire` returns.
    setTimeout: (step: () => void) => step(),
    document: { hidden: true },
    frameElement,
  })
  const run = (script: string) => runInContext(script, window)
  // The match ends at the first closing tag, so a state that brought one unescaped would cut its
  // script in two, as in a browser.
  for (const [, script = ''] of page.matchAll(/<script>(.*?)<\/script>/gs)) {
    try {
      run(script)
    } catch {
      // A script that throws does not stop the next one; the page's error handler, if set by then,
      // hears of it.
      handlers.get('error')?.({})
    }
  }
  return {
    run,
    fire: (type: string, event: object = {}) => handlers.get(type)?.(event),
    kept: () => heard.findLast(({ keep }) => keep !== undefined)?.keep,
    loadAgain: () => open(launch, source, state, frameElement),
    // Reads the last message alone. When that is not a `leave`, the address `none:` has no
    // parameters and the result is an empty object.
    returned: () => Object.fromEntries(new URL(heard.at(-1)?.leave ?? 'none:').searchParams),
  }
}

describe('a page-based package', () => {
  const openPages = (state?: string, source = PAGES) => open('scormcontent/index.html', source, state)

  it('starts from the kept state, and hands it back unchanged', () => {
    expect(openPages().run('cache')).toBe('the beginning')
    const page = openPages(STATE)
    page.run('exit()')
    expect(page.returned()).toEqual({ ChNo: '1', CourseTitle: TITLE, html: STATE, done: 'false' })
  })

  // In these cases `done` needs one single figure that is the number 100, and the last report
  // decides: 100 followed by 50 gives false.
  it.each([
    ['nothing', '', 'false'],
    ['one figure of 100', 'setCourseProgress({ percent: 100 })', 'true'],
    ['a list of it', 'setCourseProgress([100])', 'true'],
    ['less', 'setCourseProgress({ percent: 99 })', 'false'],
    ['less in the end', 'setCourseProgress([100]); setCourseProgress([50])', 'false'],
    ['a plain number', 'setCourseProgress(100)', 'false'],
    ['several figures', 'setCourseProgress({ read: 100, heard: 100 })', 'false'],
    ['a text', 'setCourseProgress({ percent: "100" })', 'false'],
    ['null', 'setCourseProgress(null)', 'false'],
  ])('that reports %s: %s', (_, report, done) => {
    const page = openPages()
    page.run(`${report}; exit()`)
    expect(page.returned()).toMatchObject({ done })
  })

  it('tells its state at each report and when it is put aside, and leaves when asked to', () => {
    const page = openPages()
    page.run('cache = "s2"; setCourseProgress({ percent: 50 })')
    expect(page.kept()).toBe('s2')
    page.run('cache = "s3"')
    // Other data is ignored, so 's2' stays the last state kept although `cache` has moved on;
    // `ASKED` then brings out 's3', which no report had told.
    page.fire('message', { ...ASKED, data: 'something else' })
    expect(page.kept()).toBe('s2')
    page.fire('message', ASKED)
    expect(page.returned()).toMatchObject({ html: 's3' })
  })

  it.each([
    ['var reporting', 's2'],
    ['function setCourseProgress', 's2'],
    ['function exit', 's2'],
    ['var cache', undefined],
  ])('is reached by Back also where it lacks the line "%s"', (line, html) => {
    const page = openPages('s2', PAGES.replace(new RegExp(`${line}.*`), ''))
    page.fire('message', ASKED)
    // Read before `visibilitychange` is fired, because a later `keep` would be the last message
    // and hide the `leave`. Without `cache` there is no state to read, so `html` is empty and no
    // `keep` follows.
    expect(page.returned()).toMatchObject({ html: html ?? '', done: 'false' })
    page.fire('visibilitychange')
    expect(page.kept()).toBe(html)
  })

  it.each(['throw new Error()', 'return null'])(
    'begins from the start at a place that it cannot read: %s',
    (answer) => {
      const page = openPages('an old place', PAGES.replace('return text', answer))
      expect(page.run('cache')).toBe('the beginning')
    },
  )

  it('goes on at the latest place when it loads again', () => {
    for (const state of ['', 's1']) {
      const page = openPages(state)
      page.run('cache = "s2"; setCourseProgress({ percent: 50 })')
      // The second load is given the first `state` again, so 's2' must come from what the page
      // left on `frameElement`.
      expect(page.loadAgain().run('cache')).toBe('s2')
    }
  })
})

it.each([
  ['index.html', true],
  ['scormcontent/index.html', true],
  ['a/b/index.html', false],
  ['Index.html', false],
])('a package that is launched by %s is page-based: %s', (launch, isPageBased) => {
  // The source is the same in each case, so the launch path alone decides. `typeof` does not throw
  // where `savedSlides` was never declared.
  expect(open(launch, PAGES).run('typeof savedSlides')).toBe(isPageBased ? 'undefined' : 'string')
})

describe('a package of slides', () => {
  const openSlides = (state?: string) => open('story_html5.html', SLIDES, state)

  it('has its body tag whole, whatever its attributes say', () => {
    const page = prepareLaunchPage('story_html5.html', SLIDES, { state: '', returnLink: LINK })
    expect(page).toContain(`${BODY}<script>`)
  })

  it('finds the kept state before its player runs, and hands it back unchanged', () => {
    const page = openSlides(STATE)
    expect(page.run('begun')).toBe(STATE)
    page.run('leaveSlides(begun, true)')
    expect(page.returned()).toEqual({ ChNo: '1', CourseTitle: TITLE, html: STATE, done: 'true' })
  })

  it('leaves when asked to, with the last state that it told', () => {
    const page = openSlides('s1|s1')
    page.fire('message', ASKED)
    expect(page.returned()).toMatchObject({ html: 's1|s1', done: 'false' })
    page.run('keepSlides("s1,s2|s2", true)')
    expect(page.kept()).toBe('s1,s2|s2')
    page.fire('message', ASKED)
    expect(page.returned()).toMatchObject({ html: 's1,s2|s2', done: 'true' })
  })
  it('goes on at the latest place when it loads again', () => {
    const page = openSlides('s1|s1')
    page.run('keepSlides("s1,s2|s2", false)')
    expect(page.loadAgain().run('begun')).toBe('s1,s2|s2')
  })

  // A failure counts as the player's when `app.min.js` appears in the file name or in the error's
  // stack; a query behind the name makes no difference.
  it.each([
    ['its player', { filename: 'https://phone.test/lib/app.min.js?v=2', error: null }, ''],
    [
      'what its player calls',
      { filename: 'https://phone.test/sound.js', error: { stack: 'at /lib/app.min.js:1' } },
      '',
    ],
    ['something else', { filename: 'https://phone.test/sound.js', error: { stack: 'at /sound.js:1' } }, 'an old place'],
  ])(
    'begins from the start once its player has failed at a place, but not where it went on: %s',
    (_, failure, html) => {
      const failing = openSlides('an old place')
      failing.fire('error', failure)
      failing.fire('message', ASKED)
      expect(failing.kept()).toBe(html)
      expect(failing.returned()).toMatchObject({ html, done: 'false' })
      // A place told after the failure is valid again and must not be emptied by it.
      failing.run('keepSlides("s1|s1", false)')
      failing.fire('message', ASKED)
      expect(failing.returned()).toMatchObject({ html: 's1|s1' })
    },
  )
})
