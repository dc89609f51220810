import { toast } from '@/platform/feedback'
import { shareToWechat } from '@/platform/share'

/** Shows a failure, unless the user has cancelled in WeChat or in the phone's own share sheet. */
export function showSharingError(error: unknown, text: string) {
  if (!/abort|cancel/i.test(String(error))) toast(text)
}

/**
 * Shares a link with a WeChat contact, and shows the result. If `shareToWechat` can only copy the link, it says so
 * itself.
 */
export async function shareWithWechatContact(
  sharedPage: Parameters<typeof shareToWechat>[1],
  failureText = '分享失败',
) {
  try {
    if (await shareToWechat('WXSceneSession', sharedPage)) toast('分享成功', 'success')
  } catch (error) {
    showSharingError(error, failureText)
  }
}
