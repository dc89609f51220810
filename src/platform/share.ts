import { copyText } from './clipboard'
import { toast } from './feedback'
import { getPlugin } from './plugins'

export type WechatScene = 'WXSceneSession' | 'WXSceneTimeline'

/** A web page, as WeChat shows it: a card with a picture. */
export interface SharedPage {
  link: string
  title: string
  summary: string
  thumbnail: string
}

interface WechatSharePlugin {
  /** Fails when the person changes their mind. */
  share: (page: SharedPage & { scene: WechatScene }) => Promise<void>
}

/** Without WeChat's own way the system offers where to share; where there is none either, the link is ready to be pasted. */
export async function shareToWechat(scene: WechatScene, page: SharedPage) {
  const wechat = getPlugin<WechatSharePlugin>('orvappWechat')
  if (wechat) return wechat.share({ scene, ...page })
  const { link, title, summary } = page
  if ('share' in navigator) return navigator.share({ title, text: summary, url: link })
  toast(await copyText(link) ? '链接已复制，可粘贴到微信' : '暂时无法分享')
}
