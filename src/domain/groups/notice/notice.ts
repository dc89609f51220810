import type { Id } from '@/api/parameters'
import { firstNonEmptyText, firstSet, isRecord, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { getUserDisplayName } from '@/domain/people/names'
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
  readonly source: Fields
}

/** The notice in a reply or a frame, in whatever it is wrapped. Nothing when there is none, or when it is blank. */
export function readGroupNotice(data: unknown): GroupNotice | undefined {
  if (Array.isArray(data)) return readGroupNotice(data[0])
  if (!isRecord(data)) return undefined
  const inner = [...valuesOf(data, 'notice', 'latest_notice', 'group_notice'), data.data].find(value => typeof value === 'object' && value !== null)
  if (inner) return readGroupNotice(inner)
  const text = firstNonEmptyText(data.content, data.notice, data.announcement, ...valuesOf(data, 'group_notice'), data.text)
  if (!text) return undefined

  const time = readTime(valuesOf(data, 'publish_time', 'published_at', 'updated_at', 'create_time', 'created_at').find(Boolean))
  return {
    id: firstSet(...valuesOf(data, 'notice_id', 'group_notice_id'), data.id),
    text,
    publisher: readPublisher(data),
    time: time ? `${formatDate(time)} ${formatClock(time)}` : '',
    source: data,
  }
}

function readPublisher(notice: Fields) {
  const person = recordOf(notice, 'publisher', 'publisher_info')
  const names = valuesOf(notice, 'publisher_name', 'publisher_nickname')
  const name = getUserDisplayName({ ...person, nickname: firstNonEmptyText(person.nickname, ...names) })
  return {
    id: firstSet(...valuesOf(notice, 'publisher_id', 'publisher_uid', 'user_id'), ...valuesOf(person, 'user_id', 'uid', 'uuid'), person.id),
    nickname: firstNonEmptyText(...valuesOf(notice, 'publisher_group_nickname', 'publisher_member_nickname'), ...valuesOf(person, 'group_nickname', 'member_nickname')),
    name: name === '用户' ? '' : name,
    avatar: firstNonEmptyText(...valuesOf(notice, 'publisher_avatar'), ...valuesOf(person, 'avatar', 'user_avatar')),
  }
}
