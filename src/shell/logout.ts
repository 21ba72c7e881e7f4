import { menuController } from '@ionic/vue'
import { shallowRef } from 'vue'
import { engine } from '@/engine'
import { goTo } from './navigation'

/** The way out of the app. The server has to agree first, which can take long: whoever asked is shown that it is at work. */
export function useLogout() {
  const isLeaving = shallowRef(false)

  async function ClientLogout() {
    isLeaving.value = true
    try {
      await engine.DoLogout()
    } finally {
      isLeaving.value = false
      await menuController.close()
    }
    await goTo('Login', {})
  }

  return { isLeaving, ClientLogout }
}
