import type { MemberRemoval, MessageFrame } from '@/api/frames'
import type { Id } from '@/api/parameters'

/** Whether a message tells that people are no longer in its group. */
export const isRemovalFromGroup = ({ notice_type = '', member_removed }: MessageFrame) =>
  member_removed === true || /^(group_member_removed|group_user_removed|member_removed?)$/.test(notice_type)

/** Whether the removal is about this person. One that names nobody is about whoever gets it. */
export const isRemovalOf = ({ user_ids }: Pick<MemberRemoval, 'user_ids'>, uid: Id | null) =>
  !user_ids.length || !uid || user_ids.some(id => String(id) === String(uid))

/** Whether a refusal says that the person is no member of the group, or that there is none any more. Only for the server's own words: people write such things too. */
export const isMembershipError = (text: string) => /移出群|移除群|踢出群|不在.*群|不是.*群成员|非群成员|已退群|已退出群|群.*已解散/s.test(text)
