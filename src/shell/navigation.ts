import { shallowRef } from 'vue'
import {
  createRouter,
  createWebHistory,
  type LocationQuery,
  type RouteComponent,
  type RouteLocationNormalizedLoaded,
  type RouteRecordRaw,
  START_LOCATION,
} from 'vue-router'
import { engine } from '@/engine'
import { messageOf, NotLoggedIn } from '@/platform/errors'
import { log } from '@/platform/log'
import { closeTopLayer } from '@/platform/page/back'
import type { Column, Columns, Values } from '@/records/columns'
import { defaultTransition, homeModuleName } from './appDefinition'
import { guardFirstPage } from './firstPage'
import { dismissMessage } from './messages'
import { withOwnNames } from './names'
import { loadAnew } from './newVersion'
import { claimPackageStorage, isClaimed } from './packageStorage'
import { NotRegistered, requireRole } from './roles'
import { type Screen, screens } from './screens'

type ScreenName = keyof typeof screens
type ParametersOf<Name extends ScreenName> = Values<(typeof screens)[Name]['parameters']>
type Transition = 'SlideFromLeft' | 'SlideFromRight' | 'Fade'

const HOME: ScreenName = 'Courses2'

/** How the screen comes in. */
export const transition = shallowRef<Transition>('Fade')
/** The same of the next one. The first takes the place of the splash; links and Back have the usual way. */
let nextTransition: Transition = 'Fade'

/** Who is logged in, as the screen that is open found it. */
export const userId = shallowRef(0)

/** The server has ended the session of somebody who was logged in. */
export const isSessionEnded = shallowRef(false)

const hasDebugScreens = import.meta.env.VITE_DEBUG_SCREENS !== 'off'
// On a first visit the login form would wait behind the engine's files if it were not part of the first script.
const firstFiles = import.meta.glob<RouteComponent>('../screens/Common/*.vue', { import: 'default', eager: true })
const files = {
  ...import.meta.glob<RouteComponent>(['../screens/*/*.vue', '!../screens/{Common,Debug}/*'], { import: 'default' }),
  ...(hasDebugScreens ? import.meta.glob<RouteComponent>('../screens/Debug/*.vue', { import: 'default' }) : {}),
}

function component(name: string, { flow, file = `${flow}/${name}` }: Screen) {
  const path = `../screens/${file}.vue`
  const load = files[path]
  const screen = load ? () => load().catch(loadAnew) : firstFiles[path]
  if (!screen) throw new Error(`No file for the screen ${file}`)
  return screen
}

/** What an address lacks, or has no sense in it, has its default. */
function parameter(column: Column<unknown>, value: unknown): unknown {
  if (typeof column.initial === 'boolean') return value === 'True'
  try {
    return column.fromWire(value)
  } catch {
    return column.initial
  }
}

/** Texts and numbers as they are, booleans as "True" and "False". */
export const addressPart = (value: unknown) => (typeof value === 'boolean' ? (value ? 'True' : 'False') : String(value))

const parametersFrom = (columns: Columns, query: LocationQuery) =>
  Object.fromEntries(Object.entries(columns).map(([name, column]) => [name, parameter(column, query[name])]))

/** Tells one screen from another. */
export function keyOf({ name, fullPath, query }: RouteLocationNormalizedLoaded): string {
  const screen = screens[name as ScreenName]
  return screen ? JSON.stringify([name, parametersFrom(screen.parameters, query)]) : fullPath
}

/** Who is logged in, as the engine knows it. */
export async function readUser() {
  const user = await engine.user()
  userId.value = user.id
  if (user.id) claimPackageStorage(user.id)
  return user
}

/**
 * Nobody can be logged in yet, so the first screen need not wait for the engine to say so. Where another window has the app
 * open, it waits all the same: the engine tells what for.
 */
async function isFirstVisit() {
  try {
    // On a full phone, neither the storage nor the mark can be read. The locks are asked for at once: the engine takes some.
    const [{ held }] = await Promise.all([navigator.locks.query(), navigator.storage.getDirectory()])
    return !held?.length && !isClaimed()
  } catch {
    // A browser that keeps nothing may refuse either question. The engine finds the words for that.
    return false
  }
}

/** Where somebody is led who has no business at the screen. */
async function detourFrom({ access, flow, parameters }: Screen, isStart: boolean) {
  // An address inside a course comes from somebody who has been here, also where a killed browser has lost the mark.
  const isEntrance = isStart && !Object.keys(parameters).length
  const { id, roles } = isEntrance && (await isFirstVisit()) ? { id: 0, roles: [] } : await readUser()
  if (access === 'guest') return id && !isSessionEnded.value ? HOME : undefined
  try {
    if (!id) throw new NotLoggedIn()
    if (access !== 'user') requireRole(roles)
    return access === 'outsider' ? HOME : undefined
  } catch (error) {
    if (access === 'outsider' && error instanceof NotRegistered) return undefined
    log.trace(flow, messageOf(error))
    return error instanceof NotRegistered ? 'InvalidPermissions' : 'Login'
  }
}

const routes = Object.entries<Screen>(screens)
  .filter(([, { flow }]) => hasDebugScreens || flow !== 'Debug')
  .map(
    ([name, screen]): RouteRecordRaw => ({
      name,
      path: `/${name}`,
      component: component(name, screen),
      props: ({ meta }) => meta.parameters as object,
      meta: { flow: screen.flow },
      async beforeEnter(_to, from) {
        const detour = await detourFrom(screen, from === START_LOCATION)
        return detour ? { name: detour } : true
      },
    }),
  )

const history = createWebHistory(`/${homeModuleName}/`)
/** The step through the history that is being taken, if it is one. */
let step: 'back' | 'forward' | '' | undefined
history.listen((_to, _from, { direction }) => {
  step = direction
})

export const router = createRouter({
  history,
  routes: [...routes, { path: '/:other(.*)*', redirect: `/${HOME}` }],
})

router.beforeEach((to, from) => {
  const isForLayer = step === 'back' && closeTopLayer()
  to.meta.isFromOutside = from === START_LOCATION || step !== undefined
  step = undefined
  return !isForLayer || to.fullPath === from.fullPath
})
router.beforeResolve(async ({ name, query, meta }) => {
  const parameters = parametersFrom(screens[name as ScreenName].parameters, query)
  // The app leads only into courses on the trainee's list. A link, a bookmark or an old tab can name any other one, and the
  // history those of the trainee before.
  const isFromOutside = meta.isFromOutside && 'Moodle_CourseId' in parameters
  const courseId = Number(parameters.Moodle_CourseId)
  const needsCourse = courseId !== 0 || name !== 'Course_Learn_Chapter_Video'
  if (isFromOutside && needsCourse && !(await engine.IsCourseOpen(courseId))) return { name: HOME, replace: true }
  meta.parameters = await withOwnNames(parameters)
  return true
})
router.afterEach(() => {
  transition.value = nextTransition
  nextTransition = defaultTransition
  dismissMessage()
})
guardFirstPage(router, history)

/** A screen's address. Of the parameters it takes those that the screen has; what is empty needs no place in it. */
export function placeOf<Name extends ScreenName>(name: Name, parameters: ParametersOf<Name>) {
  const given: Record<string, unknown> = parameters
  const names = Object.keys(screens[name].parameters).filter((key) => given[key] !== '')
  return { name, query: Object.fromEntries(names.map((key) => [key, addressPart(given[key])])) }
}

/** Opens a screen, always a fresh one. */
export async function goTo<Name extends ScreenName>(
  name: Name,
  parameters: ParametersOf<Name>,
  entrance: Transition = defaultTransition,
) {
  nextTransition = entrance
  await router.push(placeOf(name, parameters))
}

/** As `goTo`, in the place of this screen: Back does not lead here again. */
export async function replaceBy<Name extends ScreenName>(
  name: Name,
  parameters: ParametersOf<Name>,
  entrance: Transition = 'Fade',
) {
  nextTransition = entrance
  await router.replace(placeOf(name, parameters))
}
