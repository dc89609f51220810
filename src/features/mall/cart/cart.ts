import type { CartGroup, CartLine } from '@/api/cart'
import { getQuantityRange } from '@/domain/goods/sku'
import { toCents } from '@/domain/money/amount'

/** The selected lines and their total in cents. `getCount` returns quantities that may not be saved yet. */
export function getCartSummary(
  groups: readonly CartGroup[],
  selectedIds: ReadonlySet<number>,
  getCount: (line: CartLine) => number,
) {
  const lines = groups.flatMap(({ list }) => list)
  const selectedLines = lines.filter(({ cart_id }) => selectedIds.has(cart_id))
  return {
    lineCount: lines.length,
    selectedLines,
    isAllSelected: lines.length > 0 && selectedLines.length === lines.length,
    cents: selectedLines.reduce((sum, line) => sum + toCents(line.productAttr.price) * getCount(line), 0),
  }
}

/**
 * Allowed quantities of a product. With `numSub` the quantity can't be decreased, with `numAdd` it can't be increased.
 */
export function getQuantityRangeOfLine({ cart_num, numSub, numAdd, product, productAttr }: CartLine) {
  const { min, max } = getQuantityRange(product, productAttr.stock)
  return { min: numSub ? Math.max(min, cart_num) : min, max: numAdd ? Math.min(max, cart_num) : max }
}
