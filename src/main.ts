import '@fontsource/barlow/latin-500.css'
import '@fontsource/barlow/latin-600.css'
import './ui/tokens.css'
import './ui/base.css'
import { createPinia, setActivePinia } from 'pinia'
import { createApp, type Component } from 'vue'
import App from './App.vue'
import { getStoredAdvertisement } from './features/home/splash/storedAdvertisement'
import { isInstalledApp } from './platform/device'
import { handleImeComposition } from './platform/handleImeComposition'
import { retryFailedImages } from './platform/retryFailedImages'
import { emulateTouchWithMouse } from './platform/mouse'
import { setLoginRule, registerRoutes, startPages } from './platform/pages'
import { routes } from './routes'
import { LOGIN_STATUS } from './session/cache'
import { toLogin } from './session/loginState'
import { useAppStore } from './session/store'
import { startUp } from './shell/startUp'

const screens = import.meta.glob<{ default: Component }>('./features/*/pages/*.vue')

registerRoutes(
  routes,
  async ({ file }) => (await screens[`./features/${file.replace('/', '/pages/')}.vue`]!()).default,
  () => getStoredAdvertisement() ? '/pages/guide/index' : '/pages/index/newIndex',
)

async function start() {
  if (isInstalledApp()) await (await import('./platform/phone')).connectPhone([LOGIN_STATUS])
  emulateTouchWithMouse()
  handleImeComposition()
  const pinia = createPinia()
  setActivePinia(pinia)
  setLoginRule({ isSignedIn: () => useAppStore().isLogin, signIn: toLogin })
  startPages()
  createApp(App).use(pinia).mount('#app')
  retryFailedImages()
  await startUp()
}

void start()
