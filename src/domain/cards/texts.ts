import { formatPrice } from '@/ui/formatMoney'

/** Without the currency sign before it. */
export const normalizeSupplyCardPriceText = (price: unknown) => String(price ?? '').trim().replace(/^[￥¥]\s*/, '')

/** On cards: from ten thousand on in 万, with at most two decimals. What is no plain number, such as 面议, stays as it was written. */
export function formatSupplyCardPriceText(price: unknown) {
  const text = normalizeSupplyCardPriceText(price)
  const plain = text.replaceAll(',', '').trim()
  const amount = /^(\d+\.?\d*|\.\d+)$/.test(plain) ? Number(plain) : 0
  return amount < 10_000 ? text : formatPrice(amount).replace(/\.?0+万/, '万')
}

export function formatSupplyCardPriceWithCurrency(price: unknown, sign = '￥') {
  const text = formatSupplyCardPriceText(price)
  return text && sign + text
}

const levelsOf = (path: unknown) => String(path ?? '').split(/[/>＞]/).map(part => part.trim()).filter(Boolean)

/** A model's name often begins with the path of its category, even twice: GPU / A100 / 80G is A100 / 80G among the GPUs. */
export function normalizeSupplyCardModelText(model: unknown, category: unknown) {
  let levels = levelsOf(model)
  const above = levelsOf(category)
  if (levels.length < 2 || !above.length) return String(model ?? '').trim()
  while (levels.length > above.length && above.every((level, place) => level === levels[place])) levels = levels.slice(above.length)
  return levels.join(' / ')
}

/** The first level of a path: the category of GPU / A100 is GPU. */
export const topLevel = (path: unknown) => levelsOf(path)[0] ?? ''
