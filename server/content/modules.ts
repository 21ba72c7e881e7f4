import { ActivityType } from '@/records/enumerations'
import { type Activity, after, type Condition, type Course, type Quiz, type Rule } from './course'

/** An activity's place on the learning server. */
export interface Module {
  ActivityTypeId: number
  /** Chapters, quizzes and forms are numbered apart: the same id can stand for one of each. */
  id: number
  /** Unique among all activities of all courses. */
  cmId: number
  gradeItemId: number
  /** In per cent; 0 where there is nothing to pass. */
  passingGrade: number
  opens?: Rule
}

export type Modules = ReadonlyMap<string, Module>

const FIRST_TEST = 51

/** A course's activities by name. */
export function modulesOf(course: Course): Modules {
  const numbered = (ActivityTypeId: number, first: number, activities: (Activity & Partial<Quiz>)[] = []) =>
    activities.map(({ name, opens, passingScore = 0 }, index): [string, Module] => {
      const number = first + index
      const cmId = course.id * 1000 + ActivityTypeId * 100 + number
      const ids = { id: course.id * 100 + number, cmId, gradeItemId: 1_000_000 + cmId }
      return [name, { ActivityTypeId, ...ids, passingGrade: passingScore * 10, opens }]
    })
  const tests = course.isLearningFirst
    ? course.tests?.map((test) => ({ opens: afterLearning(course), ...test }))
    : course.tests
  return new Map([
    ...numbered(ActivityType.scorm, 1, course.chapters),
    ...numbered(ActivityType.quiz, 1, course.practices),
    ...numbered(ActivityType.quiz, FIRST_TEST, tests),
    ...numbered(ActivityType.feedback, 1, course.feedback),
  ])
}

const afterLearning = ({ chapters = [] }: Course) => after(...chapters.map(({ name }) => name))

export function moduleOf(modules: Modules, name: string): Module {
  const module = modules.get(name)
  if (!module) throw new Error(`No activity "${name}" in this course`)
  return module
}

const STATES = ['incomplete', 'complete', 'passed', 'failed']

/** The rule as the learning server words it, with ids for the names of activities. */
export const ruleText = (rule: Rule, modules: Modules) => JSON.stringify({ ...wireNode(rule, modules), show: true })

function wireNode({ op, c }: Rule, modules: Modules): object {
  return { op, c: c.map((part) => ('c' in part ? wireNode(part, modules) : wireCondition(part, modules))) }
}

function wireCondition(condition: Condition, modules: Modules): object {
  switch (condition.type) {
    case 'completion':
      return {
        type: 'completion',
        cm: moduleOf(modules, condition.activity).cmId,
        e: STATES.indexOf(condition.state),
      }
    case 'grade': {
      const { activity, ...bounds } = condition
      return { ...bounds, id: moduleOf(modules, activity).gradeItemId }
    }
    default:
      return condition
  }
}
