import type { Post } from '@/domain/community/post'
import { buildLandingLink } from '@/domain/sharing/landingLink'
import { shareWithWechatContact } from '@/domain/sharing/shareWithWechatContact'

/** Shares a post to WeChat. The link's type `sps` stands for any record that isn't a listing. */
export const sharePost = ({ id, caption, text, cover, isVideo }: Post) =>
  shareWithWechatContact({
    link: buildLandingLink(
      { type: 'sps', id },
      isVideo ? '/pages/short_video/appSwiper/index' : '/pages/plantGrass/plant_detail/index',
    ),
    title: caption,
    summary: text.slice(0, 80),
    thumbnail: cover,
  })
