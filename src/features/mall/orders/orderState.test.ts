import { expect, test } from 'vitest'
import type { OrderLine, PresellOrder } from '@/api/orders'
import { countRefundingPieces, getFreightNote, getReviewableLines, getStatusLabel } from './orderState'

test.each([
  ['no piece', 0, 0, [2, 1], '待发货', 0],
  ['one piece', 7, 0, [1, 1], '待发货', 1],
  ['one piece, after another was refunded', 7, 1, [1, 0], '待发货', 1],
  ['all remaining pieces', 7, 1, [0, 0], '退款中', 2],
])(
  'status of an order of three pieces, with a running refund for %s',
  (_, refundId, refunded_num, returnableCounts, state, count) => {
    const orderProduct = returnableCounts.map(refund_num => ({ refund_num }) as OrderLine)
    const order = { order_id: 1, status: 1 as const, total_num: 3, refunding: refundId, refunded_num, orderProduct }
    expect({ state: getStatusLabel(order), count: countRefundingPieces(order) }).toEqual({ state, count })
  },
)

test("refunded and reviewed products need no review, but those that can't be returned any more do", () => {
  const orderProduct = [
    { is_reply: 0, refund_num: 2 },
    { is_reply: 1, refund_num: 1 },
    { is_reply: 0, refund_num: 0 },
  ] as OrderLine[]
  const getIndexes = (refunded_num: number) =>
    getReviewableLines({ orderProduct, refunding: 0, refunded_num }).map(line => orderProduct.indexOf(line))
  expect({ withRefund: getIndexes(3), without: getIndexes(0) }).toEqual({ withRefund: [0], without: [0, 2] })
})

test('the final payment of a presale says whether it includes freight', () => {
  const orderProduct = [{ product_num: 2, cart_info: { productPresellAttr: { final_price: '900.00' } } } as OrderLine]
  const getNote = (pay_price: string) => getFreightNote({ orderProduct, presellOrder: { pay_price } as PresellOrder })
  expect({ withoutFreight: getNote('1800.00'), withFreight: getNote('1818.00') }).toEqual({
    withoutFreight: '',
    withFreight: '(含运费)',
  })
})
