/**
 * Prepares a package's launch page for one trainee: it goes on from where the trainee left, and talks to the app in
 * whose frame it runs. docs/service.md tells what a package has to keep to.
 */

interface Preparation {
  /** The place to start from, as the package gave it; empty for the beginning. */
  readonly state: string
  /** Where the page leads when the trainee leaves it. It gets the state and "true" or "false" for `done`. */
  readonly returnLink: string
}

/** One folder may stand before the name. */
const isPageBased = (launch: string) => launch.slice(launch.indexOf('/') + 1) === 'index.html'

export const prepareLaunchPage = (launch: string, page: string, preparation: Preparation): string =>
  isPageBased(launch) ? preparePages(page, preparation) : prepareSlides(page, preparation)

/** The text as it stands in a script inside a page, where "<" could end the script. */
const literal = (text: string) =>
  JSON.stringify(text).replace(/[<\u2028\u2029]/g, (sign) => `\\u${sign.charCodeAt(0).toString(16).padStart(4, '0')}`)

/** Steps of the page's own script; each takes what it needs as pieces of script. */
const tell = (message: string) => `parent.postMessage(${message}, location.origin)`
/** The frame remembers the place for a page that loads again. */
const keep = (state: string) => tell(`{ keep: frameElement.place = ${state} }`)
const placeFrom = (state: string) => `frameElement.place ?? ${literal(state)}`
const leave = (returnLink: string, state: string, isDone: string) =>
  tell(`{ leave: ${literal(`${returnLink}&html=`)} + encodeURIComponent(${state}) + '&done=' + (${isDone}) }`)
/** A foreign page that the package shows may ask, too, and is not heard. */
const whenAskedToLeave = (step: string) =>
  `addEventListener('message', ({ origin, data }) => {
  if (origin === location.origin && data === 'leave') { ${step} }
})`

/** The script comes first in the body, so that the package's player finds what it declares. */
function addScript(page: string, steps: string): string {
  const script = `<script>\n${steps}\n</script>`
  const body = /<body\b(?:"[^"]*"|'[^']*'|[^"'>])*>/i
  return body.test(page) ? page.replace(body, (tag) => tag + script) : script + page
}

/** Undefined where the page has no place to tell. */
const PAGE_STATE = '(() => { try { return compress(cache) } catch {} })()'
/** A lone figure of 100 in whatever the page reports; a plain number is none. */
const IS_DONE = `typeof CourseProgress === 'object' && JSON.stringify(Object.values(Object(CourseProgress))) === '[100]'`
const EXIT = 'function exit() {'

function preparePages(page: string, { state, returnLink }: Preparation): string {
  const leavePage = leave(returnLink, `${PAGE_STATE} ?? ''`, IS_DONE)
  const after: [marker: string, steps: string][] = [
    [EXIT, `${leavePage};`],
    // The page may bring its cache up to date only after the report.
    [
      'function setCourseProgress(courseProgress) {',
      `CourseProgress = courseProgress; setTimeout(() => ${keep(PAGE_STATE)});`,
    ],
    ["var reporting = 'completed-incomplete';", 'var CourseProgress = 0;'],
  ]
  const ready = after.reduce((text, [marker, steps]) => text.replaceAll(marker, () => `${marker} ${steps}`), page)
  const reachable = addScript(
    ready,
    `${whenAskedToLeave(page.includes(EXIT) ? 'exit()' : leavePage)}
addEventListener('visibilitychange', () => { if (document.hidden) ${keep(PAGE_STATE)} })`,
  )
  // The state comes last: whatever it says, nothing is put into it.
  return reachable.replaceAll('var cache = getLMSData();', () => `var cache = ${cacheFrom(state)};`)
}

/** A new edition may not understand the place that an older one gave. It begins from the start then. */
const cacheFrom = (state: string) =>
  `(() => { try { const place = ${placeFrom(state)}; return place && decompress(place) } catch {} })() || getLMSData()`

/** Whatever the player calls fails in its name, too. */
const IS_PLAYERS_FAULT = `(filename + error?.stack).includes('/app.min.js')`

/** A player that fails before its first step may not understand the place: the next opening begins from the start. */
const prepareSlides = (page: string, { state, returnLink }: Preparation): string =>
  addScript(
    page,
    `var savedSlides = ${placeFrom(state)};
var leaveSlides = (slides, isComplete) => ${leave(returnLink, 'slides', 'isComplete === true')};
{
  const opening = [savedSlides, false];
  let last = opening;
  var keepSlides = (slides, isComplete) => { last = [slides, isComplete]; ${keep('slides')} };
  addEventListener('error', ({ filename, error }) => { if (last === opening && ${IS_PLAYERS_FAULT}) last = ['', false] });
  ${whenAskedToLeave(`${keep('last[0]')}; leaveSlides(...last)`)};
}`,
  )
