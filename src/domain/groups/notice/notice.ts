import type { GroupNoticeRecord } from '@/api/groups'
import type { Id } from '@/api/parameters'
import { formatClock, formatDate, readTime } from '@/ui/formatTime'

/** What the owner or an admin has told everybody in a group. */
export interface GroupNotice {
  /** Nothing when the server doesn't name it: it can't be changed then. */
  readonly id: Id | undefined
  readonly text: string
  readonly publisher: {
    readonly id: Id | undefined
    /** In this group, if the notice tells it. */
    readonly nickname: string
    readonly name: string
    readonly avatar: string
  }
  /** 2026-06-17 18:05; empty when it isn't known. */
  readonly time: string
  /** As it arrived. */
  readonly source: Partial<GroupNoticeRecord>
}

/** Nothing when there is none, or when it is blank. */
export function readGroupNotice(record?: Partial<GroupNoticeRecord>): GroupNotice | undefined {
  const text = record?.content?.trim()
  if (!record || !text) return undefined
  const { notice_id, publisher, publisher_group_nickname: nickname = '' } = record
  const time = readTime(record.updated_at)
  return {
    id: notice_id || undefined,
    text,
    publisher: { id: publisher?.uid, nickname, name: publisher?.nickname ?? '', avatar: publisher?.avatar ?? '' },
    time: time ? `${formatDate(time)} ${formatClock(time)}` : '',
    source: record,
  }
}
