import { ask } from '@/platform/page/connection'
import type { Api } from './api'

type Asked<F> = F extends (...args: infer Args) => infer Result ? (...args: Args) => Promise<Awaited<Result>> : never

/** The engine as the page sees it: each of its functions, answered across the line. */
export const engine = new Proxy({} as { [Name in keyof Api]: Asked<Api[Name]> }, {
  get:
    (_, name: string) =>
    (...args: unknown[]) =>
      ask(name, args),
})

export type { ChapterPage, Neighbour } from '@/pages/chapter'
export type { ChapterCategory, ListedChapter } from '@/pages/chapters'
export type { CourseEntry, CoursePage } from '@/pages/course'
export type { CourseList, ListedCourse } from '@/pages/courseList'
export type { FeedbackForm, FeedbackItem } from '@/pages/feedback'
export type { QuestionPage, QuizChoice } from '@/pages/question'
export type { QuizEntry, QuizPage } from '@/pages/quiz'
export type { QuizCard } from '@/pages/quizList'
export type { BestScores, QuizResult } from '@/pages/quizResult'
export type { QuizTime } from '@/progress/quizTime'
