import { shallowRef } from 'vue'
import { engine } from '@/engine'
import { showMessage } from '@/shell/messages'
import { showNotice } from '@/shell/notices'
import { type QuizFlow, refusalText } from './flow'

/** For all screens: whoever leaves one during a retest must not answer on another what is about to be handed in. */
const isUnderWay = shallowRef(false)

/** Begins quizzes anew after a question, one run at a time, and says what stayed as it was. */
export function useRetest({ kind }: QuizFlow['flow']) {
  const ShowPopup = shallowRef(false)

  /** `goOn` gets the new attempts. */
  async function retest(quizIds: number[], goOn?: (attempts: readonly number[]) => Promise<void>) {
    if (isUnderWay.value) return
    isUnderWay.value = true
    try {
      const { IsComplete, attempts, skipped } = await engine.RetestAllChapter(kind, quizIds)
      if (!IsComplete) showMessage('failed to sync answers try again')
      if (skipped.length) {
        const reasons = skipped.map(({ Name, refusal }) => `${Name}: ${refusalText(refusal)}.`)
        showNotice('Not retaken', reasons.join(' '))
      }
      await goOn?.(attempts)
    } finally {
      isUnderWay.value = false
    }
  }

  return { ShowPopup, isUnderWay, retest }
}
