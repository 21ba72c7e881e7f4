/**
 * Failures of the platform itself (no session, a broken store) pass through every handler up to the common one. All
 * others are ordinary, and whoever asked deals with them. Between page and engine an error keeps its name but not its
 * class, so the names tell the kinds apart.
 */

export class NotLoggedIn extends Error {
  override name = 'NotLoggedIn'
  constructor() {
    super('Please log in')
  }
}

/** The server was not reached, did not answer in time, or refused. */
export class ServerFailure extends Error {
  override name = 'ServerFailure'
  constructor(
    message: string,
    /** The server was reached, and failed at this call. */
    readonly isAnswer = false,
  ) {
    super(message)
  }
}

/** Whether the server was reached, and did not do what it was asked for. */
export const isRefusal = (error: unknown) => error instanceof ServerFailure && error.isAnswer

export const PROBLEM = 'The server has a problem. Please try again later.'

/** For work that began before a login or logout, which may be that of the phone's only trainee. */
export const sessionChanged = () => new ServerFailure('You have logged in or out meanwhile. Please try again.')

/** Whoever waits for the engine's answer gets this, and the next one a new engine. */
export class EngineEnded extends Error {
  override name = 'EngineEnded'
  constructor() {
    super('The app was interrupted. Please try again.')
  }
}

/** The browser keeps nothing for this site: in a private window, or because it is too old. */
export class NoStorage extends Error {
  override name = 'NoStorage'
}

const PLATFORM_FAILURES = ['NotLoggedIn', 'SQLite3Error', 'EngineEnded']

/** Files, browsers and SQLite each say it in their way; SQLite cannot tell a full disk from a broken one. */
export const isStorageFull = (error: unknown) =>
  error instanceof Error && /storage is full|Quota ?Exceeded|SQLITE_(FULL|IOERR)/.test(`${error.name} ${error.message}`)

/** A full phone goes on without the step, which can wait until there is room. */
export function ifThereIsRoom(step: () => void) {
  try {
    step()
  } catch (error) {
    if (!isStorageFull(error)) throw error
  }
}

const isPlatformFailure = (error: unknown) =>
  error instanceof Error && (PLATFORM_FAILURES.includes(error.name) || isStorageFull(error))

export const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error))

/** For a handler of ordinary failures: lets those of the platform go on to the common handler. */
export function passOnPlatformFailure(error: unknown): void {
  if (isPlatformFailure(error)) throw error
}
