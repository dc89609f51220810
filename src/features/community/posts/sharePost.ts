import type { Post } from '@/domain/community/post'
import { buildLandingLink } from '@/domain/sharing/landingLink'
import { toast } from '@/platform/feedback'
import { shareToWechat } from '@/platform/share'

/** Sends a post to somebody in WeChat. */
export async function sharePost({ id, caption, text, cover, isFilm }: Post) {
  const path = isFilm ? '/pages/short_video/appSwiper/index' : '/pages/plantGrass/plant_detail/index'
  try {
    const link = buildLandingLink({ type: 'sps', id }, path)
    if (await shareToWechat('WXSceneSession', { link, title: caption, summary: text.slice(0, 80), thumbnail: cover })) toast('分享成功', 'success')
  } catch (error) {
    if ((error as Error).name !== 'AbortError') toast('分享失败') // who closes the choice has changed their mind
  }
}
