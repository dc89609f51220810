import type { GroupNoticeRecord } from '@/api/groups'
import type { Id } from '@/api/parameters'
import { formatClock, formatDate, readTime } from '@/ui/formatTime'

/** An announcement by the owner or an admin to all members. */
export interface GroupAnnouncement {
  /** Undefined when the server sends no id. The announcement can't be changed then. */
  readonly id: Id | undefined
  readonly text: string
  readonly publisher: {
    readonly id: Id | undefined
    /** Name in this group; empty when the record doesn't include it. */
    readonly nickname: string
    readonly name: string
    readonly avatar: string
  }
  /** 2026-06-17 18:05; empty when unknown. */
  readonly time: string
  /** The server's record. */
  readonly source: Partial<GroupNoticeRecord>
}

/** Undefined for a missing or blank announcement. */
export function readAnnouncement(record?: Partial<GroupNoticeRecord>): GroupAnnouncement | undefined {
  const text = record?.content?.trim()
  if (!record || !text) return undefined
  const { notice_id, publisher, publisher_group_nickname: nickname = '' } = record
  const time = readTime(record.publish_time)
  return {
    id: notice_id || undefined,
    text,
    publisher: { id: publisher?.uid, nickname, name: publisher?.nickname ?? '', avatar: publisher?.avatar ?? '' },
    time: time ? `${formatDate(time)} ${formatClock(time)}` : '',
    source: record,
  }
}
