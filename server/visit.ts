import type { IncomingMessage, ServerResponse } from 'node:http'
import { Refusal } from './http'
import type { Service } from './service'
import type { Trainee } from './trainee'

const COOKIE = 'TARVO_Session'
const DAYS_30 = 30 * 24 * 60 * 60

/** One request to the service, and who makes it. */
export class Visit {
  private key: string

  constructor(
    readonly service: Service,
    private readonly request: IncomingMessage,
    private readonly response: ServerResponse,
  ) {
    this.key = new RegExp(`(?:^|; )${COOKIE}=([\\w-]+)`).exec(request.headers.cookie ?? '')?.[1] ?? ''
  }

  get catalogue() {
    return this.service.catalogue
  }

  get host() {
    return this.request.headers.host ?? ''
  }

  get visitor(): Trainee | undefined {
    return this.service.session(this.key)
  }

  /** The logged-in person. Without one the request is refused, and so is what a phone asks for somebody else. */
  get trainee(): Trainee {
    const { visitor } = this
    const asking = Number(this.request.headers['x-user-id'] ?? 0)
    if (!visitor || (asking && asking !== visitor.id)) throw new Refusal(401, 'Please log in')
    return visitor
  }

  logIn(trainee: Trainee) {
    this.service.endSession(this.key)
    this.key = this.service.openSession(trainee)
    this.setCookie(this.key, DAYS_30)
  }

  logOut() {
    this.service.endSession(this.key)
    this.setCookie('', 0)
  }

  /** Not every browser takes a secure cookie from `localhost`, where there is no HTTPS. */
  private setCookie(key: string, seconds: number) {
    const secure = /^localhost(:|$)/.test(this.host) ? '' : '; Secure'
    const attributes = `Max-Age=${seconds}; Path=/; HttpOnly; SameSite=Strict${secure}`
    this.response.setHeader('Set-Cookie', `${COOKIE}=${key}; ${attributes}`)
  }

  /** Tells the client who is logged in, in the header of every answer. */
  sign() {
    const { visitor } = this
    if (visitor) this.response.setHeader('X-User', JSON.stringify({ id: visitor.id, roles: visitor.roles }))
    else this.response.removeHeader('X-User')
  }
}
