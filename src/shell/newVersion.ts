/** How a page that cannot go on comes to the next version of the client. */

const isPageThere = () =>
  fetch(import.meta.env.BASE_URL, { signal: AbortSignal.timeout(5000) }).then(
    ({ ok }) => ok,
    () => false,
  )

/**
 * On a first visit the screens come after the login, and a release can have taken them away meanwhile. The page of the next
 * version has its own. It is loaded once: where that does not help, the trainee reads of the failure.
 */
export async function loadAnew(failure: unknown): Promise<never> {
  if (history.state?.isLoadedAnew || !(await isPageThere())) throw failure
  history.replaceState({ ...history.state, isLoadedAnew: true }, '')
  location.reload()
  // This page lives on until the next one has begun to come.
  return new Promise((_, reject) => setTimeout(reject, 30_000, failure))
}

/** A version that cannot start would else stay until its last window has closed. */
export async function takeNextVersion() {
  const waiting = (await navigator.serviceWorker?.getRegistration())?.waiting
  if (waiting) {
    const takenOver = new Promise((resolve) => navigator.serviceWorker.addEventListener('controllerchange', resolve))
    waiting.postMessage('takeOver')
    // Now and then a browser never lets it.
    await Promise.race([takenOver, new Promise((resolve) => setTimeout(resolve, 3000))])
  }
  location.reload()
}
