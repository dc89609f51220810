import { expect, test } from 'vitest'
import { toSavedGoods } from './savedGoods'

test.each([
  [{ product_type: 0, status: 1 }, '', ''],
  [{ product_type: 0, status: 0 }, '已下架', ''],
  [{ product_type: 1, status: 0 }, '活动结束', '秒杀'],
  [{ product_type: 4, status: 1 }, '', '拼团'],
])('reads a saved product: %o', (item, unavailableReason, saleLabel) =>
  expect(toSavedGoods(item)).toMatchObject({ unavailableReason, saleLabel }),
)
