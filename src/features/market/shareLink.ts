import { getWebOrigin } from '@/platform/device'
import { showLoading, toast } from '@/platform/feedback'
import { shareToWechat } from '@/platform/share'
import { HTTP_REQUEST_URL } from '@/session/config'

/** Sends a page of the market to somebody in WeChat. `address` begins with a slash. */
export async function shareLink(address: string, page: { title: string, summary: string, picture?: string }) {
  const done = showLoading('加载中')
  const origin = HTTP_REQUEST_URL || getWebOrigin()
  try {
    const isShared = await shareToWechat('WXSceneSession', { link: origin + address, title: page.title, summary: page.summary, thumbnail: page.picture ?? '' })
    done()
    if (isShared) toast('分享成功', 'success')
  } catch (error) {
    done()
    // Who closes the system's own choice has changed their mind.
    if ((error as Error).name !== 'AbortError') toast('分享失败')
  }
}
