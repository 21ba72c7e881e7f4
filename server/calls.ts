import type { IncomingMessage, ServerResponse } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import { gzipSync } from 'node:zlib'
import type { Columns } from '@/records/columns'
import type { ServerAction } from '@/records/serverAction'
import { serverActions } from '@/records/serverActions'
import { handlers } from './actions'
import type { ActionName, Controls } from './controls'
import { decode, Refusal, readJson, sendCompressed, sendJson } from './http'
import type { Visit } from './visit'

const names = new Map(Object.entries(serverActions).map(([name, { path }]) => [`/${path}`, name as ActionName]))

/** Any of the declared actions, once its types no longer matter. */
interface AnyCall {
  action: ServerAction<Columns, Columns>
  handle: (inputs: Record<string, unknown>, visit: Visit) => Record<string, unknown>
}

const callOf = (name: ActionName) => ({ action: serverActions[name], handle: handlers[name] }) as unknown as AnyCall

export async function answerCall(
  path: string,
  request: IncomingMessage,
  response: ServerResponse,
  visit: Visit,
  controls: Controls,
) {
  const name = names.get(path)
  if (!name) throw new Refusal(404, 'There is no such action')
  const user = name === 'DoLogin' ? 0 : visit.trainee.id
  const { action, handle } = callOf(name)
  if (request.headers['x-action-version'] !== action.version) {
    throw new Refusal(400, 'This version of the app is out of date. Please close it and open it again.')
  }
  const inputs = decode(action.inputs, await readJson(request))
  const trouble = controls.meet({ action: name, inputs, user })
  const work = trouble.slowMs ? wait(trouble.slowMs, undefined, { ref: false }) : Promise.resolve()
  if (name === 'SubmitQuizAnswers') visit.trainee.submitting = visit.trainee.submitting.then(() => work)
  // A phone that has lost the line asks whether its hand-in has arrived, or sends all that belongs to it.
  if (['SubmitQuizAnswers', 'GetQuizData', 'SyncAllProgress'].includes(name)) await visit.trainee.submitting
  await work
  if (trouble.refuse !== undefined) throw new Refusal(400, trouble.refuse)
  if (trouble.fail) throw new Refusal(500, 'The server has a problem')
  const outputs = action.outputs.toWire(handle(inputs, visit))
  visit.sign()
  if (trouble.cutOff) cutOff(response, gzipSync(JSON.stringify(outputs)))
  // The sample measures the line by its size.
  else if (name === 'GetSampleImage') sendJson(response, 200, outputs)
  else sendCompressed(response, outputs)
}

function cutOff(response: ServerResponse, body: Buffer) {
  response.writeHead(200, {
    'Content-Type': 'application/json',
    'Content-Encoding': 'gzip',
    'Content-Length': body.length,
  })
  response.write(body.subarray(0, body.length / 2), () => response.destroy())
}
