/**
 * Fixed kinds. Their ids stand in stored rows, queued work and the server's answers, so a number never changes its
 * meaning. 0 is no kind.
 */
export const ActivityType = { quiz: 1, scorm: 2, feedback: 3 } as const
export const ValidityRange = { days: 1, weeks: 2, months: 3 } as const
export const feedbackType = { textarea: 1, textfield: 2, multichoice: 3 } as const
export const SyncUnit = {
  chapter: 1,
  downloadAllScorm: 2,
  download_Chapter: 3,
  questions_Practice_ALL: 4,
  questions_Test_ALL: 5,
  questions_Feedback: 6,
  fAQ: 7,
  progress: 8,
  scormProgress: 9,
  topScores: 10,
} as const
/** What a learning server opens of a package, by its kind. The phone opens the lesson within. */
export const launch = { slides: 'index_lms.html', pages: 'scormdriver/indexAPI.html' } as const
