import { buildLandingLink } from '@/domain/sharing/landingLink'
import { shareWithWechatContact } from '@/domain/sharing/shareWithWechatContact'

/** Shares a link to the document to WeChat. */
export const shareDocument = ({ id, title, picture = '' }: { id: number | string; title: string; picture?: string }) =>
  shareWithWechatContact({
    link: buildLandingLink({ type: 'sps' /* any record that isn't a listing */, id }, '/pages/book/detail/index'),
    title,
    summary: '算力宝典',
    thumbnail: picture,
  })
