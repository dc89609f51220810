import type { InteractionNotice } from '@/api/notices'
import type { FollowRelationRow } from '@/api/profile'
import { getUserDisplayName } from '@/domain/people/names'
import { isolateDirection } from '@/ui/isolateDirection'
import { describeLikeOrFavourite, isReceivedComment } from './interactions/notice'

/** Empty for a user without a name. */
const getName = (user?: object) => {
  const name = getUserDisplayName(user)
  return name === '用户' ? '' : isolateDirection(name)
}

/**
 * Describes the newest interaction with the user's posts: "顾南评论了你：这批内存还有吗？" The field `reply` holds the
 * other user.
 */
export function describeNotice(notice: InteractionNotice) {
  if (!notice.reply) return ''
  const action = isReceivedComment(notice) ? `评论了你：${notice.notice}` : describeLikeOrFavourite(notice)
  return getName(notice.reply) + action
}

export const describeFollower = (follow?: FollowRelationRow) =>
  follow ? `${getName(follow.follower)}关注了你` : '暂无消息'
