import { TARVO_PracticeAnswers_createorUpdateALL, TARVO_PracticeQuestions_createorUpdateALL } from '@/localdb/practice'
import { TARVO_TestAnswers_createorUpdateALL, TARVO_TestQuestions_createorUpdateALL } from '@/localdb/tests'
import { type Sql, sql } from '@/records/sql'
import {
  Moodle_Answer_Practice,
  Moodle_Answer_Test,
  Moodle_Question_Practice,
  Moodle_Question_Test,
  Moodle_QuizChapter_Practice,
  Moodle_QuizChapter_Test,
} from '@/records/tables'
import { changePractice, changeTest } from './changes'
import { isMine } from './mine'

/** Where the quizzes of one kind stand. The columns are the same, but that a test has its user. */
export interface QuizKind {
  readonly IsTest: boolean
  readonly quizzes: typeof Moodle_QuizChapter_Practice
  readonly questions: typeof Moodle_Question_Practice
  readonly choices: typeof Moodle_Answer_Practice
  /** Practices are shared by all who use the phone; tests are each trainee's own. */
  readonly isShown: () => Sql
  readonly change: (MoodleQuizId: number, change: Partial<Moodle_QuizChapter_Practice>) => void
  readonly putQuestions: (rows: readonly Moodle_Question_Practice[]) => void
  readonly putChoices: (rows: readonly Moodle_Answer_Practice[]) => void
}

export const quizKinds = {
  practice: {
    IsTest: false,
    quizzes: Moodle_QuizChapter_Practice,
    questions: Moodle_Question_Practice,
    choices: Moodle_Answer_Practice,
    isShown: () => sql`true`,
    change: changePractice,
    putQuestions: TARVO_PracticeQuestions_createorUpdateALL,
    putChoices: TARVO_PracticeAnswers_createorUpdateALL,
  },
  test: {
    IsTest: true,
    quizzes: Moodle_QuizChapter_Test,
    questions: Moodle_Question_Test,
    choices: Moodle_Answer_Test,
    isShown: isMine,
    change: changeTest,
    putQuestions: TARVO_TestQuestions_createorUpdateALL,
    putChoices: TARVO_TestAnswers_createorUpdateALL,
  },
} satisfies Record<string, QuizKind>

/** Whether the question has choices, in a query that calls its row "question". */
export const hasChoices = ({ choices, isShown }: QuizKind) =>
  sql`exists(select 1 from ${choices} choice where choice.Moodle_QuestionId = question.Moodle_QuestionId and ${isShown()})`

export type QuizKindName = keyof typeof quizKinds
