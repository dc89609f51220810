import { copyText } from './clipboard'
import { toDataUrl } from './dataUrl'
import { toast } from './feedback'
import { getPlugin } from './plugins'

/** Where to share: in a chat, or in the timeline. */
export type WechatScene = 'WXSceneSession' | 'WXSceneTimeline'

/** A web page, shared as a card with a picture. */
interface SharedPage {
  link: string
  title: string
  summary: string
  /** The URL of a picture, or a picture that was drawn here. */
  thumbnail: string | Blob
}

export interface WechatSharePlugin {
  /** Fails if the user cancels. */
  share: (page: Omit<SharedPage, 'thumbnail'> & { thumbnail: string; scene: WechatScene }) => Promise<void>
}

/**
 * Shares a page by WeChat, or, if it isn't installed or has no plug-in, by the system's share sheet. If there is
 * neither, copies the link, tells the user, and returns `false`.
 */
export async function shareToWechat(scene: WechatScene, page: SharedPage) {
  const plugin = getPlugin('orvappWechat')
  const wechat = (await plugin?.isInstalled())?.installed ? plugin : undefined
  const { link, title, summary, thumbnail } = page
  if (wechat) {
    const thumbnailUrl = typeof thumbnail === 'string' ? thumbnail : await toDataUrl(thumbnail)
    await wechat.share({ scene, link, title, summary, thumbnail: thumbnailUrl })
    return true
  }
  if ('share' in navigator) {
    await navigator.share({ title, text: summary, url: link })
    return true
  }
  const copiedText = plugin ? '未安装微信，链接已复制' : '链接已复制，可粘贴到微信'
  toast((await copyText(link)) ? copiedText : '分享失败，请重试')
  return false
}
