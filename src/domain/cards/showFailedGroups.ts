import type { Group } from '@/domain/groups/group'
import { showModal } from '@/platform/feedback'
import type { ForwardOutcome } from './forwardOutcome'

/** Shows a dialog with one line for each group that failed. */
export function showFailedGroups(title: string, failed: ForwardOutcome['failed'], groups: readonly Group[]) {
  const getGroupName = (id: string | number) => {
    const group = groups.find(other => String(other.id) === String(id))
    return group?.remark || group?.name || `群聊${id}`
  }
  return showModal({
    title,
    content: failed.map(({ groupId, reason }) => `${getGroupName(groupId)}：${reason}`).join('\n'),
    confirmText: '知道了',
    showCancel: false,
  })
}
