/*
 * Sends a change of group members and, through a read-back, can settle a lost reply from the
 * member list. Each entry of the table pairs a request with a check on one member's record.
 * `changeMembers` starts the request and hands its promise to `withReadBack`, together with a
 * callback that loads the list and runs that check for the same uids.
 */
import {
  inviteGroupMembers,
  muteGroupMembers,
  removeGroupAdmin,
  removeGroupMembers,
  setGroupAdmins,
  transferGroupOwner,
  unmuteGroupMembers,
} from '@/api/groups'
import type { Id } from '@/api/parameters'
import { fetchAllGroupMembers } from '@/domain/groups/members'
import type { Member } from '@/domain/groups/members'
import { withLoading } from '@/platform/feedback'
import { withReadBack } from '@/session/lostReply'
import type { ApiEnvelope } from '@/session/request'

interface Change {
  loadingText: string
  send: (group_id: Id, uids: Id[]) => Promise<ApiEnvelope>
  /**
   * After a lost reply: whether the member's record shows the change. The record is undefined for users outside of the
   * group.
   */
  isDone: (member?: Member) => boolean
}

const memberChanges = {
  invite: {
    loadingText: '邀请中...',
    // This request takes the ids as one string: [8, 9] is sent as "8,9". The admin and mute
    // requests take the array itself.
    send: (group_id, uids) => inviteGroupMembers({ group_id, user_ids: uids.join(',') }),
    isDone: Boolean, // there is a record: the user is a member
  },
  remove: {
    loadingText: '移除中...',
    send: (group_id, uids) => removeGroupMembers({ group_id, user_ids: uids.join(',') }),
    isDone: member => !member,
  },
  transfer: {
    loadingText: '移交中...',
    // Sends the first uid only, so pass exactly one: the read-back expects every uid given to be
    // the owner.
    send: (group_id, [user_id]) => transferGroupOwner({ group_id, user_id: user_id! }),
    isDone: member => member?.role === 'owner',
  },
  appoint: {
    loadingText: '处理中...',
    send: (group_id, user_ids) => setGroupAdmins({ group_id, user_ids }),
    isDone: member => member?.role === 'admin',
  },
  dismiss: {
    loadingText: '处理中...',
    send: (group_id, user_ids) => removeGroupAdmin({ group_id, user_ids }),
    isDone: member => member?.role === 'member',
  },
  mute: {
    loadingText: '处理中...',
    send: (group_id, user_ids) => muteGroupMembers({ group_id, user_ids }),
    // The strict comparison matters: without a record the value is undefined, which proves neither
    // a mute nor an unmute.
    isDone: member => member?.isMuted === true,
  },
  unmute: {
    loadingText: '处理中...',
    send: (group_id, user_ids) => unmuteGroupMembers({ group_id, user_ids }),
    isDone: member => member?.isMuted === false,
  },
} satisfies Record<string, Change>

export type MemberChange = keyof typeof memberChanges

async function areAllDone(change: MemberChange, groupId: Id, uids: Id[]) {
  const members = await fetchAllGroupMembers({ groupId })
  // Compared as strings, so that 8 and "8" are the same user.
  const findMember = (uid: Id) => members.find(member => String(member.uid) === String(uid))
  // One unchanged member makes the whole change count as not done. An empty list of uids would
  // count as done.
  return uids.every(uid => memberChanges[change].isDone(findMember(uid)))
}

/** Applies a change to members, and shows a loading overlay meanwhile. */
export async function changeMembers(change: MemberChange, groupId: Id, uids: Id[]) {
  const { loadingText, send } = memberChanges[change]
  await withLoading(
    loadingText,
    withReadBack(send(groupId, uids), () => areAllDone(change, groupId, uids)),
  )
}
