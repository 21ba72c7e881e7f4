import { watch } from 'vue'
import { isNavigationFailure, NavigationFailureType, type Router, type RouterHistory } from 'vue-router'
import { orLog } from '@/platform/log'
import { isCovered } from '@/platform/page/back'
import { makeQueue } from '@/platform/queue'

/** There may be no step to hear of: frames that are gone leave some in the history that lead nowhere. */
const PATIENCE_MS = 1000

const stepTaken = () =>
  new Promise((resolve) => {
    addEventListener('popstate', resolve, { once: true })
    setTimeout(resolve, PATIENCE_MS)
  })

/**
 * Back on the app's first page leaves the app before anybody here hears of it. So that page stands in the history twice
 * for as long as something lies over it: Back then leads from the page to itself.
 */
export function guardFirstPage(router: Router, history: RouterHistory) {
  const queue = makeQueue()
  const inTurn = (step: () => Promise<void>) => orLog('guardFirstPage', queue(step))

  async function settle() {
    const { back, current } = history.state
    // A step back from another page is being undone.
    if (current !== router.currentRoute.value.fullPath) return
    if (isCovered() && back === null) history.push(history.location)
    if (!isCovered() && back === current) {
      history.go(-1, false)
      await stepTaken()
    }
  }

  /** The router takes the step back again that has closed a layer. A quick second Back can overtake it, unheard. */
  async function catchUp() {
    await stepTaken()
    if (history.state.current !== router.currentRoute.value.fullPath) history.go(1)
  }

  watch(isCovered, () => inTurn(settle))
  router.afterEach((_to, _from, failure) => {
    if (isNavigationFailure(failure, NavigationFailureType.aborted)) inTurn(catchUp)
    inTurn(settle)
  })
  // A step that is still under way would lead back from the next page.
  router.beforeResolve(() => inTurn(async () => {}))
}
