const SLICE_MS = 10

let since = 0

/** Whether long work may go on before taps get their turn. */
export const hasTime = () => performance.now() - since < SLICE_MS

/** Long work calls this between its steps: once it has gone on for a while, taps get their turn. */
export async function giveWay() {
  if (hasTime()) return
  // Browsers make timers wait longer the more often they are used.
  const { port1, port2 } = new MessageChannel()
  await new Promise((resolve) => {
    port1.onmessage = resolve
    port2.postMessage(null)
  })
  port1.close()
  since = performance.now()
}
