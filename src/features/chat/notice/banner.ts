import type { GroupNoticeRecord } from '@/api/groups'
import type { GroupNotice } from '@/domain/groups/notice/notice'
import { readTime } from '@/ui/formatTime'

function hash(text: string) {
  let sum = 0
  for (let index = 0; index < text.length; index++) sum = (Math.imul(31, sum) + text.charCodeAt(index)) >>> 0
  return sum.toString(36)
}

const recordOf = ({ source }: GroupNotice): Partial<GroupNoticeRecord> => source

/** Key for this version of a notice: after closing it, the user still sees the next version. */
export function nameNotice(notice: GroupNotice) {
  const { banner_key, notice_version, updated_at } = recordOf(notice)
  if (banner_key) return banner_key
  const { id, text } = notice
  const version = String(notice_version || updated_at || '')
  if (id === undefined) return `content_${hash([text, version].filter(Boolean).join('|'))}`
  return version ? `${id}_${hash(version)}` : String(id)
}

const withheld = ['hidden', 'dismissed', 'closed', 'seen', 'read', 'expired', 'blocked']

/** Whether the server hides the notice from this member: they have read it, or joined after it was published. */
export function isWithheld(notice: GroupNotice, joinedAt: number) {
  const { viewer_banner_status: status = '', can_show_banner, is_new_member, is_old_member, updated_at } = recordOf(notice)
  const publishedAt = readTime(updated_at)?.getTime() ?? 0
  return withheld.includes(status) || can_show_banner === false || is_new_member === true || is_old_member === false
    || (joinedAt > 0 && publishedAt > 0 && joinedAt >= publishedAt)
}
