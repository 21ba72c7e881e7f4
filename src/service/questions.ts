import { TARVO_Feedback_Answers_createorUpdateALL, TARVO_FeedbackQuestions_createorUpdateALL } from '@/localdb/feedback'
import {
  TARVO_PracticeAnswers_createorUpdateALL,
  TARVO_PracticeQuestions_createorUpdateALL,
  TARVO_Question_Feedback_createorUpdateALL,
} from '@/localdb/practice'
import { TARVO_TestAnswers_createorUpdateALL, TARVO_TestQuestions_createorUpdateALL } from '@/localdb/tests'
import { messageOf, passOnPlatformFailure } from '@/platform/errors'
import { log } from '@/platform/log'
import { store } from '@/platform/store'
import { ActivityType } from '@/records/enumerations'
import { type Sql, sql } from '@/records/sql'
import {
  Moodle_FeedBack_Chapter,
  Moodle_FeedBack_Question,
  Moodle_Question_Practice,
  Moodle_Question_Test,
  Moodle_QuizChapter_Practice,
  Moodle_QuizChapter_Test,
  UserAttempt,
} from '@/records/tables'
import { isBeingAnswered } from '@/stored/attemptUnderWay'
import { hasRule } from '@/stored/availability'
import { changeFeedback, changePractice, changeTest } from '@/stored/changes'
import { isMine } from '@/stored/mine'
import {
  Delete_LocalAnswer_Feedback,
  Delete_LocalAnswer_Practice,
  Delete_LocalAnswer_Test,
  Delete_LocalChapter_Practice_Feedback,
  Delete_LocalQuestion_FeedBack,
  Delete_LocalQuestion_Practice,
  Delete_LocalQuestion_Test,
} from '@/stored/purges'
import { server } from './server'

/**
 * Replaces the questions of one quiz or form, and the choices of the questions that are stored then.
 * A quiz or form that was removed while the server was asked gets none. Of practices and forms, which all who use the phone
 * share, an empty answer takes nothing away: it can be a mistake, and what was asked for may have come meanwhile.
 */
function replaceWhile(isStored: Sql, steps: () => void) {
  store.atomically(() => {
    if (store.exists(isStored)) steps()
  })
}

/** Else a quiz or form without content would be taken for one that has lost it. */
const NOTHING_TO_COME = { ChapterSize: 0 }

const practice = (quizId: number) => sql`select 1 from ${Moodle_QuizChapter_Practice} where Moodle_QuizId = ${quizId}`
const test = (quizId: number) =>
  sql`select 1 from ${Moodle_QuizChapter_Test} where Moodle_QuizId = ${quizId} and ${isMine()}`
const form = (formId: number) => sql`select 1 from ${Moodle_FeedBack_Chapter} where Moodle_FeedBack_Id = ${formId}`

export async function Sync_TARVO_Question_Practice(MoodleQuizId: number) {
  const reply = await server.Sync_TAVR_Question_Practice_ALL({ MoodleQuizId })
  replaceWhile(practice(MoodleQuizId), () => {
    if (!reply.Moodle_Questionlist.length) return changePractice(MoodleQuizId, NOTHING_TO_COME)
    Delete_LocalChapter_Practice_Feedback(MoodleQuizId)
    Delete_LocalQuestion_Practice(MoodleQuizId)
    TARVO_PracticeQuestions_createorUpdateALL(reply.Moodle_Questionlist)
    TARVO_Question_Feedback_createorUpdateALL(reply.Moodle_Question_Feedback_List)
  })
}

export async function Sync_TARVO_Answer_Practice(MoodleQuizId: number) {
  const MoodleQuestionIdList = store.numbers(
    sql`select Moodle_QuestionId from ${Moodle_Question_Practice} where Moodle_QuizId = ${MoodleQuizId}`,
  )
  const { Moodle_AnswerList } = await server.Sync_TAVR_Answer_Practice_ALL({ MoodleQuestionIdList })
  replaceWhile(practice(MoodleQuizId), () => {
    if (Moodle_AnswerList.length) Delete_LocalAnswer_Practice(MoodleQuizId)
    TARVO_PracticeAnswers_createorUpdateALL(Moodle_AnswerList)
  })
}

/** False when the server gives out nothing, or when the trainee is in the middle of the test and must not be disturbed. */
export async function Sync_TARVO_Question_Test(
  MoodleQuizId: number,
  IsProceed: boolean,
  MoodleCourseId: number,
  signal?: AbortSignal,
) {
  if (!IsProceed && isUnderWay(MoodleQuizId)) return false
  try {
    return await RefreshTest(MoodleQuizId, MoodleCourseId, signal)
  } catch (error) {
    passOnPlatformFailure(error)
    log.trace('ClientSync.Sync_TARVO_Question_Test', messageOf(error))
    log.error('ClientSync.Sync_TARVO_Question_Test', error)
    return false
  }
}

const isUnderWay = (quizId: number) =>
  store.exists(
    sql`select 1 from ${UserAttempt} where ActivityId = ${quizId} and ActivityTypeId = ${ActivityType.quiz}
        and ${isMine()} and not IsDone`,
  )

/**
 * Brings a test's questions with their choices; false when the server gives out nothing. Questions that are on the phone
 * stay while the trainee answers them, and do not go for an empty answer.
 */
export async function RefreshTest(
  MoodleQuizId: number,
  MoodleCourseId: number,
  signal?: AbortSignal,
): Promise<boolean> {
  // With its pictures it can be long, so it is read as it comes, and only silence ends it.
  const reply = await server.Sync_TAVR_Question_Test_ALL({ MoodleQuizId, MoodleCourseId }, signal, {})
  if (!reply.Issuccessfull) return false
  const stored = sql`select 1 from ${Moodle_Question_Test} where Moodle_QuizId = ${MoodleQuizId} and ${isMine()}`
  if (!reply.Moodle_AnswerList.length && store.exists(stored)) return false
  const isKept = sql`exists(${stored}) and ${isBeingAnswered(MoodleQuizId)}`
  replaceWhile(sql`${test(MoodleQuizId)} and not (${isKept})`, () => {
    Delete_LocalQuestion_Test(MoodleQuizId)
    TARVO_TestQuestions_createorUpdateALL(reply.Moodle_Questionlist)
    Delete_LocalAnswer_Test(MoodleQuizId)
    TARVO_TestAnswers_createorUpdateALL(reply.Moodle_AnswerList)
    const isKeptBack = hasRule(MoodleCourseId, ActivityType.quiz, MoodleQuizId)
    if (!reply.Moodle_Questionlist.length && !isKeptBack) changeTest(MoodleQuizId, NOTHING_TO_COME)
  })
  return true
}

/** Nobody calls it yet. */
export async function Sync_TARVO_Answer_Test(MoodleQuizId: number) {
  const MoodleQuestionIdList = store.numbers(
    sql`select Moodle_QuestionId from ${Moodle_Question_Test} where Moodle_QuizId = ${MoodleQuizId}`,
  )
  const { Moodle_AnswerList } = await server.Sync_TAVR_Answer_Test_ALL({ MoodleQuestionIdList })
  replaceWhile(test(MoodleQuizId), () => {
    if (MoodleQuestionIdList.length) Delete_LocalAnswer_Test(MoodleQuizId)
    TARVO_TestAnswers_createorUpdateALL(Moodle_AnswerList)
  })
}

export async function Sync_TARVO_Question_Feedback(MoodleFeedbackId: number) {
  const { Moodle_FeedBack_Question: items } = await server.Sync_FeedBack_Question({
    Moodle_FeedbackId: MoodleFeedbackId,
  })
  replaceWhile(form(MoodleFeedbackId), () => {
    if (!items.length) return changeFeedback(MoodleFeedbackId, NOTHING_TO_COME)
    Delete_LocalQuestion_FeedBack(MoodleFeedbackId)
    TARVO_FeedbackQuestions_createorUpdateALL(items)
  })
}

export async function Sync_TARVO_Answer_Feedback(MoodleFeedbackId: number) {
  const MoodleFeedback_ItemIdList = store.numbers(
    sql`select distinct Moodle_FeedbackItemId from ${Moodle_FeedBack_Question} where Moodle_FeedBack_Id = ${MoodleFeedbackId}`,
  )
  const { AnswerValueList } = await server.Sync_Feedback_Answer_ALL({ MoodleFeedback_ItemIdList })
  replaceWhile(form(MoodleFeedbackId), () => {
    if (AnswerValueList.length) Delete_LocalAnswer_Feedback(MoodleFeedbackId)
    TARVO_Feedback_Answers_createorUpdateALL(AnswerValueList)
  })
}
