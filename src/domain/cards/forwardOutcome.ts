import type { Id } from '@/api/parameters'
import type { ForwardReply } from '@/api/supply'

/** Result of publishing or copying a card into several groups. */
export interface ForwardOutcome {
  /** Ids of the groups that have the card now. */
  succeeded: Id[]
  failed: { groupId: Id; reason: string }[]
}

/** The server lists the failed groups, but not always the successful ones. */
export function readForwardOutcome(reply: ForwardReply | null, requestedIds: readonly Id[]): ForwardOutcome {
  const failed = (reply?.failed ?? []).map(({ group_id: groupId, reason }) => ({
    groupId,
    reason: reason || '转发失败',
  }))
  const isFailed = (id: Id) => failed.some(({ groupId }) => String(groupId) === String(id))
  return { succeeded: reply?.success_group_ids ?? requestedIds.filter(id => !isFailed(id)), failed }
}
