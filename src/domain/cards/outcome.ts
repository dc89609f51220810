import type { Id } from '@/api/parameters'
import { firstNonEmptyText, firstPresent, isRecord, valuesOf } from '@/domain/fields'

/** What has become of a card that was copied into several groups. */
export interface ForwardOutcome {
  done: Id[]
  failed: { groupId: Id, reason: string }[]
}

/** The server names who failed, and not always who didn't. */
export function readForwardOutcome(data: unknown, asked: readonly Id[]): ForwardOutcome {
  const listed = (name: string) => valuesOf(data, name).find(Array.isArray) as unknown[] | undefined
  const failed = (listed('failed') ?? []).filter(isRecord).map(item => ({
    groupId: firstPresent(...valuesOf(item, 'group_id')) ?? '',
    reason: firstNonEmptyText(item.reason, item.message, item.msg) || '转发失败',
  }))
  const isFailed = (id: Id) => failed.some(({ groupId }) => String(groupId) === String(id))
  return { done: (listed('success_group_ids') as Id[] | undefined) ?? asked.filter(id => !isFailed(id)), failed }
}
