import { courses } from './courses'
import type { Handlers } from './handler'
import { packages } from './packages'
import { people } from './people'
import { progress } from './progress'

export const handlers: Handlers = { ...people, ...courses, ...packages, ...progress }
