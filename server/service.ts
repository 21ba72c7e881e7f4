import { randomBytes } from 'node:crypto'
import { Catalogue } from './content/catalogue'
import { people } from './content/people'
import type { LogLine } from './log'
import { Trainee } from './trainee'

const LINES_KEPT = 1000

/** It takes long to make and never changes, so all servers of a process have the same one. */
const catalogue = new Catalogue()

/** Everything that one running server knows. */
export class Service {
  readonly catalogue = catalogue
  /** Chapters, quizzes and forms, by kind, whose results are not accepted. */
  readonly closed = new Map<number, readonly number[]>()
  private trainees = new Map<number, Trainee>()
  private sessions = new Map<string, Trainee>()
  private lines: LogLine[] = []

  constructor() {
    this.reset()
  }

  /** Back to the sample data, with nobody logged in. */
  reset() {
    this.trainees = new Map(people.map((person) => [person.id, new Trainee(person)]))
    this.sessions = new Map()
    this.lines = []
    this.closed.clear()
  }

  trainee = (id: number) => this.trainees.get(id)

  /** Phones send the code as a number, so it arrives without its leading zeros. */
  traineeWith(userName: string, password: string, code: string): Trainee | undefined {
    return [...this.trainees.values()].find(
      ({ person }) =>
        person.userName === userName &&
        person.password === password &&
        /^\d+$/.test(code) &&
        Number(person.code) === Number(code),
    )
  }

  isClosed = (kind: number, id: number) => this.closed.get(kind)?.includes(id) ?? false

  session = (key: string) => this.sessions.get(key)

  openSession(trainee: Trainee): string {
    const key = randomBytes(24).toString('base64url')
    this.sessions.set(key, trainee)
    return key
  }

  endSession(key: string) {
    this.sessions.delete(key)
  }

  log = () => this.lines

  writeLog(lines: LogLine[]) {
    this.lines = [...this.lines, ...lines].slice(-LINES_KEPT)
  }
}
