import { getGroupMuteStatus } from '@/api/groups'
import { isGroupDissolvedError } from '@/domain/refusals'
import { isMembershipError } from '@/session/refusals'
import type { ManagedGroup } from './managedCard'

/** The reason why the user can't write in a group; empty when they can. */
async function getMuteReason(groupId: number) {
  try {
    const { data } = await getGroupMuteStatus(groupId)
    if (data.group_mute.is_all_muted) return '该群已开启全员禁言'
    return data.member_mute.is_muted ? '您已被管理员禁言' : ''
  } catch (error) {
    if (isGroupDissolvedError(error)) return '该群聊已解散'
    // After other errors, the server decides when the user saves the change.
    return isMembershipError(error) ? '您不在该群聊中' : ''
  }
}

/** Groups where the user can't write any more, with the reasons. */
export async function findMutedGroups(groups: readonly ManagedGroup[]) {
  const reasons = await Promise.all(groups.map(({ id }) => getMuteReason(id)))
  return groups.flatMap((group, index) => (reasons[index] ? [{ group, reason: reasons[index] }] : []))
}
