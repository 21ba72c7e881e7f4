import { onBeforeMount, shallowRef } from 'vue'
import { engine, type FeedbackForm } from '@/engine'
import type { CourseContext } from '@/shell/courseContext'
import { onWork } from '@/shell/engineEvents'
import { useIsHere } from '@/shell/here'
import { replaceBy } from '@/shell/navigation'

/**
 * The form that a page is about. While some of it has yet to come, it is read again after background work. `begin` takes
 * the trainee elsewhere who has not begun it yet.
 */
export function useForm(
  MoodleFeedbackId: number,
  Moodle_feedbackItemId: number,
  begin?: (MoodleFeedbackId: number) => Promise<void>,
) {
  const isHere = useIsHere()
  const form = shallowRef<FeedbackForm | null>()
  async function read() {
    const found = await engine.ReadFeedback(MoodleFeedbackId, Moodle_feedbackItemId)
    if (!isHere()) return
    if (begin && found && !found.IsStarted && !found.IsDone) await begin(found.MoodleFeedbackId)
    else form.value = found
  }
  onBeforeMount(read)
  onWork(async () => {
    if (!form.value || form.value.IsIncomplete) await read()
  })
  return form
}

/** Somebody who has not begun the form yet is led to its start page. */
export const useStartedForm = (course: CourseContext, MoodleFeedbackId: number, Moodle_feedbackItemId = 0) =>
  useForm(MoodleFeedbackId, Moodle_feedbackItemId, (id) =>
    replaceBy('FeedbackStart', { ...course, Moodle_feedbackItemId, MoodleFeedbackId: id }),
  )
