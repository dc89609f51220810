import { expect, test } from 'vitest'
import { getInitialTab, normalizeProfileTags } from './user'

test.each([
  [{ tab: 'goods', from: 'sq' }, 'goods'],
  // There is no tab `news`, and links from the community (`sq`) open the posts (`sps`).
  [{ tab: 'news', publishType: 'goods', from: 'sq' }, 'sps'],
  [{ publishType: 'sps' }, 'sps'],
  [{}, 'buy'],
])('the query %j opens the tab %s', (query, tab) => expect(getInitialTab(query)).toBe(tab))

test("shows the viewer's own tags for a user instead of the profile's tags, without duplicates", () => {
  const profile_tags = [
    { tag_name: '内存' },
    { tag_id: 3, tag_name: '显卡' },
    { tag_id: '3', tag_name: '显卡维修' },
    { tag_name: '内存' },
    { tag_name: '' },
  ]
  const contact_tags = [{ tag_name: '靠谱' }]
  expect(normalizeProfileTags({ profile_tags, contact_tags: [] }).map(({ tag_name }) => tag_name)).toEqual([
    '内存',
    '显卡',
  ])
  expect(normalizeProfileTags({ profile_tags, contact_tags })).toEqual(contact_tags)
})
