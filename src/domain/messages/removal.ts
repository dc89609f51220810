import type { MemberRemoval, MessageFrame } from '@/api/frames'
import type { Id } from '@/api/parameters'

/** Whether a system message says that members were removed from its group. */
export const isRemovalFromGroup = ({ notice_type = '', member_removed }: MessageFrame) =>
  member_removed === true || /^(group_member_removed|group_user_removed|member_removed?)$/.test(notice_type)

/**
 * Whether the removal names this user. One that names nobody can be a refused message, whose mentioned user isn't in
 * the group: then only the group's record tells who was removed.
 */
export const isRemovalOf = ({ user_ids }: Pick<MemberRemoval, 'user_ids'>, uid: Id | null) =>
  user_ids.some(id => String(id) === String(uid))
