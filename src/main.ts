import '@fontsource/barlow/latin-500.css'
import '@fontsource/barlow/latin-600.css'
import './ui/tokens.css'
import './ui/base.css'
import { createPinia, setActivePinia } from 'pinia'
import { createApp, type Component } from 'vue'
import App from './App.vue'
import { getStoredAdvertisement } from './features/home/splash/storedAdvertisement'
import { isInstalledApp } from './platform/device'
import { forgetFailedPreloads } from './platform/forgetFailedPreloads'
import { handleImeComposition } from './platform/handleImeComposition'
import { retryFailedImages } from './platform/retryFailedImages'
import { emulateTouchWithMouse } from './platform/mouse'
import { setLoginRule, registerRoutes, startPages } from './platform/pages'
import type { Route } from './platform/pages'
import { routes } from './routes'
import { LOGIN_STATUS } from './session/cache'
import { toLogin } from './session/loginState'
import { useAppStore } from './session/store'
import { startUp } from './shell/startUp'

const screens = import.meta.glob<{ default: Component }>('./features/*/pages/*.vue')

/** A route with the file "account/Login" has its screen in `features/account/pages/Login.vue`. */
const loadScreen = async ({ file }: Route) =>
  (await screens[`./features/${file.replace('/', '/pages/')}.vue`]!()).default

/** The splash screen only appears if there is an advertisement to show. */
const getStartAddress = () => (getStoredAdvertisement() ? '/pages/guide/index' : '/pages/index/newIndex')

registerRoutes(routes, loadScreen, getStartAddress)

async function start() {
  // Keeps the login token in the keychain.
  if (isInstalledApp()) await (await import('./platform/phone')).connectPhone([LOGIN_STATUS])
  emulateTouchWithMouse()
  forgetFailedPreloads()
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
