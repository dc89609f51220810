import { buildLandingLink } from '@/domain/sharing/landingLink'
import { toast } from '@/platform/feedback'
import { shareToWechat } from '@/platform/share'

/** Sends a document to somebody in WeChat, as a link to its page. */
export async function shareDocument({ id, title, picture = '' }: { id: number | string, title: string, picture?: string }) {
  try {
    const link = buildLandingLink({ type: 'sps', id }, '/pages/book/detail/index')
    if (await shareToWechat('WXSceneSession', { link, title, summary: '算力宝典', thumbnail: picture })) toast('分享成功', 'success')
  } catch (error) {
    if ((error as Error).name !== 'AbortError') toast('分享失败') // who closes the choice has changed their mind
  }
}
