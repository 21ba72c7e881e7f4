/** Stops waiting for a step at the signal. What it brings later is stored all the same. */
export const unlessEnded = <T>(signal: AbortSignal, step: Promise<T>) =>
  new Promise<T>((resolve, reject) => {
    const end = () => reject(signal.reason)
    if (signal.aborted) end()
    signal.addEventListener('abort', end, { once: true })
    step.then(resolve, reject)
  })
