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

export type { ChapterOverview, Neighbour } from '@/overviews/chapter'
export type { ChapterCategory, ListedChapter } from '@/overviews/chapters'
export type { CourseEntry, CourseOverview } from '@/overviews/course'
export type { CourseList, ListedCourse } from '@/overviews/courseList'
export type { FeedbackForm, FeedbackItem } from '@/overviews/feedback'
export type { QuestionOverview, QuizChoice } from '@/overviews/question'
export type { QuizEntry, QuizOverview } from '@/overviews/quiz'
export type { QuizCard } from '@/overviews/quizList'
export type { BestScores, QuizResult } from '@/overviews/quizResult'
export type { QuizTime } from '@/progress/quizTime'
