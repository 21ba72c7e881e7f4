import { shallowRef } from 'vue'

/** How far a new version has been taken up, in per cent. */
export const percentage = shallowRef(0)

/** `Completed` of `Total` steps are done. */
function onUpgradeProgress(Completed: number, Total: number) {
  percentage.value = Math.trunc((Completed / Total) * 100)
}

const changed = () =>
  new Promise((resolve) => navigator.serviceWorker.addEventListener('controllerchange', resolve, { once: true }))

/** The waiting version agrees only when no other window is at work with the old one. */
function askToTakeOver(waiting: ServiceWorker): Promise<boolean> {
  const { port1, port2 } = new MessageChannel()
  const answer = new Promise<boolean>((resolve) => {
    port1.onmessage = ({ data }) => resolve(data)
  })
  waiting.postMessage({ type: 'TAKE_OVER' }, [port2])
  return answer
}

/**
 * A new version of the client is fetched in the background while somebody works, and taken up here, at the next start:
 * the page then loads again with it.
 */
export async function takeUpNewVersion() {
  if (!('serviceWorker' in navigator)) return
  const registration = await navigator.serviceWorker.getRegistration()
  const waiting = registration?.waiting
  navigator.serviceWorker.register(`${import.meta.env.BASE_URL}service-worker.js`).catch(() => {})
  if (!waiting || !navigator.serviceWorker.controller) return
  const takenOver = changed()
  onUpgradeProgress(1, 3)
  if (!(await askToTakeOver(waiting))) return
  onUpgradeProgress(2, 3)
  await takenOver
  onUpgradeProgress(3, 3)
  location.reload()
  // The page is on its way out: nobody shall begin to work in it.
  await new Promise(() => {})
}
