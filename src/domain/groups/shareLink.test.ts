import { expect, test } from 'vitest'
import { queryOf } from '@/platform/pages/address'
import { buildGroupShareDisplayQuery, buildGroupShareUrl, parseGroupShareSnapshot } from './shareLink'
import { buildGroupTimelineJoinQuery, resolveGroupTimelineEntry } from './timelineLink'

test("a shared link contains the group's data, up to its maximum length", () => {
  const group = { groupId: 7, groupNumber: 123, groupName: 'A B', memberCount: 12, joinType: 2 }
  // The web page expects a name that is encoded twice.
  expect(buildGroupShareUrl(group)).toBe(
    '/pages/chat/group_chat/apply_join_group?groupId=7&groupNumber=123&join_method=share&inner_frame=1&groupName=A%2520B&memberCount=12&joinType=2',
  )
  expect(buildGroupShareUrl({ groupName: 'A' })).toBe('')

  // The introduction is too long, and left out.
  const longGroup = { ...group, groupAvatar: 'https://a.test/1.png', groupIntro: '现货'.repeat(150) }
  expect(queryOf(`?${buildGroupShareDisplayQuery(longGroup)}`)).toEqual({
    groupName: 'A%20B',
    memberCount: '12',
    groupAvatar: 'https%3A%2F%2Fa.test%2F1.png',
    joinType: '2',
  })
  expect(buildGroupTimelineJoinQuery(longGroup).length).toBeLessThanOrEqual(1800)
})

// Names have up to 80 characters. Invalid values are left out.
test.each([
  [{ groupName: '🐱'.repeat(90) }, { group_name: '🐱'.repeat(80) }],
  [{ memberCount: 12.9, group_avatar: 'ftp://a.test/1.png' }, { member_count: 12 }],
  [
    { memberCount: '', member_count: '8', groupAvatar: 'HTTPS://a.test/1.png' },
    { member_count: 8, group_avatar: 'HTTPS://a.test/1.png' },
  ],
  [{ memberCount: -1, joinType: '3', groupIntro: ' ' }, {}],
])('reads %j as %j', (fields, snapshot) => {
  expect(parseGroupShareSnapshot(fields)).toEqual(snapshot)
})

/** WeChat's scene for the preview inside Moments. */
const PREVIEW_SCENE = '1154'

test('a link from Moments opens the join page, and inside Moments only a preview; other links and links without a group are ignored', () => {
  const query = queryOf(`?${buildGroupTimelineJoinQuery({ groupId: 5, groupName: '算力 & 现货' })}`)
  expect(resolveGroupTimelineEntry(query)).toMatchObject({
    isSinglePage: false,
    joinPath: '/pages/chat/group_chat/apply_join_group?groupId=5&join_method=share',
  })
  expect(resolveGroupTimelineEntry(query, PREVIEW_SCENE)).toMatchObject({
    isSinglePage: true,
    detail: { group_name: '算力 & 现货' },
  })
  expect(resolveGroupTimelineEntry({ ...query, timeline_join: 'true' })).toBeUndefined()
  expect(resolveGroupTimelineEntry({ timeline_join: '1' })).toBeUndefined()
})
