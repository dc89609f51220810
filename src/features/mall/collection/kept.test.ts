import { expect, test } from 'vitest'
import { toKept } from './kept'

test.each([
  [{ product_type: 0, status: 1 }, '', ''],
  [{ product_type: 0, status: 0 }, '已下架', ''],
  [{ product_type: 1, status: 0 }, '活动结束', '秒杀'],
  [{ product_type: 4, status: 1 }, '', '拼团'],
])('%o', (item, over, tag) => expect(toKept(item)).toMatchObject({ over, tag }))
