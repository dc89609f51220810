import { expect, test } from 'vitest'
import { getInitialPublishType, normalizeProfileTags } from './person'

test.each([
  [{ tab: 'goods', from: 'sq' }, 'goods'],
  [{ tab: 'news', publishType: 'goods', from: 'sq' }, 'sps'],
  [{ publishType: 'sps' }, 'sps'],
  [{}, 'buy'],
])('%j opens %s', (query, tab) => expect(getInitialPublishType(query)).toBe(tab))

test('tags that the viewer noted take the place of the person\'s own, each once', () => {
  const own = { profile_tags: ['内存', { tag_id: 3, tag_name: '显卡' }], user: { tags: [{ id: 3, name: '显卡维修' }, ' 内存 ', '', null] } }
  expect(normalizeProfileTags(own).map(({ name }) => name)).toEqual(['内存', '显卡'])
  expect(normalizeProfileTags({ ...own, user: { contact_tags: ['靠谱'] } }).map(({ name }) => name)).toEqual(['靠谱'])
})
