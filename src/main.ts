import '@fontsource/barlow/latin-500.css'
import '@fontsource/barlow/latin-600.css'
import './ui/tokens.css'
import './ui/base.css'
import { createPinia, setActivePinia } from 'pinia'
import { createApp, type Component } from 'vue'
import App from './App.vue'
import { letMouseTouch } from './platform/mouse'
import { registerRoutes, startPages } from './platform/pages'
import { routes } from './routes'
import { startUp } from './shell/startUp'

const screens = import.meta.glob<{ default: Component }>('./features/*/pages/*.vue')

registerRoutes(routes, async (file) => {
  const [feature, name] = file.split('/')
  return (await screens[`./features/${feature}/pages/${name}.vue`]?.())?.default
})

letMouseTouch()
const pinia = createPinia()
setActivePinia(pinia)
startPages()
createApp(App).use(pinia).mount('#app')
void startUp()
