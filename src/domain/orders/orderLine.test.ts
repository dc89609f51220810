/*
 * Checks which price `toLineSummary` picks when the product and its order have different kinds of
 * sale. The cases share one line whose ordinary, presale and assist prices all differ, so the
 * price reveals the branch taken.
 */
import { expect, test } from 'vitest'
import type { LineInfo } from '@/api/orders'
import { toLineSummary } from './orderLine'

const line: LineInfo = {
  product_type: 0,
  product: { image: '', store_name: '显卡' },
  productAttr: { image: '', sku: '', price: '100.00', show_svip_price: false },
  productPresellAttr: { image: '', presell_price: '90.00', down_price: '', final_price: '' },
  productAssistAttr: { assist_price: '80.00' },
}

// Kinds of sale: 0 ordinary, 2 presale, 3 assist.
test.each([
  [{ product_type: 0 }, 3, { price: '80.00', isPresale: false }],
  [{ product_type: 2 }, 0, { price: '90.00', isPresale: true }],
  [{ product_type: 0 }, 2, { price: '90.00', isPresale: true }],
])(
  "the order's kind of sale decides the price, but a presale stays one: %o in an order of kind %i",
  (info, orderKind, summary) => {
    // `info` replaces the product's own kind: 2 in an order of kind 0 still gives 90.00.
    expect(toLineSummary({ ...line, ...info }, orderKind)).toMatchObject(summary)
  },
)
