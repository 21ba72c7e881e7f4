/** Stops waiting for a step at the signal. What it brings later is stored all the same. */
export const unlessEnded = <T>(signal: AbortSignal, step: Promise<T>) =>
  new Promise<T>((resolve, reject) => {
    const end = () => reject(signal.reason)
    if (signal.aborted) end()
    signal.addEventListener('abort', end, { once: true })
    step.then(resolve, reject)
  })

const LONGEST_MS = 120_000

/** Waits for work for two minutes at most. It goes on by itself then. */
export const unlessLong = <T>(work: Promise<T>) =>
  Promise.race([work, new Promise<undefined>((resolve) => setTimeout(resolve, LONGEST_MS))])

const SILENT_TICKS = 3

/**
 * Waits for the next piece of an answer. A connection that is lost without a word brings none, and never ends by itself. The
 * silence is counted in ticks, since a phone that sleeps has none.
 */
export const unlessSilent = <T>(piece: Promise<T>, tickMs = 20_000) =>
  new Promise<T>((resolve, reject) => {
    let ticks = 0
    const timer = setInterval(() => {
      if (++ticks === SILENT_TICKS) reject(new TypeError('The answer has stopped coming'))
    }, tickMs)
    piece.then(resolve, reject).finally(() => clearInterval(timer))
  })
