import { toastController } from '@ionic/vue'

/** A short message over the screen, which goes by itself. */
export async function showMessage(text: string, style: 'info' | 'error' = 'info') {
  await toastController.dismiss().catch(() => {})
  const toast = await toastController.create({
    message: text,
    duration: style === 'error' ? 5000 : 3000,
    position: 'top',
    color: style === 'error' ? 'danger' : 'dark',
    buttons: [{ text: 'Close', role: 'cancel' }],
  })
  await toast.present()
}
