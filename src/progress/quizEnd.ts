import { tell } from '@/platform/events'
import { orLog } from '@/platform/log'
import { isOnline } from '@/platform/network'
import { store } from '@/platform/store'
import type { UserAttempt } from '@/records/tables'
import { now } from '@/records/time'
import { isQuizWhole, resultOf } from '@/rules/quizzes'
import { type QuizKind, type QuizKindName, quizKinds } from '@/stored/quizKinds'
import { hasAnswers, isTakenOver } from './answers'
import { changeAttempt } from './attempts'
import { inTurn } from './inTurn'
import { AskTime } from './quizStart'
import { isCounted, isTimeOver } from './quizTime'
import { isRight, openAttempt, type Quiz, questionsIn, quizOf } from './quizzes'
import { GetQuizData, takenFrom } from './resume'
import { SubmitAnswers } from './submitAnswers'
import { SyncTestTopScores, UpdateTopScore } from './topScores'

/**
 * What came of an ending: the server did not take the answers, so the attempt goes on, or only gave no best scores. Or the
 * trainee has ended elsewhere what was taken over from there.
 */
type Ending = 'ended' | 'unsent' | 'unrefreshed' | 'elsewhere'

/** Ends a running attempt with its result, which the server gets at once or, from a phone offline, later. */
export const EndAttempt = (name: QuizKindName, MoodleQuizId: number, UserAttemptId: number): Promise<Ending> =>
  inTurn(async () => {
    const kind = quizKinds[name]
    const quiz = quizOf(kind, MoodleQuizId)
    const attempt = openAttempt(quiz, UserAttemptId)
    if (!attempt?.IsStarted) return 'ended'
    const hadAnswers = hasAnswers(attempt)
    if (!(await HandIn(kind, quiz, attempt))) return 'unsent'
    const isRefreshed = !kind.IsTest || !isOnline() || (await refreshBestScores())
    if (hadAnswers && openAttempt(quiz, UserAttemptId)) return 'elsewhere'
    return isRefreshed ? 'ended' : 'unrefreshed'
  })

/** Whether an attempt has to end. The phone's clock may just have been set, so the service is asked if it can be. */
export async function IsTimeUp(name: QuizKindName, MoodleQuizId: number, UserAttemptId: number): Promise<boolean> {
  const quiz = quizOf(quizKinds[name], MoodleQuizId)
  await AskTime(MoodleQuizId)
  const attempt = openAttempt(quiz, UserAttemptId)
  return attempt !== undefined && isTimeOver(quiz, attempt)
}

/**
 * Ends an attempt, once the server has its answers or cannot be asked. False when it did not take them. Offline, an attempt
 * that does not count begins afresh instead. So does one that was only taken over, once it has ended on the server: with the
 * answers of the next one, if that is under way there.
 */
export async function HandIn(
  kind: QuizKind,
  quiz: Quiz,
  attempt: UserAttempt,
  isToSubmit = isOnline(),
): Promise<boolean> {
  const { ActivityId } = attempt
  // A course that comes back to the phone brings its questions last. Until then there is no telling the result.
  if (!isQuizWhole(ActivityId)) return false
  if (isTakenOver(attempt)) {
    const taken = takenFrom(attempt)
    if (!isOnline() || !(await isAskedFor(attempt))) return false
    if (takenFrom(attempt) !== taken) return true
  }
  const result = resultOf(ActivityId, questionsIn(kind, [ActivityId], [attempt.Id]).filter(isRight).length)
  const end = (IsSynced: boolean) => {
    store.atomically(() => {
      changeAttempt(attempt.Id, { IsDone: true, IsStarted: false, IsSynced, ...result })
      kind.change(ActivityId, { IsDone: true, IsStarted: false, EndDate: now(), IsModified: !IsSynced })
      UpdateTopScore(result.Score, ActivityId)
    })
    tell('quizEnded', {})
  }
  if (isToSubmit) {
    const submission = { IsTest: kind.IsTest, IsSubmit: true, IsPassed: result.IsPassed }
    if (await SubmitAnswers(attempt, submission, () => end(true))) return true
    // The service may have deleted what its list no longer names, and never take it: nobody is to be stuck in it.
    if (!quiz.IsUnlisted || isTakenOver(attempt) || !openAttempt(quiz, attempt.Id)) return false
  }
  if (isCounted(quiz, attempt)) end(false)
  else changeAttempt(attempt.Id, { IsStarted: false })
  return true
}

/** What was only taken over may have been gone on with, or ended, since. False when the server does not tell. */
const isAskedFor = async (attempt: UserAttempt) =>
  (await orLog(
    'GetQuizData',
    GetQuizData(attempt).then(() => true),
  )) ?? false

/** The trainee can do without them. */
export const refreshBestScores = async (signal = AbortSignal.timeout(20_000)) =>
  (await orLog('SyncTestTopScores', SyncTestTopScores(signal))) ?? false
