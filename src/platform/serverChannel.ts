import type { Columns } from '@/records/columns'
import type { InputsOf, OutputsOf, ServerAction } from '@/records/serverAction'
import { messageOf, NotLoggedIn, PROBLEM, ServerFailure, sessionChanged } from './errors'
import { sieve, type Takers } from './largeAnswer'
import { log } from './log'
import { onNetworkChange } from './network'
import { serverAddress } from './serverAddress'
import { serviceClock } from './serviceClock'
import { readUser, session } from './session'
import { unlessEnded } from './waits'

// biome-ignore lint/suspicious/noExplicitAny: actions of all types meet here
type AnyAction = ServerAction<any, any>

type Call<A> =
  A extends ServerAction<infer I, Columns>
    ? keyof I extends never
      ? () => Promise<OutputsOf<A>>
      : (inputs: InputsOf<A>, signal?: AbortSignal, takers?: TakersFor<OutputsOf<A>>) => Promise<OutputsOf<A>>
    : never

/** Large bytes can be taken as they come, and are empty in the answer then. */
type TakersFor<Outputs> = { readonly [Name in keyof Outputs]?: (piece: Uint8Array) => void }

const waiting = new Set<AbortController>()

/** A call over a connection that is gone may never end by itself. */
onNetworkChange('offline', () => {
  for (const control of waiting) control.abort()
})

interface Answer {
  readonly status: number
  readonly text: string
  readonly user: string | null
}

/** Waits for the whole answer, until the time is up, the signal comes, or the connection is lost. */
async function post(action: AnyAction, inputs: unknown, signal?: AbortSignal, takers?: Takers): Promise<Answer> {
  const control = new AbortController()
  const end = () => control.abort()
  let isLate = false
  const timer = setTimeout(() => {
    isLate = true
    end()
  }, action.timeoutSeconds * 1000)
  signal?.addEventListener('abort', end)
  if (signal?.aborted) end()
  waiting.add(control)
  const hearTime = serviceClock.listen()
  try {
    const response = await fetch(serverAddress(action.path), {
      method: 'POST',
      headers: {
        'Content-Type': 'application/json',
        'X-Action-Version': action.version,
        // The session can be another's already: the answer to a login may have been lost.
        'X-User-Id': String(session.userId()),
      },
      body: JSON.stringify(inputs),
      signal: control.signal,
    })
    hearTime(response.headers.get('Date'))
    // An answer that is read as it comes ends by its silence, and may take its time on a poor line.
    if (takers && response.ok) clearTimeout(timer)
    const text = takers && response.ok && response.body ? sieve(response.body, takers) : response.text()
    // The stream of an answer does not always hear of the signal.
    return {
      status: response.status,
      text: await unlessEnded(control.signal, text),
      user: response.headers.get('X-User'),
    }
  } catch (error) {
    // Whoever takes a part of the answer has failures of another kind than a lost connection.
    if (takers && !control.signal.aborted && !(error instanceof TypeError)) {
      throw error instanceof SyntaxError ? unreadable(action, error) : error
    }
    const what = isLate ? 'The server did not answer in time' : 'The server could not be reached'
    throw new ServerFailure(`${what}. Please try again with a better network.`)
  } finally {
    // What nobody reads any more need not come.
    end()
    clearTimeout(timer)
    signal?.removeEventListener('abort', end)
    waiting.delete(control)
  }
}

/** The service's people read what is wrong. It may have done what it was asked for, so this is no refusal. */
function unreadable({ path }: AnyAction, error: unknown) {
  log.error(path, error)
  log.server(path, messageOf(error))
  return new ServerFailure(PROBLEM)
}

function messageIn(text: string): string | undefined {
  try {
    const { message } = JSON.parse(text)
    return typeof message === 'string' ? message : undefined
  } catch {
    return undefined
  }
}

function refusal({ status, text }: Answer, isSameSession: boolean): Error {
  if (status === 401 && isSameSession) return new NotLoggedIn()
  return new ServerFailure(messageIn(text) ?? PROBLEM, true)
}

async function call(action: AnyAction, inputs: object = {}, signal?: AbortSignal, takers?: Takers): Promise<unknown> {
  const generation = session.generation()
  const isSameSession = () => generation === session.generation()
  const answer = await post(action, action.inputs.toWire({ ...action.inputs.initial, ...inputs }), signal, takers)
  if (answer.status >= 400) throw refusal(answer, isSameSession())
  // Whoever waits would write one trainee's data as another's.
  if (!isSameSession()) throw sessionChanged()
  const { outputs, user } = read(action, answer)
  session.hear(user)
  return outputs
}

function read(action: AnyAction, { text, user }: Answer) {
  try {
    return { outputs: action.outputs.fromWire(JSON.parse(text)), user: user ? readUser(user) : undefined }
  } catch (error) {
    throw unreadable(action, error)
  }
}

/** A function for each declared action, which sends its inputs and gives its outputs or fails. */
export function callers<Actions extends Record<string, AnyAction>>(actions: Actions) {
  return Object.fromEntries(
    Object.entries(actions).map(([name, action]) => [
      name,
      (inputs?: object, signal?: AbortSignal, takers?: Takers) => call(action, inputs, signal, takers),
    ]),
  ) as { [Name in keyof Actions]: Call<Actions[Name]> }
}
