import { toast } from '@/platform/feedback'
import { shareToWechat } from '@/platform/share'

/** Who has closed WeChat, or the phone's own choice, has changed their mind and knows it. */
export function tellSharingFailed(error: unknown, words: string) {
  if (!/abort|cancel/i.test(String(error))) toast(words)
}

/** Sends a link to somebody in WeChat, and says how that went. */
export async function sendLink(page: Parameters<typeof shareToWechat>[1], failed = '分享失败') {
  try {
    if (await shareToWechat('WXSceneSession', page)) toast('分享成功', 'success')
  } catch (error) {
    tellSharingFailed(error, failed)
  }
}
