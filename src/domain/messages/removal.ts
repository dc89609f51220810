import type { MemberRemoval, MessageFrame } from '@/api/frames'
import type { Id } from '@/api/parameters'

/** Whether a system message says that members were removed from its group. */
export const isRemovalFromGroup = ({ notice_type = '', member_removed }: MessageFrame) =>
  member_removed === true || /^(group_member_removed|group_user_removed|member_removed?)$/.test(notice_type)

/** Whether the removal is about this user. Without user ids, it is about every recipient. Also true if `uid` is missing, because then it can't be ruled out. */
export const isRemovalOf = ({ user_ids }: Pick<MemberRemoval, 'user_ids'>, uid: Id | null) =>
  !user_ids.length || !uid || user_ids.some(id => String(id) === String(uid))

/**
 * Whether an error says that the user isn't a member of the group, or that the group is gone. Only for errors from the
 * server: messages can contain the same words.
 */
export const isMembershipError = (text: string) => /移出群|移除群|踢出群|不在.*群|不是.*群成员|非群成员|已退群|已退出群|群.*已解散/s.test(text)
