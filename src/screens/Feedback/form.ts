import { onBeforeMount, shallowRef } from 'vue'
import { engine, type FeedbackForm } from '@/engine'
import type { CourseContext } from '@/shell/courseContext'
import { replaceBy } from '@/shell/navigation'

/** The form that a page is about. Somebody who has not begun it yet is led to its start page. */
export function useStartedForm(course: CourseContext, MoodleFeedbackId: number, Moodle_feedbackItemId = 0) {
  const form = shallowRef<FeedbackForm | null>()
  onBeforeMount(async () => {
    const found = await engine.ReadFeedback(MoodleFeedbackId, Moodle_feedbackItemId)
    if (!found || found.IsStarted || found.IsDone) form.value = found
    else
      await replaceBy('FeedbackStart', { ...course, Moodle_feedbackItemId, MoodleFeedbackId: found.MoodleFeedbackId })
  })
  return form
}
