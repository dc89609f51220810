import { toast } from '@/platform/feedback'
import { shareToWechat } from '@/platform/share'

/** Sends a link to somebody in WeChat, and says how that went. */
export async function sendLink(page: Parameters<typeof shareToWechat>[1]) {
  try {
    if (await shareToWechat('WXSceneSession', page)) toast('分享成功', 'success')
  } catch (error) {
    if ((error as Error).name !== 'AbortError') toast('分享失败') // who closes the choice has changed their mind
  }
}
