/** Makes a queue, which runs what it is given one after another, also past what fails. Each caller gets their own outcome. */
export function makeQueue() {
  let last: Promise<unknown> = Promise.resolve()
  return <T>(steps: () => Promise<T>): Promise<T> => {
    const result = last.then(steps)
    last = result.catch(() => {})
    return result
  }
}
