import { messageOf, passOnPlatformFailure } from './errors'
import { serverAddress } from './serverAddress'

interface Line {
  readonly module: string
  readonly text: string
}

let waiting: Line[] = []

/** Lines for the server go out together and in the background: a failure there is nobody's failure. */
function server(module: string, text: string) {
  waiting.push({ module, text })
  if (waiting.length === 1) setTimeout(send, 500)
}

function send() {
  const lines = waiting
  waiting = []
  fetch(serverAddress('screenservices/log'), {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', 'X-Action-Version': '1' },
    body: JSON.stringify({ lines }),
    // What hangs would use up the browser's connections.
    signal: AbortSignal.timeout(5000),
  }).catch(() => {})
}

export const log = {
  trace: (module: string, text: string) => console.info(`${module}: ${text}`),
  error: (module: string, error: unknown) => console.error(`${module}: ${messageOf(error)}`, error),
  server,
}

/** What the work gives, or nothing when it fails in an ordinary way, which is only logged. */
export async function orLog<T>(module: string, work: Promise<T>): Promise<T | undefined> {
  try {
    return await work
  } catch (error) {
    passOnPlatformFailure(error)
    log.error(module, error)
  }
}
