import { type Columns, type RecordColumn, record, type Values } from './columns'

/** One call to the server: where it goes, what it takes and gives, and how long to wait for it. */
export interface ServerAction<Inputs extends Columns = Columns, Outputs extends Columns = Columns> {
  readonly path: string
  /** Tells the server which form of the action this client knows. */
  readonly version: string
  readonly inputs: RecordColumn<Inputs>
  readonly outputs: RecordColumn<Outputs>
  readonly timeoutSeconds: number
}

export type InputsOf<A> = A extends ServerAction<infer I, Columns> ? Values<I> : never
export type OutputsOf<A> = A extends ServerAction<Columns, infer O> ? Values<O> : never

/** Downloads come one after another, so a line that is silent holds up all of them. */
const DEFAULT_TIMEOUT_SECONDS = 300

export function serverAction<I extends Columns, O extends Columns>(
  path: string,
  version: string,
  inputs: I,
  outputs: O,
  timeoutSeconds = DEFAULT_TIMEOUT_SECONDS,
): ServerAction<I, O> {
  return { path: `screenservices/${path}`, version, inputs: record(inputs), outputs: record(outputs), timeoutSeconds }
}
