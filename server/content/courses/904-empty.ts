import type { Course } from '../course'

/** A course whose author has only begun, for tests. Nobody is enrolled until they begin. */
export const empty: Course = { id: 904, name: 'Nothing Yet', instructor: 'Nobody', validFor: [12, 'months'] }
