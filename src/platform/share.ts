import { savePicture } from './album'
import { copyText } from './clipboard'
import { toDataUrl } from './dataUrl'
import { toast } from './feedback'
import { getPlugin } from './plugins'

export type WechatScene = 'WXSceneSession' | 'WXSceneTimeline'

/** A web page, as WeChat shows it: a card with a picture. */
interface SharedPage {
  link: string
  title: string
  summary: string
  /** Its address, or a picture that was drawn here. */
  thumbnail: string | Blob
}

export interface WechatSharePlugin {
  /** Fails when the person changes their mind. */
  share: (page: Omit<SharedPage, 'thumbnail'> & { thumbnail: string, scene: WechatScene }) => Promise<void>
  sharePicture: (picture: { dataUrl: string, scene: WechatScene }) => Promise<void>
}

const getWechat = () => getPlugin('orvappWechat')

/**
 * Without WeChat's own way the system offers where to share. Where there is none either, the link is ready to be pasted;
 * the person has been told so, and the answer is `false`.
 */
export async function shareToWechat(scene: WechatScene, page: SharedPage) {
  const wechat = getWechat()
  const { link, title, summary, thumbnail } = page
  if (wechat) await wechat.share({ scene, link, title, summary, thumbnail: typeof thumbnail === 'string' ? thumbnail : await toDataUrl(thumbnail) })
  else if ('share' in navigator) await navigator.share({ title, text: summary, url: link })
  else {
    toast(await copyText(link) ? '链接已复制，可粘贴到微信' : '分享失败，请重试')
    return false
  }
  return true
}

/** A picture alone. Where nobody takes one, it is saved, ready to be sent. */
export async function sharePicture(scene: WechatScene, picture: File) {
  const wechat = getWechat()
  if (wechat) return wechat.sharePicture({ scene, dataUrl: await toDataUrl(picture) })
  const shared = { files: [picture] }
  if (navigator.canShare?.(shared)) return navigator.share(shared)
  await savePicture(picture)
}
