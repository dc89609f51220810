import type { GroupAnnouncement } from '@/domain/groups/announcement/announcement'
import { readTime } from '@/ui/formatTime'

/** A short text that changes with the given one. Stored keys contain it, so the result must stay the same. */
function hash(text: string) {
  let sum = 0
  for (let index = 0; index < text.length; index++) sum = (Math.imul(31, sum) + text.charCodeAt(index)) >>> 0
  return sum.toString(36)
}

/** Key for this version of an announcement. After closing one version, the user still sees the next one. */
export function getAnnouncementKey(announcement: GroupAnnouncement) {
  const { banner_key, notice_version, updated_at, publish_time } = announcement.source
  if (banner_key) return banner_key
  const { id, text } = announcement
  const version = String(notice_version || updated_at || publish_time || '')
  if (id === undefined) return `content_${hash([text, version].filter(Boolean).join('|'))}`
  return version ? `${id}_${hash(version)}` : String(id)
}

const hiddenStatuses = ['hidden', 'dismissed', 'closed', 'seen', 'read', 'expired', 'blocked']

/**
 * Members don't see an announcement that they have read already, or that was published before they joined. `joinedAt`
 * is in milliseconds, and 0 if it is unknown.
 */
export function isHiddenFromMember(announcement: GroupAnnouncement, joinedAt: number) {
  const {
    viewer_banner_status: status = '',
    can_show_banner,
    is_new_member,
    is_old_member,
    publish_time,
  } = announcement.source
  const isHiddenByServer =
    hiddenStatuses.includes(status) || can_show_banner === false || is_new_member === true || is_old_member === false
  const publishedAt = readTime(publish_time)?.getTime() ?? 0
  return isHiddenByServer || (joinedAt > 0 && publishedAt > 0 && joinedAt >= publishedAt)
}
