import { ActivityType } from '@/records/enumerations'
import { type Condition, Restriction, type RulePart } from '@/records/learningServer/rule'
import type { Module } from './content/modules'
import { decode, Refusal } from './http'
import type { Visit } from './visit'

/** Whether a rule lets the trainee in. It comes back from a phone, so it is read like all that comes from there. */
export function isMet(rule: string, visit: Visit): boolean {
  return !rule || holds(decode({ fromWire: () => Restriction.fromWire(JSON.parse(rule)) }, rule), visit)
}

function holds(part: RulePart, visit: Visit): boolean {
  if (part instanceof Error) throw new Refusal(400, part.message)
  if (!('C' in part)) return isTrue(part, visit)
  if (part.C.length === 0) return true
  const isTrueOf = (each: RulePart) => holds(each, visit)
  const isTogether = part.Op.endsWith('&') ? part.C.every(isTrueOf) : part.C.some(isTrueOf)
  return isTogether !== part.Op.startsWith('!')
}

function isTrue({ Type, Cm, E, T, D, Id, Min, Max }: Condition, visit: Visit): boolean {
  const { catalogue } = visit
  if (Type === 'completion') return statesOf(catalogue.module('cmId', Cm), visit).includes(E)
  if (Type === 'date') return Date.now() >= T * 1000 === (D === '>=')
  if (Type !== 'grade') throw new Refusal(400, `The training server cannot judge a condition of the type "${Type}"`)
  const grade = gradeIn(catalogue.module('gradeItemId', Id), visit)
  return grade !== undefined && grade >= Min && (!Max || grade <= Max)
}

const INCOMPLETE = 0
const COMPLETE = 1
const PASSED = 2
const FAILED = 3

function statesOf(module: Module | undefined, visit: Visit): number[] {
  const grade = gradeIn(module, visit)
  if (module && grade !== undefined) return [COMPLETE, grade >= module.passingGrade ? PASSED : FAILED]
  const { learned, feedback } = visit.trainee
  const done = module?.ActivityTypeId === ActivityType.scorm ? learned : feedback
  return [module && done.has(module.id) ? COMPLETE : INCOMPLETE]
}

/** The best result in a quiz, in per cent; none before the first attempt. */
function gradeIn(module: Module | undefined, { trainee, catalogue }: Visit): number | undefined {
  if (module?.ActivityTypeId !== ActivityType.quiz) return undefined
  const { scores } = trainee.at(module.id)
  const questions = catalogue.questions(module.id).filter(({ choices }) => choices.length)
  return scores.length ? (Math.max(...scores) * 100) / questions.length : undefined
}
