import { ContinueChapters, DownloadCategory, DownloadChapter } from '@/download/chapters'
import { CancelCourseDownload, StartCourseDownload } from '@/download/courses'
import { GetDownloadSpeed } from '@/download/gate'
import {
  DownloadButtonDownloadHandlerFeedback,
  DownloadButtonDownloadHandlerLearn,
  DownloadButtonDownloadHandlerPractice,
  DownloadButtonDownloadHandlerTest,
} from '@/download/parts'
import { CoursesPartlyThere } from '@/download/presence'
import { getdownloadStatus } from '@/download/progress'
import { RefreshCourse } from '@/download/refreshCourse'
import { RefreshCourseList } from '@/download/refreshCourseList'
import { RemoveCourse } from '@/download/removeCourse'
import { isUnderWay, TriggerOfflineDataSync } from '@/download/syncUnits'
import { CheckifComplete } from '@/download/verify'
import { ChapterAvailability_DeleteAll } from '@/localdb/availability'
import { ReadChapterOverview } from '@/overviews/chapter'
import { ReadCategories, ReadChapterList } from '@/overviews/chapters'
import { ReadCourse } from '@/overviews/course'
import { IsCourseOpen, ReadCourseList } from '@/overviews/courseList'
import { FeedbackOfCourse, ReadFeedback } from '@/overviews/feedback'
import { ReadNames } from '@/overviews/names'
import { ReadQuestion } from '@/overviews/question'
import { ReadQuiz } from '@/overviews/quiz'
import { ReadQuizList } from '@/overviews/quizList'
import { ReadQuizResult, ReadTopScores } from '@/overviews/quizResult'
import { serviceClock } from '@/platform/serviceClock'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { KeepPackageState, PreparePackage } from '@/player/packages'
import { ReadChapter } from '@/progress/chapters'
import { AnswerFeedbackQuestion, FinishFeedback, StartFeedback } from '@/progress/feedback'
import { EndAttempt, IsTimeUp } from '@/progress/quizEnd'
import { AnswerQuestion } from '@/progress/quizRun'
import { AskTime, OpenQuiz, StartAnswering } from '@/progress/quizStart'
import { RetestAllChapter } from '@/progress/retest'
import { hasNewWork, hasUnsentWork } from '@/progress/upload'
import { CheckIfLearnIsEnabled, CheckIfTestDone } from '@/rules/courseCompletion'
import { DoLogin, DoLogout, RefreshRoles, SyncOnLogin } from '@/service/account'
import { CheckAvailability, DeleteTestsOfNobody, GetMdlCourseModules } from '@/service/debug'
import { ChapterViewed } from '@/stored/downloadState'
import { systemInfo, TARVO_SystemInfo_WarnUponDownload } from '@/stored/systemInfo'

/**
 * What only reads, brings up to date what is read, or keeps the same once more. When the engine ends in the middle of it,
 * the page asks the next one. Everything else may have been done already, so that only the trainee can tell whether to do it
 * again.
 */
export const repeatable = {
  user: session.user,
  rows: store.rows,
  systemInfo,
  ReadNames,
  RefreshRoles,
  RefreshCourseList,
  ReadCourseList,
  IsCourseOpen,
  CoursesPartlyThere,
  isUnderWay,
  GetDownloadSpeed,
  getdownloadStatus,
  RefreshCourse,
  CheckifComplete,
  ReadCourse,
  CheckIfLearnIsEnabled,
  CheckIfTestDone,
  ReadCategories,
  ReadChapterList,
  ReadChapterOverview,
  FeedbackOfCourse,
  ReadFeedback,
  ReadQuizList,
  ReadQuiz,
  ReadQuestion,
  AskTime,
  IsTimeUp,
  KeepTime: serviceClock.keep,
  ReadQuizResult,
  ReadTopScores,
  ChapterViewed,
  KeepPackageState,
  ReadChapter,
  AnswerQuestion,
  AnswerFeedbackQuestion,
  hasNewWork,
  hasUnsentWork,
  GetMdlCourseModules,
  CheckAvailability,
}

/** Everything that the page can ask of the engine. */
export const api = {
  ...repeatable,
  DoLogin,
  SyncOnLogin,
  DoLogout,
  TARVO_SystemInfo_WarnUponDownload,
  TriggerOfflineDataSync,
  StartCourseDownload,
  CancelCourseDownload,
  RemoveCourse,
  DownloadChapter,
  DownloadCategory,
  ContinueChapters,
  DownloadButtonDownloadHandlerLearn,
  DownloadButtonDownloadHandlerPractice,
  DownloadButtonDownloadHandlerTest,
  DownloadButtonDownloadHandlerFeedback,
  PreparePackage,
  StartFeedback,
  FinishFeedback,
  OpenQuiz,
  StartAnswering,
  EndAttempt,
  RetestAllChapter,
  ChapterAvailability_DeleteAll,
  DeleteTestsOfNobody,
}
export type Api = typeof api
