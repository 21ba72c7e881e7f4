import { shallowRef } from 'vue'
import {
  createRouter,
  createWebHistory,
  type LocationQuery,
  type RouteComponent,
  type RouteRecordRaw,
} from 'vue-router'
import { engine } from '@/engine'
import { NotLoggedIn, NotRegistered } from '@/platform/errors'
import type { Column, Columns, Values } from '@/records/columns'
import { type Access, type Screen, screens } from './screens'

type ScreenName = keyof typeof screens
type ParametersOf<Name extends ScreenName> = Values<(typeof screens)[Name]['parameters']>
type Transition = 'SlideFromLeft' | 'Fade'

const HOME: ScreenName = 'Courses2'
const ROLES = ['TARVO_User', 'TARVO_User2']

/** How the next screen comes in. */
export const transition = shallowRef<Transition>('SlideFromLeft')

const files = import.meta.glob<RouteComponent>('../screens/*/*.vue', { import: 'default' })

function component(name: string, { flow }: Screen) {
  const load = files[`../screens/${flow}/${name}.vue`]
  if (!load) throw new Error(`No file for the screen ${flow}/${name}`)
  return load
}

function parameter(column: Column<unknown>, value: unknown): unknown {
  if (typeof value !== 'string') return column.initial
  return typeof column.initial === 'boolean' ? value === 'True' : column.fromWire(value)
}

/** Texts and numbers as they are, booleans as "True" and "False". */
const addressPart = (value: unknown) => (typeof value === 'boolean' ? (value ? 'True' : 'False') : String(value))

const parametersFrom = (columns: Columns, query: LocationQuery) =>
  Object.fromEntries(Object.entries(columns).map(([name, column]) => [name, parameter(column, query[name])]))

async function checkAccess(access: Access) {
  if (access === 'anyone') return
  const { id, roles } = await engine.user()
  if (!id) throw new NotLoggedIn()
  if (!roles.some((role) => ROLES.includes(role))) throw new NotRegistered('TARVO_User')
}

/** The screen for somebody who may not go on, if that is what the error says. */
export function refugeFrom(error: unknown): ScreenName | undefined {
  const name = error instanceof Error ? error.name : ''
  return name === 'NotLoggedIn' ? 'Login' : name === 'NotRegistered' ? 'InvalidPermissions' : undefined
}

async function admit(access: Access) {
  try {
    await checkAccess(access)
  } catch (error) {
    const name = refugeFrom(error)
    if (!name) throw error
    return { name }
  }
}

const routes = Object.entries<Screen>(screens).map(
  ([name, screen]): RouteRecordRaw => ({
    name,
    path: `/${name}`,
    component: component(name, screen),
    props: ({ query }) => parametersFrom(screen.parameters, query),
    meta: { flow: screen.flow },
    beforeEnter: () => admit(screen.access),
  }),
)

export const router = createRouter({
  history: createWebHistory('/TARVO/'),
  routes: [...routes, { path: '/:other(.*)*', redirect: { name: HOME } }],
})

/** Opens a screen, always a fresh one. */
export async function goTo<Name extends ScreenName>(
  name: Name,
  parameters: ParametersOf<Name>,
  entrance: Transition = 'SlideFromLeft',
) {
  transition.value = entrance
  const query = Object.fromEntries(Object.entries(parameters).map(([key, value]) => [key, addressPart(value)]))
  await router.push({ name, query })
}
