import type { LocalFeedback } from '@/records/progress'
import { fromDate, NULL_DATE_TIME } from '@/records/time'
import type { Person } from './content/people'

/** What the server keeps of one person's work at a quiz. */
export interface QuizWork {
  /** Chosen texts by question, of the attempt under way. */
  answers: Map<number, string>
  /** Those of the attempt that ended last. */
  ended: Map<number, string>
  answeredAt: string
  /** Right answers of each finished attempt. */
  scores: number[]
}

/** One person's own data. A restart brings the sample data back. */
export class Trainee {
  readonly courses: Set<number>
  roles: readonly string[]
  enrolledAt = '2026-11-02 08:00:00'
  readonly learned = new Set<number>()
  readonly feedback = new Map<number, LocalFeedback[][]>()
  /** The uploaded attempts that were taken: a phone that did not hear of it sends them again. */
  readonly uploads = new Set<string>()
  /** Ends with the last of the quiz answers that the server is at work on. */
  submitting: Promise<unknown> = Promise.resolve()
  private readonly quizzes = new Map<number, QuizWork>()

  constructor(readonly person: Person) {
    this.courses = new Set(person.courses)
    this.roles = person.roles
  }

  get id() {
    return this.person.id
  }

  /** The time is a whole second, so the next one is given: a phone that refreshed within this second sees the change. */
  enrolmentsChanged() {
    this.enrolledAt = fromDate(new Date(Date.now() + 1000))
  }

  at(quizId: number): QuizWork {
    const work = this.quizzes.get(quizId) ?? {
      answers: new Map(),
      ended: new Map(),
      answeredAt: NULL_DATE_TIME,
      scores: [],
    }
    this.quizzes.set(quizId, work)
    return work
  }
}
