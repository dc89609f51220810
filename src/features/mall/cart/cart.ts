import type { CartGroup, CartLine } from '@/api/cart'
import { countRange } from '@/domain/goods/sku'
import { toCents } from '@/domain/money/amount'

/** The selected products and their total in cents. `countOf` returns quantities that may not be saved yet. */
export function sumUpCart(groups: readonly CartGroup[], ticked: ReadonlySet<number>, countOf: (line: CartLine) => number) {
  const lines = groups.flatMap(({ list }) => list)
  const chosen = lines.filter(({ cart_id }) => ticked.has(cart_id))
  return {
    lines: lines.length,
    chosen,
    all: lines.length > 0 && chosen.length === lines.length,
    cents: chosen.reduce((sum, line) => sum + toCents(line.productAttr.price) * countOf(line), 0),
  }
}

/** Allowed quantities of a product. The server can forbid to decrease or increase it. */
export function lineRange({ cart_num, numSub, numAdd, product, productAttr }: CartLine) {
  const { min, max } = countRange(product, productAttr.stock)
  return { min: numSub ? Math.max(min, cart_num) : min, max: numAdd ? Math.min(max, cart_num) : max }
}
