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

const isPageBased = (launch: string) => launch.slice(launch.lastIndexOf('/') + 1) === 'index.html'

export const prepareLaunchPage = (launch: string, page: string, preparation: Preparation): string =>
  isPageBased(launch) ? preparePages(page, preparation) : prepareSlides(page, preparation)

/** The text as it stands in a script inside a page, where "<" could end the script. */
const literal = (text: string) =>
  JSON.stringify(text).replace(/[<\u2028\u2029]/g, (sign) => `\\u${sign.charCodeAt(0).toString(16).padStart(4, '0')}`)

/** Steps of the page's own script; each takes what it needs as pieces of script. */
const tell = (message: string) => `parent.postMessage(${message}, location.origin)`
const keep = (state: string) => tell(`{ keep: ${state} }`)
const leave = (returnLink: string, state: string, isDone: string) =>
  tell(`{ leave: ${literal(`${returnLink}&html=`)} + encodeURIComponent(${state}) + '&done=' + (${isDone}) }`)
const whenAskedToLeave = (step: string) =>
  `addEventListener('message', ({ data }) => { if (data === 'leave') ${step} })`

const PAGE_STATE = 'compress(cache)'
/** A lone figure of 100 in whatever the page reports; a plain number is none. */
const IS_DONE = `typeof CourseProgress === 'object' && JSON.stringify(Object.values(Object(CourseProgress))) === '[100]'`

function preparePages(page: string, { state, returnLink }: Preparation): string {
  const after: [marker: string, steps: string][] = [
    ['function exit() {', `${leave(returnLink, PAGE_STATE, IS_DONE)};`],
    // The page may bring its cache up to date only after the report.
    [
      'function setCourseProgress(courseProgress) {',
      `CourseProgress = courseProgress; setTimeout(() => ${keep(PAGE_STATE)});`,
    ],
    [
      "var reporting = 'completed-incomplete';",
      `var CourseProgress = 0; ${whenAskedToLeave('exit()')};
addEventListener('visibilitychange', () => { if (document.hidden) ${keep(PAGE_STATE)} });`,
    ],
  ]
  const ready = after.reduce((text, [marker, steps]) => text.replaceAll(marker, () => `${marker} ${steps}`), page)
  // The state comes last: whatever it says, nothing is put into it.
  return state
    ? ready.replaceAll('var cache = getLMSData();', () => `var cache = decompress(${literal(state)});`)
    : ready
}

/** The script comes first in the body, so that the package's player finds what it declares. */
function prepareSlides(page: string, { state, returnLink }: Preparation): string {
  const script = `<script>
var savedSlides = ${literal(state)};
var leaveSlides = (slides, isComplete) => ${leave(returnLink, 'slides', 'isComplete === true')}
var keepSlides = (slides, isComplete) => { keepSlides.last = [slides, isComplete]; ${keep('slides')} };
${whenAskedToLeave('leaveSlides(...(keepSlides.last || [savedSlides, false]))')}
</script>`
  const body = /<body\b[^>]*>/i
  return body.test(page) ? page.replace(body, (tag) => tag + script) : script + page
}
