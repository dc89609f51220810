import { CapacitorWechat } from '@capgo/capacitor-wechat'
import { toDataUrl } from '../dataUrl'
import type { Plugins } from '../plugins'
import { shrinkPicture } from '../shrinkPicture'

let initialized: Promise<void> | undefined

/** On an iPhone, WeChat stops apps without a universal link. */
export const hasWechat = (platform: string) =>
  Boolean(import.meta.env.VITE_WECHAT_APP_ID && (platform !== 'ios' || import.meta.env.VITE_WECHAT_UNIVERSAL_LINK))

/** WeChat needs the app's id once, before any other call. */
export const initializeWechat = () => initialized ??= CapacitorWechat.initialize({
  appId: import.meta.env.VITE_WECHAT_APP_ID ?? '',
  universalLink: import.meta.env.VITE_WECHAT_UNIVERSAL_LINK || undefined,
}).catch((error) => {
  initialized = undefined
  throw error
})

/** WeChat refuses cards with large pictures. */
async function toThumbnail(address: string) {
  if (!address) return undefined
  try {
    const picture = await (await fetch(address)).blob()
    return await toDataUrl(await shrinkPicture(new File([picture], 'thumbnail', { type: picture.type }), 200, 40_000))
  } catch {
    return address // a picture of another server, which only the phone itself may load
  }
}

const scenes = { WXSceneSession: 0, WXSceneTimeline: 1 }

export const wechat: Plugins['orvappWechat'] = {
  async isInstalled() {
    await initializeWechat()
    return CapacitorWechat.isInstalled()
  },
  async authorize() {
    await initializeWechat()
    return CapacitorWechat.auth({ scope: 'snsapi_userinfo' }).catch((error) => {
      console.warn('[wechat] no login', error)
      throw new Error(/cancel|denied|superseded/i.test(String(error)) ? '已取消授权' : '微信暂时无法使用，请稍后重试')
    })
  },
  async share({ scene, link, title, summary, thumbnail }) {
    await initializeWechat()
    await CapacitorWechat.share({ scene: scenes[scene], type: 'link', link, title, description: summary, thumbUrl: await toThumbnail(thumbnail) })
  },
  async sharePicture({ scene, dataUrl }) {
    await initializeWechat()
    await CapacitorWechat.share({ scene: scenes[scene], type: 'image', imageUrl: dataUrl })
  },
  async openMiniProgram({ id, path }) {
    await initializeWechat()
    await CapacitorWechat.openMiniProgram({ username: id, path })
  },
}
