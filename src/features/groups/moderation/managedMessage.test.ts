/*
 * Checks how raw message records become the previews, ids and search texts of the moderation
 * lists. The table sends one record at a time through `preview`, which relies on `read`, and
 * compares only the part of the result that matters for its case. The two tests after it use
 * `read` directly, for filtering and for the search.
 */
import { expect, test } from 'vitest'
import type { ManagedMessage } from '@/api/groupMessages'
import { getSearchText, readManagedMessages } from './managedMessage'

const read = (...messages: object[]) => readManagedMessages(messages as ManagedMessage[])
/**
 * The id is needed because records without one are dropped, and `[0]` would then be undefined.
 */
const preview = (message: object) => read({ log_id: 1, ...message })[0]!.preview

// A card's badge is the first of model and category that its title doesn't contain. The legacy
// product has no title of its own, so the model stays its badge, while the last inquiry is titled
// A100 / 80G and falls back to GPU.
test.each<[string, object, object]>([
  ['a text', { msn: '现货[emoji:em-tlj-1]', msn_type: 1 }, { kind: 'text', text: '现货[emoji:em-tlj-1]' }],
  ['a system message', { msn: '', msn_type: 1, is_system: 1 }, { kind: 'notice', text: '[系统消息]' }],
  ['a withdrawn card', { msn: '{"title":"H100"}', msn_type: 100 }, { kind: 'notice', text: '[已撤回消息]' }],
  ['a withdrawn text', { msn: '现货', msn_type: 1, is_revoked: true }, { kind: 'notice', text: '[已撤回消息]' }],
  ['a picture', { msn: '/a.png', msn_type: 3 }, { kind: 'picture', src: '/a.png' }],
  ['an emoji', { msn: '[emoji:em-tlj-1]', msn_type: 2 }, { kind: 'emoji', text: 'em-tlj-1' }],
  ['a product', { msn: '16', msn_type: 4 }, { kind: 'goods', goods: { id: '16', typeLabel: '商城商品' } }],
  [
    'an order with a name',
    { msn: '{"name":"订单 12"}', msn_type: 5 },
    { kind: 'card', title: '订单 12', badge: '卡片消息' },
  ],
  ['an order with only its number', { msn: '20260612', msn_type: 5 }, { kind: 'card', title: '订单 20260612' }],
  ['a refund with only its number', { msn: '7', msn_type: 6 }, { kind: 'card', title: '退款单 7' }],
  [
    'a second-hand offer',
    { msn: '{"title":"显卡","price":12345,"quality":2}', msn_type: 9 },
    {
      cardKind: 'product',
      badge: '闲置商品',
      rows: [
        { label: '价格', value: '￥1.23万' },
        { label: '状态', value: '拆机新' },
      ],
    },
  ],
  [
    'a legacy product that is encoded twice, with its model but without the category before it',
    {
      msn: JSON.stringify(JSON.stringify({ category: 'GPU', model: 'GPU / A100 / 80G', price: '90000' })),
      msn_type: 22,
    },
    { badge: 'A100 / 80G', title: '商品信息' },
  ],
  [
    'a legacy purchase with its category only once, as 需求品类',
    { msn: '{"category":"内存","quantity":96,"remark":"含税"}', msn_type: 21 },
    { rows: expect.not.arrayContaining([{ label: '品类', value: '内存' }]) },
  ],
  [
    'an inquiry with its category before its own rows',
    { msn: '{"tag":"GPU","summary":[{"label":"型号","value":"H100"}]}', msn_type: 23 },
    {
      rows: [
        { label: '品类', value: 'GPU' },
        { label: '型号', value: 'H100' },
      ],
    },
  ],
  [
    'an inquiry with its category as the badge if the title contains the model',
    { msn: '{"title":"A100 / 80G","category":"GPU","model":"A100 / 80G","image":"/a.png"}', msn_type: 23 },
    { title: 'A100 / 80G', badge: 'GPU', image: '/a.png' },
  ],
])('previews %s', (_, message, expectedPreview) => {
  // Keys that a case doesn't list are ignored, but arrays must agree in length. The two rows of
  // the second-hand offer therefore also prove that its empty description and release time are
  // left out.
  expect(preview(message)).toMatchObject(expectedPreview)
})

// A missing `can_delete` counts as permission, and numeric ids become strings.
test('lists messages with an id, which can be deleted unless the server forbids it', () => {
  const list = read({ log_id: 5 }, { log_id: 6, can_delete: false }, { msn: '没有编号' })
  expect(list.map(({ id, canDelete }) => [id, canDelete])).toEqual([
    ['5', true],
    ['6', false],
  ])
})

test('the search finds a card by its text and its sender', () => {
  const [message] = read({ log_id: 1, msn_type: 9, msn: '{"title":"RTX 4090"}', user: { nickname: '唐师傅' } })
  // The order matters here: the sender comes after the card's texts.
  expect(getSearchText(message!)).toMatch(/RTX 4090.*唐师傅/)
})
