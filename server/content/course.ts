import type { ValidityRange } from '@/records/enumerations'

/**
 * What the author of a course writes. Texts of questions, choices and pages are markup. Ids follow from the course's
 * id and the place in each list: phones keep them, so new entries go to the end of their list.
 */
export interface Course {
  id: number
  name: string
  instructor: string
  validFor: [count: number, unit: keyof typeof ValidityRange]
  /** A course that is nothing but one test. */
  isSingleActivity?: boolean
  /** The server lets nobody download it. */
  isDownloadRefused?: boolean
  /** The tests open, and their questions can be had, only when every chapter has been learned. */
  isLearningFirst?: boolean
  chapters?: Chapter[]
  practices?: Quiz[]
  tests?: Quiz[]
  feedback?: FeedbackForm[]
}

export interface Activity {
  /** Unique within its course: rules name activities by it. */
  name: string
  /** Without a rule the activity is open to everybody. */
  opens?: Rule
}

export interface Chapter extends Activity {
  intro: string
  /** Pages to read, unless it says otherwise. */
  kind?: 'pages' | 'slides'
  sections: Section[]
  sound?: Sound
}

export interface Section {
  title: string
  /** Paragraphs. */
  text: string[]
  points?: string[]
  /** Name of a drawing in server/packages/pictures. */
  picture?: string
}

/** A machine to listen to. Most of a chapter's size is its sound. */
export interface Sound {
  caption: string
  seconds: number
  /** The pitch. */
  hertz: number
  beeps?: boolean
}

export interface Quiz extends Activity {
  /** Tenths of the questions that have to be right. */
  passingScore: number
  timeLimitSeconds?: number
  questions: Question[]
}

/** Without a right choice it is a page that only tells something. */
export interface Question {
  ask: string
  /** Name of a drawing in server/packages/pictures. */
  picture?: string
  right?: string
  wrong?: string[]
  /** Shown once a practice question is answered. */
  because?: string
}

export interface FeedbackForm extends Activity {
  items: FeedbackItem[]
  /** The closing page. */
  thanks: string
}

/** An item is answered by one of its choices, with a line, or with a longer text. */
export type FeedbackItem = { ask: string } & ({ choices: string[] } | { answer: 'textfield' | 'textarea' })

/** When an activity opens: all, any, not all or none of the conditions hold. */
export interface Rule {
  op: '&' | '|' | '!&' | '!|'
  c: (Condition | Rule)[]
}

export type Condition =
  | { type: 'completion'; activity: string; state: 'incomplete' | 'complete' | 'passed' | 'failed' }
  | { type: 'date'; d: '<' | '>='; t: number }
  | { type: 'grade'; activity: string; min?: number; max?: number }
  | { type: 'profile'; sf?: string; cf?: string; op: string; v?: string }

/** Opens when all of these are complete. */
export const after = (...activities: string[]): Rule => ({
  op: '&',
  c: activities.map((activity) => ({ type: 'completion', activity, state: 'complete' })),
})
