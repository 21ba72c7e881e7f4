import { ifThereIsRoom } from '@/platform/errors'
import { orLog } from '@/platform/log'
import { isOnline } from '@/platform/network'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { unlessLong } from '@/platform/waits'
import type { UserAttempt } from '@/records/tables'
import { now } from '@/records/time'
import { isQuizWhole } from '@/rules/quizzes'
import { type QuizKind, type QuizKindName, quizKinds } from '@/stored/quizKinds'
import { hasAnswers, isTakenOver } from './answers'
import { changeAttempt, currentAttempt, RemoveInvalidAttempts, StartAttempt } from './attempts'
import { inTurn } from './inTurn'
import { HandIn, refreshBestScores } from './quizEnd'
import { isClosed, needsNetwork, patience, type Refusal, refreshTest } from './quizStart'
import { isCounted } from './quizTime'
import { activityOf, findQuiz, openAttempt, type Quiz, questionsIn } from './quizzes'
import { beginAfresh } from './resume'
import { RandomizeAnswers, RandomizeQuestions } from './shuffle'
import { SyncAllMobileProgressToServer, unsentAttempts } from './upload'

/** How often in a row a test can be retaken offline. */
export const OFFLINE_RETESTS = 2

/** What the trainee has seen online is no offline retest any more. */
export function forgetOfflineRetests(quiz: Quiz) {
  const attempt = currentAttempt(activityOf(quiz))
  if (attempt?.OfflineRetestNo) ifThereIsRoom(() => changeAttempt(attempt.Id, { OfflineRetestNo: 0 }))
}

export type RetestRefusal = Refusal | 'exhausted' | 'missing'

/** Why a quiz cannot be taken again now. */
export function retestRefusal(kind: QuizKind, quiz: Quiz, attempt?: UserAttempt): RetestRefusal | undefined {
  // Without its questions, what was answered would be handed in with no result.
  if (!isQuizWhole(quiz.Moodle_QuizId)) return 'missing'
  if (!kind.IsTest) return undefined
  if (isClosed(kind, quiz)) return 'restricted'
  if (needsNetwork(kind, quiz)) return 'timed'
  const isExhausted = attempt && (attempt.OfflineRetestNo >= OFFLINE_RETESTS || attempt.IsSynced)
  return isExhausted && !isOnline() ? 'exhausted' : undefined
}

interface Retest {
  /** False when earlier answers could not be handed in: the quiz that they belong to and those after it stay. */
  readonly IsComplete: boolean
  /** The new attempts. */
  readonly attempts: readonly number[]
  readonly skipped: readonly { readonly Name: string; readonly refusal: RetestRefusal }[]
}

/** Begins quizzes anew, one after another. What was answered before is handed in first. */
export function RetestAllChapter(name: QuizKindName, quizIds: readonly number[]): Promise<Retest> {
  const checkUser = session.watch()
  return inTurn(async () => {
    checkUser()
    const kind = quizKinds[name]
    const attempts = []
    const skipped = []
    let isSlow = false
    RemoveInvalidAttempts()
    for (const id of quizIds) {
      const quiz = findQuiz(kind, id)
      // The course's list has come anew without it.
      if (!quiz) continue
      const attempt = currentAttempt(activityOf(quiz))
      const refusal = retestRefusal(kind, quiz, attempt)
      if (refusal) {
        skipped.push({ Name: quiz.Name, refusal })
        continue
      }
      if (attempt && !(await settle(kind, quiz, attempt))) return { IsComplete: false, attempts, skipped }
      const signal: AbortSignal = isSlow ? AbortSignal.abort() : patience()
      const isFresh = kind.IsTest && isOnline() && (await refresh(quiz, signal))
      // What is stored serves the others, too: nobody waits for a slow service again and again.
      isSlow = signal.aborted
      checkUser()
      // The trainee went back into an attempt that did not count yet: it goes on.
      if (wouldHandIn(quiz)) return { IsComplete: false, attempts, skipped }
      attempts.push(retake(kind, quiz, isFresh))
    }
    return { IsComplete: true, attempts, skipped }
  })
}

/** Whether the quiz has an attempt that a retest would hand in. */
export function wouldHandIn(quiz: Quiz): boolean {
  const attempt = currentAttempt(activityOf(quiz))
  return attempt !== undefined && !attempt.IsDone && isCounted(quiz, attempt)
}

/**
 * What was answered before gets its result, and goes to the server if that can be reached. An attempt without answers,
 * of which only the time ran, goes up later where the server does not take it: it stops no retest.
 */
async function settle(kind: QuizKind, quiz: Quiz, attempt: UserAttempt): Promise<boolean> {
  if (!attempt.IsDone) {
    if (!isCounted(quiz, attempt) || (await HandIn(kind, quiz, attempt))) return true
    // Another trainee may have logged in meanwhile.
    if (!openAttempt(quiz, attempt.Id)) return false
    // The service may have deleted the quiz. These answers are only a copy of what it has.
    if (quiz.IsUnlisted && isOnline() && isTakenOver(attempt)) {
      store.atomically(() => beginAfresh(attempt, false))
      return true
    }
    return !hasAnswers(attempt) && HandIn(kind, quiz, attempt, false)
  }
  if (attempt.IsSynced || !isOnline()) return true
  await unlessLong(orLog('RetestAllChapter', SyncAllMobileProgressToServer()))
  return !hasAnswers(attempt) || !unsentAttempts().some(({ Id }) => Id === attempt.Id)
}

/** Asks the server for the trainee's best scores and a test's questions. Without them the stored ones serve. */
async function refresh(quiz: Quiz, signal: AbortSignal) {
  const [isFresh] = await Promise.all([refreshTest(quiz, signal), refreshBestScores(signal)])
  return isFresh
}

const UNANSWERED = { IsAnswered: false, IsAnsweredCorrectly: false, Moodle_AnswerId: 0, IsModified: true }

function renewQuestions(kind: QuizKind, { Moodle_QuizId, ShuffleAnswers }: Quiz) {
  RandomizeQuestions(kind, Moodle_QuizId, UNANSWERED)
  if (!kind.IsTest && !ShuffleAnswers) return
  const ids = questionsIn(kind, [Moodle_QuizId], []).map(({ Moodle_QuestionId }) => Moodle_QuestionId)
  RandomizeAnswers(kind, ids)
}

/** Questions that have just come are unanswered already, and in the server's order. */
function retake(kind: QuizKind, quiz: Quiz, isFresh: boolean): number {
  return store.atomically(() => {
    if (!isFresh) renewQuestions(kind, quiz)
    kind.change(quiz.Moodle_QuizId, {
      IsStarted: false,
      IsDone: false,
      EndDate: now(),
      NoOfAttempts: quiz.NoOfAttempts + 1,
      IsModified: true,
    })
    const current = currentAttempt(activityOf(quiz))
    // An attempt that does not count was given up: it begins afresh.
    if (current && !current.IsDone) {
      changeAttempt(current.Id, { IsStarted: false })
      return current.Id
    }
    const retests = current?.OfflineRetestNo ?? 0
    return StartAttempt(activityOf(quiz), { OfflineRetestNo: kind.IsTest && !isOnline() ? retests + 1 : 0 })
  })
}
