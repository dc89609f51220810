import { firstNonEmptyText, firstPresent, readFlag, valuesOf } from '@/domain/fields'
import type { GroupNotice } from '@/domain/groups/notice/notice'
import { readTime } from '@/ui/formatTime'

const times = ['publish_time', 'published_at', 'updated_at', 'create_time', 'created_at']

/** A short name for a longer text. */
function hash(text: string) {
  let sum = 0
  for (let place = 0; place < text.length; place++) sum = (Math.imul(31, sum) + text.charCodeAt(place)) >>> 0
  return sum.toString(36)
}

/** Names this version of a notice: who has put it away sees the next one. */
export function nameNotice({ id, text, source }: GroupNotice) {
  const name = firstPresent(...valuesOf(source, 'banner_key'))
  if (name !== undefined) return String(name)
  const version = firstNonEmptyText(...valuesOf(source, 'notice_version', ...times))
  if (id === undefined) return `content_${hash([text, version].filter(Boolean).join('|'))}`
  return version ? `${id}_${hash(version)}` : String(id)
}

const seen = ['hidden', 'dismissed', 'closed', 'seen', 'read', 'expired', 'blocked']

/** Whether the server keeps the notice from this member: they know it, or it is older than their time in the group. */
export function isWithheld({ source }: GroupNotice, joinedAt: number) {
  const flags = (...names: string[]) => valuesOf(source, ...names).filter(value => firstNonEmptyText(value) || typeof value === 'boolean').slice(0, 1).map(readFlag)
  const publishedAt = readTime(valuesOf(source, ...times).find(Boolean))?.getTime() ?? 0
  return seen.includes(firstNonEmptyText(...valuesOf(source, 'viewer_banner_status')).toLowerCase())
    || flags('can_show_banner', 'show_banner', 'banner_visible').includes(false)
    || flags('is_new_member', 'new_member').includes(true)
    || flags('is_old_member', 'old_member').includes(false)
    || (joinedAt > 0 && publishedAt > 0 && joinedAt >= publishedAt)
}
