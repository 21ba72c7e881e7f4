let last: Promise<unknown> = Promise.resolve()

/** Runs what talks with the server about attempts one after another, so that no result goes out twice. */
export function inTurn<T>(steps: () => Promise<T>): Promise<T> {
  const result = last.then(steps)
  last = result.catch(() => {})
  return result
}
