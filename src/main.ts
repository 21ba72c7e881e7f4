import { IonicVue } from '@ionic/vue'
import '@ionic/vue/css/core.css'
import '@ionic/vue/css/normalize.css'
import '@ionic/vue/css/structure.css'
import '@ionic/vue/css/typography.css'
import { createApp } from 'vue'
import App from './App.vue'
import EngineWorker from './engine/worker?worker'
import { connect } from './platform/page/connection'
import { handleEngineEvent } from './shell/engineEvents'
import { handleError } from './shell/errors'
import { router } from './shell/navigation'
import './theme.css'

// The engine needs longest, so it starts first.
connect(() => new EngineWorker(), handleEngineEvent).catch(() => {})

const app = createApp(App)
app.config.errorHandler = handleError
app.use(IonicVue).use(router).mount('#app')
