import { expect, test } from 'vitest'
import type { GroupNoticeRecord } from '@/api/groups'
import { readAnnouncement } from '@/domain/groups/announcement/announcement'
import { isHiddenFromMember, getAnnouncementKey } from './announcementBanner'

const read = (source: Partial<GroupNoticeRecord>) => readAnnouncement({ content: '周六停电', ...source })!

// 22ci is the hash of "abc".
test.each([
  [{ notice_id: 5 }, '5'],
  [{ notice_id: 12, notice_version: 'abc' }, '12_22ci'],
  [{ notice_id: 12, banner_key: 'key-a' }, 'key-a'],
  [{ content: 'abc' }, 'content_22ci'],
])('%j has the key %s', (source, key) => {
  expect(getAnnouncementKey(read(source))).toBe(key)
})

const publishedAtTen = { publish_time: Date.parse('2026-06-17T10:00+08:00') / 1000 }
const getTimestamp = (clock: string) => Date.parse(`2026-06-17T${clock}+08:00`)

// The second value is the time when the member joined. 0: unknown.
test.each<[Partial<GroupNoticeRecord>, number, boolean]>([
  [{}, 0, false],
  [{ viewer_banner_status: 'read' }, 0, true],
  [{ can_show_banner: false }, 0, true],
  [{ can_show_banner: true, is_new_member: false, is_old_member: true }, 0, false],
  [{ is_new_member: true }, 0, true],
  [{ is_old_member: false }, 0, true],
  [publishedAtTen, getTimestamp('09:59'), false],
  [publishedAtTen, getTimestamp('10:00'), true],
])('%j is hidden from a member who joined at %i: %s', (source, joinedAt, isHidden) => {
  expect(isHiddenFromMember(read(source), joinedAt)).toBe(isHidden)
})
