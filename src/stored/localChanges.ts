import { changeFeedback, changeFirstChapter, changePractice, changeTest } from './changes'

/** Whether the phone knows something of an activity that the server has not seen yet. */

export const SetFeedbackModified = (MoodleFeedbackId: number, IsModified: boolean) =>
  changeFeedback(MoodleFeedbackId, { IsModified })

/** Nobody calls it yet. */
export const SetPracticeModified = (MoodleQuizId: number, IsModified: boolean) =>
  changePractice(MoodleQuizId, { IsModified })

/** Nobody calls it yet. */
export const SetTestModified = (MoodleQuizId: number, IsModified: boolean) => changeTest(MoodleQuizId, { IsModified })

/** A course's learning part bears the mark on its first chapter. */
export const SetlearnModified = (IsModified: boolean, moodleCourseId: number) =>
  changeFirstChapter(moodleCourseId, { IsModified })
