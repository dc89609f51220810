import type { InteractionNotice } from '@/api/notices'
import type { FollowRelationRow } from '@/api/profile'
import { getUserDisplayName } from '@/domain/people/names'
import { isolateDirection } from '@/ui/isolateDirection'

/** By `pk_type`. */
const postLabels: Record<number, string> = { 1: '发布商品', 2: '发布需求', 3: '社区作品' }

/** Empty for a user without a name. */
const getName = (user?: object) => {
  const name = getUserDisplayName(user)
  return name === '用户' ? '' : isolateDirection(name)
}

/**
 * Describes the newest interaction with the user's posts: "顾南评论了你：这批内存还有吗？" The field `reply` holds the
 * other user.
 */
export function describeNotice({ notice_type, pk_type, comment_id, notice, reply: user }: InteractionNotice) {
  if (!user) return ''
  const isAboutComment = Number(comment_id) > 0
  /** By `notice_type`. */
  const actions: Record<number, string> = {
    2: `评论了你：${notice}`,
    // In the community (3), a like of the user's comment is described like one of a post.
    3: isAboutComment && pk_type !== 3 ? '赞了你的评论' : `赞了你的${postLabels[pk_type] ?? postLabels[3]}`,
    4: `收藏了你的${pk_type === 1 ? postLabels[1] : postLabels[2]}`, // community posts can't be favourites
  }
  return getName(user) + (actions[notice_type] ?? '')
}

export const describeFollower = (follow?: FollowRelationRow) =>
  follow ? `${getName(follow.follower)}关注了你` : '暂无消息'
