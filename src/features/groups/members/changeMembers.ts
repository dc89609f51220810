import { inviteGroupMembers, muteGroupMembers, removeGroupAdmin, removeGroupMembers, setGroupAdmins, transferGroupOwner, unmuteGroupMembers } from '@/api/groups'
import type { Id } from '@/api/parameters'
import { fetchAllGroupMembers } from '@/domain/groups/members'
import type { Member } from '@/domain/groups/members'
import { withLoading } from '@/platform/feedback'
import { isRefusal } from '@/session/errors'
import type { ApiEnvelope } from '@/session/request'
import { withReadBack as settle } from '@/session/withReadBack'

interface Change {
  doing: string
  send: (group_id: Id, uids: Id[]) => Promise<ApiEnvelope>
  /** Whether the change shows in the member's record. Undefined if they aren't in the group. */
  isDone: (member?: Member) => boolean
  /** Shows the page's own error message instead of the server's. */
  isTerse?: true
}

const changes = {
  invite: {
    doing: '邀请中...',
    send: (group_id, uids) => inviteGroupMembers({ group_id, user_ids: uids.join(',') }),
    isDone: Boolean,
  },
  remove: {
    doing: '移除中...',
    send: (group_id, uids) => removeGroupMembers({ group_id, user_ids: uids.join(',') }),
    isDone: member => !member,
  },
  transfer: {
    doing: '移交中...',
    send: (group_id, [user_id]) => transferGroupOwner({ group_id, user_id: user_id! }),
    isDone: member => member?.role === 'owner',
  },
  appoint: {
    doing: '处理中...',
    send: (group_id, user_ids) => setGroupAdmins({ group_id, user_ids }),
    isDone: member => member?.role === 'admin',
    isTerse: true,
  },
  dismiss: {
    doing: '处理中...',
    send: (group_id, user_ids) => removeGroupAdmin({ group_id, user_ids }),
    isDone: member => member?.role === 'member',
    isTerse: true,
  },
  mute: {
    doing: '处理中...',
    send: (group_id, user_ids) => muteGroupMembers({ group_id, user_ids }),
    isDone: member => member?.isMuted === true,
    isTerse: true,
  },
  unmute: {
    doing: '处理中...',
    send: (group_id, user_ids) => unmuteGroupMembers({ group_id, user_ids }),
    isDone: member => member?.isMuted === false,
    isTerse: true,
  },
} satisfies Record<string, Change>

export type MemberChange = keyof typeof changes

async function isDone(change: MemberChange, groupId: Id, uids: Id[]) {
  const members = await fetchAllGroupMembers({ groupId })
  return uids.every(uid => changes[change].isDone(members.find(member => String(member.uid) === String(uid)))) || undefined
}

/** Applies a change to members, and shows a loading overlay meanwhile. */
export async function changeMembers(change: MemberChange, groupId: Id, uids: Id[]) {
  const { doing, send, isTerse }: Change = changes[change]
  try {
    await withLoading(doing, settle(send(groupId, uids), () => isDone(change, groupId, uids)))
  } catch (error) {
    throw isTerse && isRefusal(error) ? new Error('') : error
  }
}
