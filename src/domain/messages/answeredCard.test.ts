import { expect, test } from 'vitest'
import { getSupplyQuoteDisplayData } from './answeredCard'

const nothing = {
  senderNickname: '',
  postType: '',
  typeLabel: '供需信息',
  title: '供需信息',
  tag: '',
  summary: [],
  fallbackText: '',
  postId: '',
}

test.each([undefined, null, 0, '', '{', '[]', [], 'null', { msn_type: 1, plain_text: '几台？' }, { post_type: 'constructor' }])('%j is no supply card', (answered) => {
  expect(getSupplyQuoteDisplayData(answered)).toEqual(nothing)
})

test.each([
  [{ postType: 'PRODUCT' }, 'product', '商品信息'],
  [{ supply_card: '{"post_type":"purchase"}' }, 'purchase', '求购信息'],
  [{ msnType: '20' }, 'inquiry', '询价单'],
  [{ post_type: 'reply', type: 22 }, 'product', '商品信息'],
  [{ quote: '{"msn_type":21}' }, 'purchase', '求购信息'],
  [JSON.stringify(JSON.stringify({ msn_type: 21 })), 'purchase', '求购信息'],
])('%j is a card of the kind %s', (answered, postType, typeLabel) => {
  expect(getSupplyQuoteDisplayData(answered)).toMatchObject({ postType, typeLabel, title: typeLabel })
})

test('shows what the card says', () => {
  expect(getSupplyQuoteDisplayData({
    sender_nickname: '林晚舟',
    msn_type: 20,
    plain_text: '[GPU] H100 八卡整机',
    supply_card: {
      id: 7,
      title: 'H100 八卡整机',
      tag: 'GPU',
      summary: [
        { label: '型号 / 描述', value: 'H100' },
        { name: '成色：', text: '拆新' },
        { label: '产品状态', value: '无' },
        { label: '数量' },
        { value: '  ' },
        '两台',
      ],
    },
  })).toMatchObject({
    senderNickname: '林晚舟',
    postType: 'inquiry',
    typeLabel: '询价单',
    title: 'H100 八卡整机',
    tag: 'GPU',
    summary: [{ label: '型号', value: 'H100' }, { label: '成色', value: '二手' }, { label: '数量', value: '' }],
    fallbackText: '[GPU] H100 八卡整机',
    postId: 7,
  })
})
