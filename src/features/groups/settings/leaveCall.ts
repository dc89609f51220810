import { disbandGroup, getGroupDetail, leaveGroup } from '@/api/groups'
import { readGroup } from '@/domain/groups/group'
import { createDeletion, isRefused } from '@/session/deletion'

/** Leaves the group, or disbands it. */
export const leaveCall = createDeletion('group_leaving', {
  remove: ({ groupId, disbands }: { groupId: number; disbands: boolean }) =>
    (disbands ? disbandGroup : leaveGroup)(groupId),
  async isGone({ groupId }) {
    // The server refuses to return a group that no longer exists. The record of any other group says whether the user
    // is a member.
    const membership = getGroupDetail(groupId).then(({ data }) => readGroup(data).isMember)
    return (await isRefused(membership)) || (await membership) === false
  },
})
