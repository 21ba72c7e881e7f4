import { menuController } from '@ionic/vue'
import { shallowRef } from 'vue'
import { engine } from '@/engine'
import { log } from '@/platform/log'
import { wordsFor } from './errors'
import { showMessage } from './messages'
import { goTo } from './navigation'

/** The way out of the app. The server has to agree first, which can take long: whoever asked is shown that it is at work. */
export function useLogout() {
  const isLeaving = shallowRef(false)

  async function ClientLogout() {
    if (isLeaving.value) return
    isLeaving.value = true
    try {
      await engine.DoLogout()
    } catch (error) {
      log.error('Logout', error)
      return showMessage(`You are still logged in. ${wordsFor(error)}`, 'error')
    } finally {
      isLeaving.value = false
      await menuController.close()
    }
    await goTo('Login', {})
  }

  return { isLeaving, ClientLogout }
}
