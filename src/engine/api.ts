import { DoLogin, DoLogout, RefreshRoles, SyncOnLogin } from '@/coreservices/account'
import { CheckAvailability, DeleteTestsOfNobody, GetMdlCourseModules } from '@/coreservices/debug'
import { ChapterViewed } from '@/coreservices/downloadState'
import { RemoveCourse } from '@/coreservices/removeCourse'
import { systemInfo, TARVO_SystemInfo_WarnUponDownload } from '@/coreservices/systemInfo'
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
import { isUnderWay, TriggerOfflineDataSync } from '@/download/syncUnits'
import { CheckifComplete } from '@/download/verify'
import { ChapterAvailability_DeleteAll } from '@/localdb/availability'
import { ReadChapterPage } from '@/pages/chapter'
import { ReadCategories, ReadChapters } from '@/pages/chapters'
import { ReadCourse, RefreshCourse } from '@/pages/course'
import { IsCourseOpen, ReadCourseList, RefreshCourseList } from '@/pages/courseList'
import { FeedbackOfCourse, ReadFeedback } from '@/pages/feedback'
import { ReadNames } from '@/pages/names'
import { ReadQuestion } from '@/pages/question'
import { ReadQuiz } from '@/pages/quiz'
import { ReadQuizList } from '@/pages/quizList'
import { ReadQuizResult, ReadTopScores } from '@/pages/quizResult'
import { session } from '@/platform/session'
import { store } from '@/platform/store'
import { KeepPackageState, PreparePackage } from '@/player/packages'
import { ReadChapter } from '@/progress/chapters'
import { AnswerFeedbackQuestion, FinishFeedback, StartFeedback } from '@/progress/feedback'
import { EndAttempt } from '@/progress/quizEnd'
import { AnswerQuestion } from '@/progress/quizRun'
import { OpenQuiz, StartAnswering } from '@/progress/quizStart'
import { RetestAllChapter } from '@/progress/retest'
import { hasNewWork, hasUnsentWork } from '@/progress/upload'
import { CheckIfLearnIsEnabled, CheckIfTestDone } from '@/rules/courseCompletion'

/** Everything that the page can ask of the engine. */
export const api = {
  user: session.user,
  rows: store.rows,
  ReadNames,
  systemInfo,
  DoLogin,
  SyncOnLogin,
  DoLogout,
  RefreshRoles,
  TARVO_SystemInfo_WarnUponDownload,
  RefreshCourseList,
  ReadCourseList,
  IsCourseOpen,
  CoursesPartlyThere,
  isUnderWay,
  TriggerOfflineDataSync,
  StartCourseDownload,
  CancelCourseDownload,
  RemoveCourse,
  CheckifComplete,
  CheckIfLearnIsEnabled,
  CheckIfTestDone,
  RefreshCourse,
  ReadCourse,
  ReadCategories,
  ReadChapters,
  ReadChapterPage,
  DownloadChapter,
  DownloadCategory,
  ContinueChapters,
  DownloadButtonDownloadHandlerLearn,
  DownloadButtonDownloadHandlerPractice,
  DownloadButtonDownloadHandlerTest,
  DownloadButtonDownloadHandlerFeedback,
  PreparePackage,
  ChapterViewed,
  KeepPackageState,
  FeedbackOfCourse,
  ReadFeedback,
  StartFeedback,
  AnswerFeedbackQuestion,
  FinishFeedback,
  ReadChapter,
  hasNewWork,
  hasUnsentWork,
  GetDownloadSpeed,
  getdownloadStatus,
  ReadQuizList,
  ReadQuiz,
  ReadQuestion,
  ReadQuizResult,
  ReadTopScores,
  OpenQuiz,
  StartAnswering,
  AnswerQuestion,
  EndAttempt,
  RetestAllChapter,
  GetMdlCourseModules,
  CheckAvailability,
  ChapterAvailability_DeleteAll,
  DeleteTestsOfNobody,
}
export type Api = typeof api
