import { getGroupMuteStatus } from '@/api/groups'
import { isMembershipError } from '@/domain/messages/removal'
import { getErrorMessage } from '@/session/errors'
import type { ManagedGroup } from './managed'

async function getMuteReason(groupId: number) {
  try {
    const { data } = await getGroupMuteStatus(groupId)
    if (data.group_mute.is_all_muted) return '该群已开启全员禁言'
    return data.member_mute.is_muted ? '您已被管理员禁言' : ''
  } catch (error) {
    const reason = getErrorMessage(error, '')
    if (reason.includes('解散')) return '该群聊已解散'
    return isMembershipError(reason) ? '你已被移出群聊' : '' // if the reason is unknown, the server decides when the message is changed
  }
}

/** Groups where the user can't write any more, with the reasons. */
export async function findSilenced(groups: readonly ManagedGroup[]) {
  const reasons = await Promise.all(groups.map(({ id }) => getMuteReason(id)))
  return groups.flatMap((group, index) => reasons[index] ? [{ group, reason: reasons[index] }] : [])
}
