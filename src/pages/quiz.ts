/*
 * Reads quizzes from the local store and shapes them into read-only objects for display: a
 * course's list, one attempt's questions, a single question, a result and the best scores. Each
 * reader turns the kind's name into its entry in quizKinds, which supplies the tables and tells
 * whether it is a test. The readers that take an attempt id first check through ownAttempt that it
 * belongs to the trainee, then ask openAttempt whether it can still be worked on. Questions come
 * from questionsIn, so numbering, states and counts rest on the same rows.
 */
import { isCourseDownloading } from '@/coreservices/downloadState'
import { isMine } from '@/coreservices/mine'
import { type QuizKind, type QuizKindName, quizKinds } from '@/coreservices/quizKinds'
import { systemInfo } from '@/coreservices/systemInfo'
import { isOnline } from '@/platform/network'
import { store } from '@/platform/store'
import { currentAttempt } from '@/progress/attempts'
import { isRestricted, type QuestionPlace, runningAttempt } from '@/progress/quizRun'
import {
  type AttemptQuestion,
  activityOf,
  deadlineOf,
  isOpen,
  isRight,
  openAttempt,
  type Quiz,
  QuizGone,
  questionsIn,
  quizOf,
} from '@/progress/quizzes'
import { forgetOfflineRetests, OFFLINE_RETESTS, type RetestRefusal, retestRefusal } from '@/progress/retest'
import { topScoresIn } from '@/progress/topScores'
import { NO_BYTES } from '@/records/columns'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { TARVO_Question_Feedback, TARVO_TopScores, UserAttempt } from '@/records/tables'
import { EvaluateQuiz, isQuizPassed, measureOf, passMark } from '@/rules/quizzes'

export interface QuizCard {
  readonly MoodleQuizId: number
  readonly Name: string
  readonly IsRestricted: boolean
  readonly IsPassed: boolean
  /** Of the current attempt. */
  readonly Correct: number
  /**
   * Counts questions with choices only, so it can be smaller than the number of entries that
   * ReadQuiz returns.
   */
  readonly Questions: number
  readonly Download: 'done' | 'running' | 'waiting' | 'none'
}

/** A course's quizzes of one kind, in their order. */
export function ReadQuizList(name: QuizKindName, MoodleCourseId: number): QuizCard[] {
  const kind = quizKinds[name]
  const quizzes = store.all(
    kind.quizzes,
    sql`where Moodle_Course_Id = ${MoodleCourseId} and ${kind.isShown()} order by "Order", Id`,
  )
  // One read serves all the quizzes of the list. Pages without choices are dropped here, so they
  // count neither as questions nor as right answers.
  const questions = questionsIn(
    kind,
    quizzes.map(({ Moodle_QuizId }) => Moodle_QuizId),
    store.numbers(sql`select Id from ${UserAttempt} where ${isMine()} and IsCurrentattempt`),
  ).filter(({ HasChoices }) => HasChoices)
  return quizzes.map((quiz) => {
    const own = questions.filter(({ Moodle_QuizId }) => Moodle_QuizId === quiz.Moodle_QuizId)
    return {
      MoodleQuizId: quiz.Moodle_QuizId,
      Name: quiz.Name,
      IsRestricted: isRestricted(quiz),
      IsPassed: isQuizPassed(quiz.Moodle_QuizId),
      Correct: own.filter(isRight).length,
      Questions: own.length,
      Download: own.length || quiz.IsDownloaded ? 'done' : downloadOf(quiz),
    }
  })
}

/** Whether a quiz that is not on the phone is on its way, or waits until something else has come. */
function downloadOf({ Moodle_QuizId, Moodle_Course_Id, IsDownloading }: Quiz): QuizCard['Download'] {
  const { Down_Moodle_Activity, Down_Moodle_ActivityType } = systemInfo()
  const isQuizTurn = Down_Moodle_ActivityType === ActivityType.quiz
  // With quiz 7 as the current download, quiz 7 is running and quiz 8, also marked as downloading,
  // is waiting.
  if (IsDownloading) return isQuizTurn && Down_Moodle_Activity !== Moodle_QuizId ? 'waiting' : 'running'
  // A quiz not marked itself still waits while its course is downloading.
  return isCourseDownloading(Moodle_Course_Id) ? 'waiting' : 'none'
}

export interface QuizEntry {
  readonly MoodleQuestionId: number
  readonly Order: number
  readonly Number: number
  /** A test does not tell right from wrong. */
  readonly State: 'page' | 'unanswered' | 'answered' | 'correct' | 'wrong'
}

/** The time of a running attempt. */
export interface QuizTime {
  readonly Timelimit: number
  /**
   * Undefined once the attempt is over, as it is worked out for an open attempt only.
   */
  readonly Deadline?: number
}

export interface QuizPage extends QuizTime {
  readonly Name: string
  /** The attempt has ended, or gave way to a later one: it can only be looked at. */
  readonly IsOver: boolean
  readonly IsStarted: boolean
  readonly entries: readonly QuizEntry[]
  /**
   * The offline limit less the current attempt's OfflineRetestNo, never below 0. Without a current
   * attempt the whole limit is left.
   */
  readonly RetestsLeft: number
  readonly retestRefusal?: RetestRefusal
}

/**
 * The order of the checks matters: a page is sorted out before its answer is looked at, and a test
 * returns before isRight is asked, so its state cannot give the result away.
 */
function stateOf(question: AttemptQuestion, IsTest: boolean): QuizEntry['State'] {
  if (!question.HasChoices) return 'page'
  if (isOpen(question)) return 'unanswered'
  if (IsTest) return 'answered'
  return isRight(question) ? 'correct' : 'wrong'
}

/** Undefined without an id; another trainee's attempt is not to be seen. */
function ownAttempt(UserAttemptId: number): UserAttempt | undefined {
  // The owner is part of the query, so another trainee's attempt looks the same as one that does
  // not exist.
  const attempt = store.first(UserAttempt, sql`where Id = ${UserAttemptId} and ${isMine()}`)
  // Id 0 passes and gives undefined, which lets a quiz be read without an attempt. An id such as
  // 12 that finds no row throws.
  if (UserAttemptId && !attempt) throw new QuizGone(`The trainee has no attempt ${UserAttemptId}`)
  return attempt
}

/** A quiz's questions as they stand in an attempt. */
export function ReadQuiz(name: QuizKindName, MoodleQuizId: number, UserAttemptId: number): QuizPage {
  const kind = quizKinds[name]
  const quiz = quizOf(kind, MoodleQuizId)
  // Called for its check alone: it throws before anything of a foreign attempt is read.
  ownAttempt(UserAttemptId)
  // Comes before the current attempt is read, so that the retests left and the refusal are worked
  // out from what is stored afterwards.
  if (isOnline()) forgetOfflineRetests(quiz)
  const current = currentAttempt(activityOf(quiz))
  // This is the attempt being shown, while the one above is the quiz's current attempt. They can
  // differ when an older attempt is looked at: IsOver follows this one, the retests follow the
  // current one.
  const attempt = openAttempt(quiz, UserAttemptId)
  return {
    Name: quiz.Name,
    IsOver: !attempt,
    IsStarted: attempt?.IsStarted ?? false,
    entries: questionsIn(kind, [MoodleQuizId], [UserAttemptId]).map((question, index) => ({
      MoodleQuestionId: question.Moodle_QuestionId,
      Order: question.Order,
      Number: index + 1,
      State: stateOf(question, kind.IsTest),
    })),
    Timelimit: quiz.Timelimit,
    Deadline: attempt && deadlineOf(quiz, attempt),
    RetestsLeft: Math.max(0, OFFLINE_RETESTS - (current?.OfflineRetestNo ?? 0)),
    retestRefusal: retestRefusal(kind, quiz, current),
  }
}

export interface QuizChoice {
  readonly MoodleAnswerId: number
  readonly Answer: string
  readonly IsSelected: boolean
  /**
   * False for every choice until the question is explained, so false alone does not mean that the
   * choice is wrong.
   */
  readonly IsCorrectAnswer: boolean
}

type Neighbour = Pick<QuizEntry, 'MoodleQuestionId' | 'Order'> | undefined

export interface QuestionPage extends QuizTime {
  readonly Number: number
  /**
   * Counts pages too, in step with Number, which is the place among all entries.
   */
  readonly Count: number
  readonly Question_HTML: Uint8Array
  readonly choices: readonly QuizChoice[]
  /** Right choices and the explanation may be seen. */
  readonly IsExplained: boolean
  /**
   * Empty while the question is not explained, and also when there is no explanation for it.
   */
  readonly Question_Feedback: Uint8Array
  /** A choice would be taken now. */
  readonly IsOpen: boolean
  readonly IsOver: boolean
  /** How many questions of the attempt have no answer yet. */
  readonly Unanswered: number
  /**
   * Undefined at the first entry, as next is at the last.
   */
  readonly previous: Neighbour
  readonly next: Neighbour
}

/**
 * Choices are grouped by answer id, so an answer stored twice appears once. Any Fraction above 0
 * makes a choice correct, so a partly right one counts as well.
 */
const choicesOf = (kind: QuizKind, question: AttemptQuestion, IsExplained: boolean): QuizChoice[] =>
  store
    .all(
      kind.choices,
      sql`where Moodle_QuestionId = ${question.Moodle_QuestionId} and ${kind.isShown()}
          group by Moodle_AnswerId order by "Order", Moodle_AnswerId`,
    )
    .map(({ Moodle_AnswerId, Answer, Fraction }) => ({
      MoodleAnswerId: Moodle_AnswerId,
      Answer,
      IsSelected: question.Answer !== '' && Moodle_AnswerId === question.Moodle_AnswerId,
      IsCorrectAnswer: IsExplained && Fraction > 0,
    }))

const explanationOf = (MoodleQuestionId: number) =>
  store.first(TARVO_Question_Feedback, sql`where Moodle_Question_Practice_Id = ${MoodleQuestionId}`)?.Question_Feedback

/** One question of an attempt. What a test must not tell does not leave the engine. */
export function ReadQuestion(name: QuizKindName, place: QuestionPlace): QuestionPage {
  const { MoodleQuizId, MoodleQuestionId, UserAttemptId } = place
  const kind = quizKinds[name]
  const quiz = quizOf(kind, MoodleQuizId)
  ownAttempt(UserAttemptId)
  const attempt = openAttempt(quiz, UserAttemptId)
  const questions = questionsIn(kind, [MoodleQuizId], [UserAttemptId])
  // An unknown question gives -1, and reading that place yields undefined, which leads to the
  // throw below.
  const index = questions.findIndex(({ Moodle_QuestionId }) => Moodle_QuestionId === MoodleQuestionId)
  const question = questions[index]
  if (!question) throw new QuizGone(`Quiz ${MoodleQuizId} has no question ${MoodleQuestionId}`)
  // The question's HTML is read for this one question only. If no row is found, the page gets
  // NO_BYTES instead of failing.
  const row = store.first(
    kind.questions,
    sql`where Moodle_QuizId = ${MoodleQuizId} and Moodle_QuestionId = ${MoodleQuestionId} and ${kind.isShown()}`,
  )
  // Places outside the list give undefined. With 4 entries and index 0, previous looks at -1 and
  // is undefined, while next is the entry at 1.
  const neighbour = (at: number): Neighbour =>
    questions[at] && { MoodleQuestionId: questions[at].Moodle_QuestionId, Order: questions[at].Order }
  const isAnswered = question.Answer !== ''
  // In a practice quiz an answer unlocks the explanation, and so does the end of the attempt for
  // questions left unanswered. A test stays unexplained even when it is over.
  const IsExplained = !kind.IsTest && (isAnswered || !attempt)
  return {
    Number: index + 1,
    Count: questions.length,
    Question_HTML: row?.Question_HTML ?? NO_BYTES,
    choices: choicesOf(kind, question, IsExplained),
    IsExplained,
    Question_Feedback: (IsExplained && explanationOf(MoodleQuestionId)) || NO_BYTES,
    IsOpen: runningAttempt(quiz, UserAttemptId) !== undefined && (kind.IsTest || !isAnswered),
    IsOver: !attempt,
    Unanswered: questions.filter(isOpen).length,
    previous: neighbour(index - 1),
    next: neighbour(index + 1),
    Timelimit: quiz.Timelimit,
    Deadline: attempt && deadlineOf(quiz, attempt),
  }
}

export interface QuizResult {
  readonly Correct: number
  readonly Questions: number
  readonly PassMark: number
  readonly IsPassed: boolean
  /** Only then may the result be seen. */
  readonly IsOver: boolean
  readonly IsSynced: boolean
  /**
   * The larger of the count on the phone and the one from the web: 2 here and 3 there give 3.
   */
  readonly Attempts: number
}

/**
 * Falls back to the table's initial row, so callers can read the scores without checking for a
 * missing one.
 */
const topScores = (MoodleQuizId: number) => topScoresIn(MoodleQuizId) ?? TARVO_TopScores.initial

export function ReadQuizResult(name: QuizKindName, MoodleQuizId: number, UserAttemptId: number): QuizResult {
  const kind = quizKinds[name]
  const quiz = quizOf(kind, MoodleQuizId)
  // May be undefined for id 0; the result then counts the right answers and is shown as not
  // synced.
  const attempt = ownAttempt(UserAttemptId)
  const questions = questionsIn(kind, [MoodleQuizId], [UserAttemptId]).filter(({ HasChoices }) => HasChoices)
  // Without its questions, a running attempt would end with nothing.
  if (!questions.length && !attempt?.IsDone) throw new QuizGone(`Quiz ${MoodleQuizId} has no questions`)
  // A refresh can change the questions, but not a result.
  const Correct = attempt?.IsDone ? attempt.Score : questions.filter(isRight).length
  return {
    Correct,
    Questions: questions.length,
    PassMark: passMark(quiz.PassingScore, questions.length),
    IsPassed: EvaluateQuiz(MoodleQuizId, Correct),
    IsOver: !openAttempt(quiz, UserAttemptId),
    IsSynced: attempt?.IsSynced ?? false,
    Attempts: Math.max(currentAttempt(activityOf(quiz))?.AttemptCount ?? 0, topScores(MoodleQuizId).AttemptsInWeb),
  }
}

export interface BestScores {
  /** Undefined where there is none yet. */
  readonly scores: readonly (number | undefined)[]
  readonly Questions: number
}

export function ReadTopScores(name: QuizKindName, MoodleQuizId: number): BestScores {
  const quiz = quizOf(quizKinds[name], MoodleQuizId)
  const { Top1Score, Top2Score, Top3Score } = topScores(MoodleQuizId)
  // Tells a real score of 0 from an empty place. Scores 8, 0, 0 with 2 attempts give 8, 0 and
  // undefined, because 2 is above index 1 but not above index 2.
  const attempts = currentAttempt(activityOf(quiz))?.AttemptCount ?? 0
  return {
    scores: [Top1Score, Top2Score, Top3Score].map((score, index) =>
      index === 0 || score > 0 || attempts > index ? score : undefined,
    ),
    Questions: measureOf(MoodleQuizId)?.Questions ?? 0,
  }
}
