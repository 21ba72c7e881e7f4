import { IonicVue } from '@ionic/vue'
import '@ionic/vue/css/core.css'
import '@ionic/vue/css/normalize.css'
import '@ionic/vue/css/structure.css'
import '@ionic/vue/css/typography.css'
import { createApp } from 'vue'
import App from './App.vue'
import engineScript from './engine/worker?worker&url'
import { connect } from './platform/page/connection'
import { isMotionReduced } from './platform/page/motion'
import { handleEngineEvent } from './shell/engineEvents'
import { handleError } from './shell/errors'
import { router } from './shell/navigation'
import { onUpgradeProgress } from './shell/startProgress'
import './theme.css'

const NEXT_TRY_MS = 30_000

/**
 * Keeps the client's files on the phone. A new version is fetched in the background, and the browser takes it up at the
 * next start, when no window is at work with the old one. The browser gives up all of them when a single one fails, and
 * would begin again only at the next start, which may be offline.
 */
function keepFiles() {
  const tryAgain = () => setTimeout(keepFiles, NEXT_TRY_MS)
  navigator.serviceWorker?.register(`${import.meta.env.BASE_URL}service-worker.js`).then(({ installing }) => {
    installing?.addEventListener('statechange', () => {
      if (installing.state === 'redundant') tryAgain()
    })
  }, tryAgain)
}

// The engine needs longest, so it starts first, and on a slow line nothing else may hold up its files. The last step is
// the first screen.
onUpgradeProgress(1, 3)
connect(engineScript, handleEngineEvent)
  .then(
    () => onUpgradeProgress(2, 3),
    () => {},
  )
  .then(keepFiles)

const app = createApp(App)
app.config.errorHandler = handleError
// One look everywhere: there is no second one to be tried on every screen.
app.use(IonicVue, { mode: 'md', animated: !isMotionReduced() }).use(router).mount('#app')
