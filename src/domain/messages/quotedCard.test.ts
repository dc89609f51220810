/*
 * Checks how the fields of a quoted message become the texts of its card. The cases go from no
 * card, through records that reveal only the kind, to a full card whose summary rows are cleaned
 * up and filtered.
 */
import { expect, test } from 'vitest'
import { getSupplyQuoteDisplayData } from './quotedCard'

const emptyCard = {
  senderNickname: '',
  postType: '',
  typeLabel: '供需信息',
  title: '供需信息',
  tag: '',
  summary: [],
  fallbackText: '',
  postId: '',
}

test.each([undefined, {}, { msn_type: 1, plain_text: '几台？' }])('%j is no supply card', quotedRecord => {
  expect(getSupplyQuoteDisplayData(quotedRecord)).toEqual(emptyCard)
})

// A valid `post_type` is enough without a message type. None of these records has a `supply_card`,
// so the title falls back to the label of the kind.
test.each([
  [{ post_type: 'product' as const }, 'product', '商品信息'],
  [{ msn_type: 20 }, 'inquiry', '询价单'],
  // Not a kind of card, so the message type decides.
  [{ post_type: 'reply' as 'inquiry', msn_type: 22 }, 'product', '商品信息'],
])('%j is a card of the kind %s', (quotedRecord, postType, typeLabel) => {
  expect(getSupplyQuoteDisplayData(quotedRecord)).toMatchObject({ postType, typeLabel, title: typeLabel })
})

test('reads the content of a quoted card', () => {
  // `toMatchObject` still compares the length of arrays, so the three expected rows also prove
  // that the other two of the five were dropped.
  expect(
    getSupplyQuoteDisplayData({
      sender_nickname: '林晚舟',
      msn_type: 20,
      plain_text: '[GPU] H100 八卡整机',
      post_id: 7,
      supply_card: {
        title: 'H100 八卡整机',
        tag: 'GPU',
        summary: [
          { label: '型号 / 描述', value: 'H100' },
          { label: '成色：', value: '拆新' }, // shown as 二手
          { label: '产品状态', value: '无' }, // counts as blank, and a blank condition is left out
          { label: '数量', value: '' }, // other rows with a label stay
          { label: '', value: '  ' }, // left out
        ],
      },
    }),
  ).toMatchObject({
    senderNickname: '林晚舟',
    postType: 'inquiry',
    typeLabel: '询价单',
    title: 'H100 八卡整机',
    tag: 'GPU',
    summary: [
      { label: '型号', value: 'H100' },
      { label: '成色', value: '二手' },
      { label: '数量', value: '' },
    ],
    fallbackText: '[GPU] H100 八卡整机',
    postId: 7,
  })
})
