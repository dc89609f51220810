import type { TradeComment } from '@/api/trade'
import type { ShownComment } from '@/domain/comments/comment'

export const REPLIES_PER_PAGE = 10

/** A comment with its loaded replies, which are kept while it is collapsed. */
export interface Thread {
  comment: TradeComment
  replies: TradeComment[]
  isExpanded: boolean
  /** All replies are loaded. */
  isComplete: boolean
}

export const createThread = (comment: TradeComment): Thread => ({
  comment,
  replies: [],
  isExpanded: false,
  isComplete: !comment.child_count,
})

/** Text and action of the button below a comment: 展开3条回复 or 收起. Undefined without replies. */
export function getRepliesToggle({ comment: { child_count = 0 }, replies, isExpanded, isComplete }: Thread) {
  if (!child_count) return undefined
  if (isExpanded && isComplete) return { action: 'collapse', text: '收起' } as const
  const remainingCount = isExpanded ? child_count - replies.length : child_count
  return { action: isExpanded || !replies.length ? 'load' : 'expand', text: `展开${remainingCount}条回复` } as const
}

/** Adds a page of replies, and shows them. */
export function addReplies(thread: Thread, page: readonly TradeComment[]) {
  const loadedIds = new Set(thread.replies.map(({ id }) => id))
  thread.replies.push(...page.filter(({ id }) => !loadedIds.has(id)))
  thread.isExpanded = true
  thread.isComplete = page.length < REPLIES_PER_PAGE || thread.replies.length >= (thread.comment.child_count ?? 0)
}

/** Users who are marked in the comments: the listing's owner and the viewer. */
interface Roles {
  ownerId: unknown
  ownerLabel: string
  viewerId: unknown
}

const getBadges = (uid: number, { ownerId, ownerLabel, viewerId }: Roles) => [
  ...(String(uid) === String(ownerId) ? [ownerLabel] : []),
  ...(String(uid) === String(viewerId) ? ['我'] : []),
]

function getReplyToName({ uid, nickname }: NonNullable<TradeComment['reply']>, roles: Roles) {
  const badges = getBadges(uid, roles)
  return badges.length ? `${nickname}（${badges.join('、')}）` : nickname
}

export function toShownComment(comment: TradeComment, roles: Roles): ShownComment {
  const { id, uid, user, reply, content, time_ago, like_count, has_liked } = comment
  return {
    id,
    name: user.nickname,
    avatar: user.avatar,
    badges: getBadges(uid, roles),
    text: content,
    time: time_ago,
    likes: like_count,
    hidesZeroLikes: true,
    liked: has_liked === 1,
    replyToName: reply && getReplyToName(reply, roles),
    isOwn: String(uid) === String(roles.viewerId),
  }
}
