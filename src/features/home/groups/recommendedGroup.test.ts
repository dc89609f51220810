import { expect, test } from 'vitest'
import type { IndexCard } from '@/api/groups'
import { getCardText, readNewestCardTexts } from './cardTexts'
import { readRecommendedGroups } from './recommendedGroup'

test('lists each group with an id once, with the data of its first record, at most four tags, and default values for missing fields', () => {
  const group = { group_name: '', tags: [], early_member_avatars: [], cards: [] }
  const groups = [
    {
      ...group,
      group_id: 7,
      group_name: '算力群',
      member_info: { group_remark: '同行' },
      tags: [{ tag_name: 'a' }],
      cards: [{ title: '收卡', summary: [] }],
    },
    { ...group, group_id: 7, group_name: '另一个' },
    {
      ...group,
      group_id: 9,
      member_count: 0,
      today_card_count: 3,
      tags: ['现货', '拼单', 'a', 'b', 'c'].map(tag_name => ({ tag_name })),
    },
    { ...group, group_id: undefined },
  ]
  // Without `today_card_count`, the cards in the record are counted.
  expect(readRecommendedGroups(groups as never)).toMatchObject([
    { id: 7, name: '同行', tags: ['a'], todayCardCount: 1, cardTexts: ['询价：收卡'] },
    { id: 9, name: '群聊', memberCount: 0, tags: ['现货', '拼单', 'a', 'b'], todayCardCount: 3, cardTexts: [] },
  ])
})

const card = (fields: object) => ({ summary: [], ...fields }) as unknown as IndexCard

test.each([
  [{ card_type: 'purchase', market_category_name: '内存', market_product_name: 'DDR5 64G' }, '求购：内存/DDR5 64G'],
  // The name contains the category.
  [{ card_type: 'product', market_category_name: 'GPU', market_product_name: 'GPU 8卡' }, '出售：GPU 8卡'],
  [{ content: ' 八卡整机还有吗 ' }, '询价：八卡整机还有吗'],
  [
    {
      card_type: 'purchase',
      summary: [
        { label: '型号', value: 'U.2 7.68T' },
        { label: '品类：', value: '硬盘' },
      ],
    },
    '求购：硬盘/U.2 7.68T',
  ],
  [{ card_type: 'product' }, ''],
])('shows %j as %s', (fields, text) => expect(getCardText(card(fields))).toBe(text))

test('shows the newest cards, the oldest of them first; if none has a time, the first ones', () => {
  const cards = [
    { title: 'A', sent_at: 1_781_000_300 },
    { title: 'B' },
    { title: 'C', sent_at: 1_781_000_100 },
    { title: 'D', sent_at: 1_781_000_300 },
  ].map(card)
  expect(readNewestCardTexts(cards, 2)).toEqual(['询价：A', '询价：D'])
  expect(readNewestCardTexts(cards, 3)).toEqual(['询价：C', '询价：A', '询价：D'])
  const cardsWithoutTime = cards.map(({ title }) => card({ title }))
  expect(readNewestCardTexts(cardsWithoutTime, 2)).toEqual(['询价：A', '询价：B'])
})
