import type { Group } from '@/domain/groups/group'
import { showModal } from '@/platform/feedback'
import type { ForwardOutcome } from './outcome'

/** Shows a dialog with one line for each group that failed. */
export function tellFailures(title: string, failed: ForwardOutcome['failed'], groups: readonly Group[]) {
  const nameOf = (id: string | number) => {
    const group = groups.find(other => String(other.id) === String(id))
    return group?.remark || group?.name || `群聊${id}`
  }
  return showModal({ title, content: failed.map(({ groupId, reason }) => `${nameOf(groupId)}：${reason}`).join('\n'), confirmText: '知道了', showCancel: false })
}
