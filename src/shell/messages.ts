import { toastController } from '@ionic/vue'

type Style = 'info' | 'error'

let shown = Promise.resolve()

/** A short message over the screen, which goes by itself. The next one takes its place. */
export function showMessage(text: string, style: Style = 'info') {
  shown = shown.then(() => present(text, style))
}

async function present(text: string, style: Style) {
  if (await toastController.getTop()) await toastController.dismiss()
  const toast = await toastController.create({
    message: text,
    duration: style === 'error' ? 5000 : 3000,
    position: 'top',
    color: style === 'error' ? 'danger' : 'dark',
    buttons: [{ text: 'Close', role: 'cancel' }],
  })
  await toast.present()
}
