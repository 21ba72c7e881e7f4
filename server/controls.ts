import type { LocalFeedback } from '@/records/progress'
import { serverActions } from '@/records/serverActions'
import { Refusal } from './http'
import type { LogLine } from './log'
import type { Service } from './service'

export type ActionName = keyof typeof serverActions

/** What goes wrong with a call. It may be slow and fail, too. */
export interface Trouble {
  slowMs?: number
  /** The server refuses with this message and does nothing. */
  refuse?: string
  /** The server breaks down and does nothing. */
  fail?: boolean
  /** The server does its work, but the connection ends in the middle of the answer. */
  cutOff?: boolean
}

export interface RecordedCall {
  action: ActionName
  inputs: Record<string, unknown>
  /** 0 is nobody. */
  user: number
}

const CALLS_KEPT = 10_000

/** How tests look into a running server and disturb it. */
export class Controls {
  private troubles: { action: ActionName; trouble: Trouble }[] = []
  private recorded: RecordedCall[] = []

  constructor(private readonly service: Service) {}

  /** The next calls of the action meet this trouble. */
  trouble(action: ActionName, trouble: Trouble, times = 1) {
    if (!Object.hasOwn(serverActions, action)) throw new Refusal(400, `There is no action ${action}`)
    for (let count = 0; count < times; count++) this.troubles.push({ action, trouble })
  }

  /** The calls that came, oldest first: all, or those of one action. */
  calls(action?: ActionName): RecordedCall[] {
    return this.recorded.filter((call) => action === undefined || call.action === action)
  }

  /** What phones wrote to the server's log. */
  log(): LogLine[] {
    return this.service.log()
  }

  /** The answers to a feedback form, one list for each time that the person sent it. */
  feedback(user: number, form: number): LocalFeedback[][] {
    return this.trainee(user).feedback.get(form) ?? []
  }

  /** The right answers in each attempt that the person has finished at a quiz. */
  scores(user: number, quiz: number): number[] {
    return this.trainee(user).at(quiz).scores
  }

  /** From now on the server accepts no results of these activities of a kind (`ActivityType`), and those of all others. */
  close(kind: number, ids: number[]) {
    this.service.closed.set(kind, ids)
  }

  enrol(user: number, course: number) {
    const trainee = this.trainee(user)
    trainee.courses.add(course)
    trainee.enrolmentsChanged()
  }

  unenrol(user: number, course: number) {
    const trainee = this.trainee(user)
    trainee.courses.delete(course)
    trainee.enrolmentsChanged()
  }

  /** Takes the place of all roles that the person has. */
  giveRoles(user: number, roles: string[]) {
    this.trainee(user).roles = roles
  }

  /** The sample data again, nobody logged in, no calls, no trouble. */
  reset() {
    this.service.reset()
    this.troubles = []
    this.recorded = []
  }

  /** Notes a call, and tells what shall go wrong with it. */
  meet(call: RecordedCall): Trouble {
    this.recorded.push(call)
    if (this.recorded.length > CALLS_KEPT) this.recorded.shift()
    const index = this.troubles.findIndex(({ action }) => action === call.action)
    return index < 0 ? {} : (this.troubles.splice(index, 1)[0]?.trouble ?? {})
  }

  private trainee(user: number) {
    const trainee = this.service.trainee(user)
    if (!trainee) throw new Refusal(400, `There is no user ${user}`)
    return trainee
  }
}

/** What another process may do, too: POST /training/ and the name, with a JSON list of what the function takes. */
const REMOTE = ['trouble', 'calls', 'log', 'feedback', 'scores', 'close', 'enrol', 'unenrol', 'reset'] as const
type Remote = (typeof REMOTE)[number]

export type RemoteControls = {
  [Name in Remote]: (...inputs: Parameters<Controls[Name]>) => Promise<ReturnType<Controls[Name]>>
}

export function control(controls: Controls, name: string, inputs: unknown): unknown {
  const known = REMOTE.find((remote) => remote === name)
  if (!known || !Array.isArray(inputs)) throw new Refusal(400, `Controls are ${REMOTE.join(', ')}, each with a list`)
  return (controls[known] as (...inputs: unknown[]) => unknown)(...inputs)
}
