import { type Options, startServer } from '../../server/app'
import type { RemoteControls } from '../../server/controls'

/** A server of the test's own, at any free port. */
export const startTrainingServer = (options: Partial<Options> = {}) =>
  startServer({ port: 0, clientFolder: 'no client', ...options })

const plainFetch = globalThis.fetch

/** A fetch that keeps cookies, as a browser's does: one stands for one phone. It can take the place of the global one. */
export function phoneFetch(): typeof fetch {
  const cookies = new Map<string, string>()
  return async (address, init) => {
    const headers = new Headers(init?.headers)
    headers.set('Cookie', [...cookies].map(([name, value]) => `${name}=${value}`).join('; '))
    const response = await plainFetch(address, { ...init, headers })
    for (const cookie of response.headers.getSetCookie()) {
      const [, name = '', value = ''] = /^([^=]+)=([^;]*)/.exec(cookie) ?? []
      if (/Max-Age=0/.test(cookie)) cookies.delete(name)
      else cookies.set(name, value)
    }
    return response
  }
}

/** The controls of a server in another process, which was started with TRAINING_CONTROLS=1. */
export const remoteControls = (url: string) =>
  new Proxy({} as RemoteControls, {
    get:
      (_, name: string) =>
      async (...inputs: unknown[]) => {
        const response = await plainFetch(`${url}/training/${name}`, { method: 'POST', body: JSON.stringify(inputs) })
        const result = await response.json()
        if (!response.ok) throw new Error(result.message)
        return result
      },
  })
