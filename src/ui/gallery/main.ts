/* eslint-disable no-restricted-globals -- a page of its own, for development */
import '@fontsource/barlow/latin-500.css'
import '@fontsource/barlow/latin-600.css'
import '../tokens.css'
import '../base.css'
import './stack.css'
import { createPinia } from 'pinia'
import { createApp, h } from 'vue'
import { emulateTouchWithMouse } from '@/platform/mouse'
import { navigation, registerRoutes } from '@/platform/pages'
import FeedbackLayer from '../FeedbackLayer.vue'
import PageStack from '../PageStack.vue'
import Gallery from './Gallery.vue'

emulateTouchWithMouse()
// Has to come before `relaunch`, which opens this path.
registerRoutes({ '/gallery': { title: '界面部件', file: 'Gallery' } }, async () => Gallery)
// The hash picks what to show: `#Button` becomes `onlyName=Button`. Awaited, so that the
// navigation is done before the app mounts.
await navigation.relaunch(`/gallery?onlyName=${location.hash.slice(1)}`)
// The hash is read just once, at the start, so a new one needs a reload.
addEventListener('hashchange', () => location.reload())
createApp({ render: () => [h(PageStack), h(FeedbackLayer)] })
  .use(createPinia())
  .mount('#phone')
