import { expect, test } from 'vitest'
import { readGoodsCard } from './goods'
import { readListingCard } from './listing'

// Message types: 4 is an ordinary product, 7 a presale, 8 a group buy. Titles and prices inside `msn` are the sender's,
// and are ignored.
test.each<[object, object]>([
  [
    { msn_type: 4, msn: '88' },
    { id: '88', title: '商城商品', isComplete: false },
  ],
  [
    { msn_type: 7, msn: '5', product: { store_name: '整机', image: '/a.png', price: '0' } },
    { id: '5', title: '整机', price: '0', isComplete: true },
  ],
  [
    { msn_type: 8, msn: '{"productGroup":{"product_group_id":6,"title":"官方自营","image":"/a.png","price":"1"}}' },
    { id: '6', title: '拼团商品', price: undefined, isComplete: false },
  ],
  [{ msn_type: 4, msn: '-1' }, { id: '' }], // ids are positive
])('reads the product in %j as %j', (message, card) => {
  expect(readGoodsCard(message as never)).toMatchObject(card)
})

const nestedContent = JSON.stringify(
  JSON.stringify({ data: { product: { id: 101, uid: 7, title: '4090', price: 0, quality: 3 } } }),
)
// Message type 9 is a second-hand offer, 10 a wish to buy something. Unlike a product's, their titles and prices in
// `msn` are shown until the listing has loaded.
test.each<[object, object]>([
  [
    { msn_type: 9, msn: nestedContent },
    { kind: 'goods', id: '101', ownerUid: '7', title: '4090', price: '0', lines: ['九九新'] },
  ],
  [
    { msn_type: 10, msn: '{"quality":"2","situation":1,"summary":"长期收","releaseTime":"2026-06-15"}' },
    {
      kind: 'wish',
      id: '',
      title: '求购信息',
      price: undefined,
      lines: ['长期收', '拆机新 · 功能完好', '发布于 2026-06-15'],
    },
  ],
  [
    { msn_type: 10, msn: '{"wanttoBuy":{"wantto_buy_id":5,"quality":4,"situation":2}}' },
    { id: '5', lines: ['轻微瑕疵'] }, // quality 4 is unknown
  ],
  [
    { msn_type: 9, msn: '12' },
    { id: '12', title: '二手商品', lines: [] },
  ],
  [{ msn_type: 10, msn: '', second_hand_product: { id: 8 } }, { id: '8' }],
])('reads the listing in %j as %j', (message, card) => {
  expect(readListingCard(message as never)).toMatchObject(card)
})
