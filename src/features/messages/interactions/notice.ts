import type { InteractionNotice } from '@/api/notices'
import { buildUrl } from '@/platform/pages/address'
import { formatDate, formatClockWithSeconds, readTime } from '@/ui/formatTime'
import { getNow } from '@/ui/now'

/**
 * Tabs of the page with interactions. The values are lists of the server's `notice_type`; an empty one stands for all.
 */
export const noticeTabs = [
  { value: '', label: '消息' },
  { value: '3,4', label: '赞和收藏' },
  { value: '2', label: '收到评论' },
  { value: '1', label: '发出评论' },
]

/** Labels of second-hand listings by `pk_type`: 1 is an offer, 2 a wish. 3 is a post in the community. */
const listingLabels: Record<number, string> = { 1: '发布商品', 2: '发布需求' }
const getSubjectLabel = ({ pk_type }: InteractionNotice) => listingLabels[pk_type] ?? '社区作品'

export const isOwnComment = ({ notice_type }: InteractionNotice) => notice_type === 1
export const isReceivedComment = ({ notice_type }: InteractionNotice) => notice_type === 2
export const isAboutCommunityPost = ({ pk_type }: InteractionNotice) => pk_type === 3

/** Describes the notice. The text of a comment is shown separately, except the user's own. */
export function describeInteraction(notice: InteractionNotice) {
  switch (notice.notice_type) {
    case 1:
      return notice.reply ? `回复：${notice.notice}` : notice.notice
    case 2:
      return notice.is_creator ? `评论了你的${getSubjectLabel(notice)}` : '评论回复了你'
    // In the community, a like of the user's comment is described like one of a post.
    case 3:
      return Number(notice.comment_id) && !isAboutCommunityPost(notice)
        ? '赞了你的评论'
        : `赞了你的${getSubjectLabel(notice)}`
    case 4:
      return `收藏了你的${getSubjectLabel(notice)}`
  }
}

/** Formats "2026-06-17 09:07:30": today as 09:07:30, other days as 06-17. */
export function formatNoticeTime(time = '', now: Date | number = getNow()) {
  const moment = readTime(time)
  if (!moment) return ''
  return formatDate(moment) === formatDate(now) ? formatClockWithSeconds(moment) : formatDate(moment).slice(5)
}

/**
 * URL of the post or listing that the notice is about. Empty if it is unknown. Owners get their own view of a listing.
 * `comment_id` makes the page scroll to a received comment.
 */
export function getNoticeUrl(notice: InteractionNotice, userId: unknown) {
  const { product, pk_type, notice_type, comment_id, uid } = notice
  if (!product) return ''
  const isLikeOrFavourite = notice_type > 2 // 3 or 4
  // Only the owner is told about a like or favourite of the listing itself.
  const isOwner = String(product.uid) === String(userId) || (isLikeOrFavourite && !Number(comment_id))
  const commentId = isReceivedComment(notice) ? comment_id || undefined : undefined
  if (isAboutCommunityPost(notice)) {
    const id = product.community_id
    const hasPictures = product.is_type === 1 // otherwise it is a video
    if (hasPictures) return buildUrl('/pages/plantGrass/plant_detail/index', { id, comment_id: commentId })
    // `uid` is the user who got the notice, like `userId`, and `product.uid` the author.
    const isOwnVideo = String(product.uid) === String(uid)
    // `tab` 1: recommended videos follow.
    return buildUrl('/pages/short_video/appSwiper/index', {
      id,
      user: isOwnVideo ? 1 : 0,
      uid: product.uid,
      tab: 1,
      comment_id: commentId,
    })
  }
  const path = pk_type === 2 ? '/pages/trade/buydetail/index' : '/pages/trade/goodsdetail/index'
  // `type` 1 opens the owner's view. It is left out if the server hasn't sent a `pk_type`.
  return buildUrl(path, {
    id: product.id,
    type: pk_type in listingLabels ? Number(isOwner) : undefined,
    comment_id: commentId,
  })
}
