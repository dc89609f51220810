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
  if (isOwnComment(notice)) return notice.reply ? `回复：${notice.notice}` : notice.notice
  if (isReceivedComment(notice)) return notice.is_creator ? `评论了你的${getSubjectLabel(notice)}` : '评论回复了你'
  return describeLikeOrFavourite(notice)
}

/** Empty for other notices. */
export function describeLikeOrFavourite(notice: InteractionNotice) {
  if (notice.notice_type === 4) return `收藏了你的${getSubjectLabel(notice)}`
  if (notice.notice_type !== 3) return ''
  // In the community, a like of the user's comment is described like one of a post.
  const isAboutComment = Number(notice.comment_id) > 0 && !isAboutCommunityPost(notice)
  return isAboutComment ? '赞了你的评论' : `赞了你的${getSubjectLabel(notice)}`
}

/** Formats "2026-06-17 09:07:30": today as 09:07:30, other days as 06-17. */
export function formatNoticeTime(time = '', now: Date | number = getNow()) {
  const moment = readTime(time)
  if (!moment) return ''
  return formatDate(moment) === formatDate(now) ? formatClockWithSeconds(moment) : formatDate(moment).slice(5)
}

type Subject = NonNullable<InteractionNotice['product']>

/** URL of the post or listing that the notice is about. Empty if it is unknown. */
export function getNoticeUrl(notice: InteractionNotice, userId: unknown) {
  const { product } = notice
  if (!product) return ''
  return isAboutCommunityPost(notice) ? getPostUrl(notice, product) : getListingUrl(notice, product, userId)
}

/** The page scrolls to this comment. Undefined unless the notice is about a received one. */
const getCommentId = (notice: InteractionNotice) =>
  isReceivedComment(notice) ? notice.comment_id || undefined : undefined

function getPostUrl(notice: InteractionNotice, { community_id: id, is_type, uid: authorId }: Subject) {
  const comment_id = getCommentId(notice)
  const hasPictures = is_type === 1 // otherwise it is a video
  if (hasPictures) return buildUrl('/pages/plantGrass/plant_detail/index', { id, comment_id })
  const isOwnVideo = String(authorId) === String(notice.uid)
  return buildUrl('/pages/short_video/appSwiper/index', {
    id,
    user: isOwnVideo ? 1 : 0,
    uid: authorId,
    tab: 1, // recommended videos follow
    comment_id,
  })
}

function getListingUrl(notice: InteractionNotice, { id, uid: ownerId }: Subject, userId: unknown) {
  const { pk_type, notice_type, comment_id } = notice
  const isLikeOrFavourite = notice_type > 2 // 3 or 4
  // Only the owner is told about a like or favourite of the listing itself.
  const isOwner = String(ownerId) === String(userId) || (isLikeOrFavourite && !Number(comment_id))
  const path = pk_type === 2 ? '/pages/trade/buydetail/index' : '/pages/trade/goodsdetail/index'
  return buildUrl(path, {
    id,
    // 1 opens the owner's view. Left out if the server hasn't sent a `pk_type`.
    type: pk_type in listingLabels ? Number(isOwner) : undefined,
    comment_id: getCommentId(notice),
  })
}
