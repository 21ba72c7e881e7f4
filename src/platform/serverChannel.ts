import type { Columns } from '@/records/columns'
import type { InputsOf, OutputsOf, ServerAction } from '@/records/serverAction'
import { messageOf, NotLoggedIn, ServerFailure } from './errors'
import { serverAddress } from './serverAddress'
import { session, type User } from './session'

// biome-ignore lint/suspicious/noExplicitAny: actions of all types meet here
type AnyAction = ServerAction<any, any>

type Call<A> =
  A extends ServerAction<infer I, Columns>
    ? keyof I extends never
      ? () => Promise<OutputsOf<A>>
      : (inputs: InputsOf<A>, signal?: AbortSignal) => Promise<OutputsOf<A>>
    : never

async function post(action: AnyAction, inputs: unknown, signal?: AbortSignal): Promise<Response> {
  const timeout = AbortSignal.timeout(action.timeoutSeconds * 1000)
  try {
    return await fetch(serverAddress(action.path), {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', 'X-Action-Version': action.version },
      body: JSON.stringify(inputs),
      signal: signal ? AbortSignal.any([timeout, signal]) : timeout,
    })
  } catch (error) {
    throw lost(error)
  }
}

function lost(error: unknown) {
  const isTimeout = error instanceof Error && error.name === 'TimeoutError'
  return new ServerFailure(isTimeout ? 'The server did not answer in time' : 'The server could not be reached')
}

async function refusal(response: Response, isSameSession: boolean): Promise<Error> {
  if (response.status === 401 && isSameSession) return new NotLoggedIn()
  const body = await response.json().catch(() => undefined)
  return new ServerFailure(typeof body?.message === 'string' ? body.message : `Server error ${response.status}`)
}

async function call(action: AnyAction, inputs: object = {}, signal?: AbortSignal): Promise<unknown> {
  const generation = session.generation()
  const isSameSession = () => generation === session.generation()
  const response = await post(action, action.inputs.toWire({ ...action.inputs.initial, ...inputs }), signal)
  if (!response.ok) throw await refusal(response, isSameSession())
  const text = await response.text().catch((error) => {
    throw lost(error)
  })
  // Whoever waits would write one trainee's data as another's.
  if (!isSameSession()) throw new ServerFailure('Another user has logged in meanwhile')
  let outputs: unknown
  try {
    outputs = action.outputs.fromWire(JSON.parse(text))
  } catch (error) {
    throw new ServerFailure(`The server's answer cannot be read: ${messageOf(error)}`)
  }
  const user = response.headers.get('X-User')
  if (user) session.become(JSON.parse(user) as User)
  return outputs
}

/** A function for each declared action, which sends its inputs and gives its outputs or fails. */
export function callers<Actions extends Record<string, AnyAction>>(actions: Actions) {
  return Object.fromEntries(
    Object.entries(actions).map(([name, action]) => [
      name,
      (inputs?: object, signal?: AbortSignal) => call(action, inputs, signal),
    ]),
  ) as { [Name in keyof Actions]: Call<Actions[Name]> }
}
