import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { answerCall } from './calls'
import { Controls, control } from './controls'
import { Refusal, readJson, sendError, sendJson } from './http'
import { type LogLine, readLines } from './log'
import { Service } from './service'
import { sendFile } from './staticFiles'
import { Visit } from './visit'

export interface Options {
  /** 0 takes any free one. */
  port: number
  /** The built client. */
  clientFolder: string
  /** Opens the controls to other processes. */
  controls?: boolean
  onLog?: (line: LogLine) => void
}

const CLIENT = '/TARVO/'
const SERVICE = '/screenservices/'
const CONTROLS = '/training/'

/** Starts a server with everything of its own: several can run side by side. */
export async function startServer({ port, clientFolder, controls: isControlled, onLog }: Options) {
  const service = new Service()
  const controls = new Controls(service)

  async function answer(path: string, request: IncomingMessage, response: ServerResponse) {
    if (path.startsWith(SERVICE)) return answerService(path, request, response)
    if (isControlled && path.startsWith(CONTROLS)) {
      // Browsers name the page that sends something, and any page of any site could.
      if (request.headers.origin) throw new Refusal(403, 'The controls are not for web pages')
      const result = control(controls, path.slice(CONTROLS.length), await readJson(request))
      return sendJson(response, 200, result ?? null)
    }
    if (request.method !== 'GET' && request.method !== 'HEAD') throw new Refusal(405, 'This address can only be read')
    if (path.startsWith(CLIENT)) return sendFile(request, response, clientFolder, path.slice(CLIENT.length))
    if (path === '/' || `${path}/` === CLIENT) return response.writeHead(302, { Location: CLIENT }).end()
    throw new Refusal(404, 'There is nothing at this address')
  }

  async function answerService(path: string, request: IncomingMessage, response: ServerResponse) {
    const visit = new Visit(service, request, response)
    visit.sign()
    if (request.method !== 'POST') throw new Refusal(405, 'Actions are called with POST')
    // Browsers let no page of another site send this header.
    if (!request.headers['x-action-version']) throw new Refusal(400, 'The call does not name its version')
    if (path !== `${SERVICE}log`) return answerCall(path, request, response, visit, controls)
    const lines = readLines(await readJson(request), visit.visitor?.id ?? 0)
    service.writeLog(lines)
    if (onLog) lines.forEach(onLog)
    sendJson(response, 200, {})
  }

  const server = createServer((request, response) => {
    const path = (request.url ?? '/').replace(/\?.*/, '')
    answer(path, request, response).catch((error) => sendError(response, error))
  })
  // On a busy machine a call could meet its kept connection just as the server closes it.
  server.keepAliveTimeout = 0
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(port, resolve)
  })
  return {
    url: `http://localhost:${(server.address() as AddressInfo).port}`,
    controls,
    async close() {
      server.closeAllConnections()
      await new Promise((resolve) => server.close(resolve))
    },
  }
}

export type TrainingServer = Awaited<ReturnType<typeof startServer>>
