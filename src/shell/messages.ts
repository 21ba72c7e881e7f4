import { toastController } from '@ionic/vue'
import { orLog } from '@/platform/log'
import { makeQueue } from '@/platform/queue'

type Style = 'info' | 'error'

const queue = makeQueue()
const inTurn = (step: () => Promise<void>) => orLog('messages', queue(step))

/** A short message under the screen's header, which goes by itself. The next one takes its place. */
export function showMessage(text: string, style: Style = 'info') {
  inTurn(() => present(text, style))
}

/** A message goes with the screen that it belongs to. */
export function dismissMessage() {
  inTurn(dismiss)
}

async function dismiss() {
  const toast = await toastController.getTop()
  await toast?.dismiss()
}

async function present(text: string, style: Style) {
  await dismiss()
  const toast = await toastController.create({
    message: text,
    duration: style === 'error' ? 5000 : 3000,
    position: 'top',
    positionAnchor: [...document.querySelectorAll<HTMLElement>('#screens ion-header')].at(-1),
    color: style === 'error' ? 'danger' : 'dark',
    buttons: [{ text: 'Close', role: 'cancel' }],
  })
  await toast.present()
}
