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
  const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
  if (start?.type === 'reload' || !(await isPageThere())) throw failure
  location.reload()
  // This page lives on until the next one has begun to come.
  return new Promise((_, reject) => setTimeout(reject, 30_000, failure))
}
