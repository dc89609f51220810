import { CapacitorWechat } from '@capgo/capacitor-wechat'
import { toDataUrl } from '../dataUrl'
import type { Plugins } from '../plugins'
import { shrinkPicture } from '../shrinkPicture'

let initialization: Promise<void> | undefined

/** On an iPhone, the plug-in can't be initialized without a universal link. */
export const hasWechat = (platform: string) =>
  Boolean(import.meta.env.VITE_WECHAT_APP_ID && (platform !== 'ios' || import.meta.env.VITE_WECHAT_UNIVERSAL_LINK))

/** WeChat needs the app's id once, before any other call. */
export const initializeWechat = () =>
  (initialization ??= CapacitorWechat.initialize({
    appId: import.meta.env.VITE_WECHAT_APP_ID ?? '',
    universalLink: import.meta.env.VITE_WECHAT_UNIVERSAL_LINK || undefined,
  }).catch(error => {
    initialization = undefined
    throw error
  }))

/** WeChat refuses cards with large pictures. */
const MAX_THUMBNAIL_PIXELS = 200 ** 2

/** Shrinks a picture for a card. */
async function toThumbnail(url: string) {
  if (!url) return undefined
  try {
    const picture = await (await fetch(url)).blob()
    return await toDataUrl(
      await shrinkPicture(new File([picture], 'thumbnail', { type: picture.type }), Infinity, MAX_THUMBNAIL_PIXELS),
    )
  } catch {
    return url // another server's picture, which this page may not read, but WeChat can load
  }
}

/** WeChat's codes for where to share: in a chat, or in the timeline. */
const sceneCodes = { WXSceneSession: 0, WXSceneTimeline: 1 }

export const wechat: Plugins['orvappWechat'] = {
  async isInstalled() {
    await initializeWechat()
    return CapacitorWechat.isInstalled()
  },
  async authorize() {
    await initializeWechat()
    return CapacitorWechat.auth({ scope: 'snsapi_userinfo' }).catch(error => {
      console.warn('[wechat] the login failed', error)
      // `superseded`: another login was started meanwhile.
      throw new Error(/cancel|denied|superseded/i.test(String(error)) ? '已取消授权' : '微信暂时无法使用，请稍后重试')
    })
  },
  async share({ scene, link, title, summary, thumbnail }) {
    await initializeWechat()
    await CapacitorWechat.share({
      scene: sceneCodes[scene],
      type: 'link',
      link,
      title,
      description: summary,
      thumbUrl: await toThumbnail(thumbnail),
    })
  },
  async openMiniProgram({ id, path }) {
    await initializeWechat()
    await CapacitorWechat.openMiniProgram({ username: id, path })
  },
}
