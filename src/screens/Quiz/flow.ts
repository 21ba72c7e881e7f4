import { useRoute } from 'vue-router'
import type { QuizEntry } from '@/engine'
import type { CourseContext } from '@/shell/courseContext'
import { useIsHere } from '@/shell/here'
import { goTo, placeOf, replaceBy } from '@/shell/navigation'

/** What the screens of practices and tests hand on to each other. */
export interface QuizContext extends CourseContext {
  IsPracticeDownloading?: boolean
  IsTestDownloading?: boolean
  /** The quiz's short name, under the one or the other name. */
  Chno?: string
  ChNo?: string
  MoodleQuizId?: number
  UserAttemptId?: number
}

/** Which questions are shown: all, or those that stand so. */
export type QuestionFilter = 'all' | Exclude<QuizEntry['State'], 'page'>

const practice = {
  kind: 'practice',
  title: 'Practice',
  list: 'Course_Practice',
  chapter: 'Course_Practice_Chapter',
  question: 'Course_Practice_Chapter_Question',
  result: 'Course_Practice_Chapter_Result',
  topScores: 'Course_Practice_TopScores',
  filters: ['all', 'unanswered', 'correct', 'wrong'],
  retestAll: 'Are you sure you want to retake all the practice quizzes?',
  sending: 'Sending answers.please wait...',
  unsent: 'failed to sync answers try again',
} as const

const test = {
  kind: 'test',
  title: 'Test',
  list: 'Course_Test',
  chapter: 'Course_Test_Chapter',
  question: 'Course_Test_Chapter_Question',
  result: 'Course_Test_Chapter_Result',
  topScores: 'Course_Test_Chapter_TopScores',
  filters: ['all', 'unanswered', 'answered'],
  retestAll: 'Are you sure you want to retake all the test quizzes?',
  sending: 'Sending answers. Please wait...',
  unsent: 'failed to submit answers try again',
} as const

/**
 * Attempts that the trainee has just asked to hand in, for the screen of the result to do. `delete` tells whether it is one,
 * so each is handed in once. An address that is opened again, by Back, a reload or a link, finds none.
 */
export const toHandIn = new Set<number>()

/** The screens and texts of the kind of quiz that the address names, what to hand on to them, and the ways back. */
export function useQuizFlow(given: QuizContext) {
  const isHere = useIsHere()
  const flow = String(useRoute().name).startsWith(test.list) ? test : practice
  const label = given.Chno || given.ChNo || ''
  const context = {
    ...given,
    IsPracticeDownloading: given.IsPracticeDownloading ?? false,
    IsTestDownloading: given.IsTestDownloading ?? false,
    Chno: label,
    ChNo: label,
    MoodleQuizId: given.MoodleQuizId ?? 0,
    UserAttemptId: given.UserAttemptId ?? 0,
  }
  const course = { label: given.CourseTitle, to: placeOf('CourseDetail', context) }
  const list = { label: flow.title, to: placeOf(flow.list, context) }
  const chapter = { label, to: placeOf(flow.chapter, context) }
  const courses = { ...course, to: placeOf('Courses2', {}) }

  /** For a failed reading: the list takes the place of a quiz or attempt that is gone. */
  async function leave(error: unknown): Promise<undefined> {
    if (!(error instanceof Error && error.name === 'QuizGone')) throw error
    if (isHere()) await replaceBy(flow.list, context)
  }

  /** For a tap, which also hands in what has not ended yet. */
  function showResult() {
    toHandIn.add(context.UserAttemptId)
    return goTo(flow.result, context)
  }

  return {
    flow,
    context,
    leave,
    showResult,
    trails: {
      list: [course],
      chapter: [flow === test ? course : { ...course, to: list.to }, list],
      question: [list, chapter],
      result: flow === test ? [courses, { ...list, to: chapter.to }] : [courses, list, chapter],
    },
  }
}

export type QuizFlow = ReturnType<typeof useQuizFlow>

export const unansweredText = (count: number) =>
  count === 1 ? '1 question has no answer yet.' : `${count} questions have no answer yet.`

export const NOT_OFFLINE = 'This chapter contains a timed quiz. timed quizzes can only be taken when online.'

const REFUSALS = {
  restricted: 'not open to you now',
  timed: 'timed quizzes can only be taken when online',
  exhausted: 'it can be retaken when you are online again',
  missing: 'not on this phone',
}

export const refusalText = (refusal: keyof typeof REFUSALS) => REFUSALS[refusal]
