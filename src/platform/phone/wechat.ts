import { CapacitorWechat } from '@capgo/capacitor-wechat'
import type { WechatPlugin } from '../loginProviders'
import type { WechatSharePlugin } from '../share'

type Wechat = WechatPlugin & WechatSharePlugin & { openMiniProgram: (program: { id: string, path: string }) => Promise<void> }

let ready: Promise<void> | undefined

/** On an iPhone WeChat ends an app that gives it no address to come back to. */
export const hasWechat = (platform: string) =>
  Boolean(import.meta.env.VITE_WECHAT_APP_ID && (platform !== 'ios' || import.meta.env.VITE_WECHAT_UNIVERSAL_LINK))

/** WeChat has to know which app speaks, once. */
export const introduceApp = () => ready ??= CapacitorWechat.initialize({
  appId: import.meta.env.VITE_WECHAT_APP_ID ?? '',
  universalLink: import.meta.env.VITE_WECHAT_UNIVERSAL_LINK || undefined,
}).catch((error) => {
  ready = undefined
  throw error
})

const scenes = { WXSceneSession: 0, WXSceneTimeline: 1 }

export const wechat: Wechat = {
  async isInstalled() {
    await introduceApp()
    return CapacitorWechat.isInstalled()
  },
  async authorize() {
    await introduceApp()
    return CapacitorWechat.auth({ scope: 'snsapi_userinfo' })
  },
  async share({ scene, link, title, summary, thumbnail }) {
    await introduceApp()
    await CapacitorWechat.share({ scene: scenes[scene], type: 'link', link, title, description: summary, thumbUrl: thumbnail || undefined })
  },
  async sharePicture({ scene, dataUrl }) {
    await introduceApp()
    await CapacitorWechat.share({ scene: scenes[scene], type: 'image', imageUrl: dataUrl })
  },
  async openMiniProgram({ id, path }) {
    await introduceApp()
    await CapacitorWechat.openMiniProgram({ username: id, path })
  },
}
