/*
 * Collects the courses, each defined in a module of its own, into one list. A new course needs
 * both an import and a place in the array.
 */
import type { Course } from '../course'
import { weightBalance } from './135-weight-balance'
import { rampSafety } from './501-ramp-safety'
import { dangerousGoods } from './502-dangerous-goods'
import { fireSafety } from './503-fire-safety'
import { deIcingCheck } from './504-de-icing-check'
import { passengerAssistance } from './505-passenger-assistance'
import { winterOperations } from './506-winter-operations'
import { groundPower } from './507-ground-power'
import { towTractor } from './508-tow-tractor'
import { benchmark } from './900-benchmark'
import { quizTrials } from './901-quiz-trials'
import { foulMarkup } from './902-foul-markup'
import { manyScripts } from './903-many-scripts'
import { empty } from './904-empty'

/**
 * Ids must differ from course to course, since modules.ts builds activity ids from them: the first
 * chapter of course 903 becomes 90301.
 */
export const courses: Course[] = [
  weightBalance,
  rampSafety,
  dangerousGoods,
  fireSafety,
  deIcingCheck,
  passengerAssistance,
  winterOperations,
  groundPower,
  towTractor,
  benchmark,
  quizTrials,
  foulMarkup,
  manyScripts,
  empty,
]
