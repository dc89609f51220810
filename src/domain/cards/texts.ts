import { formatPrice } from '@/ui/formatMoney'

/** Removes the currency sign. */
export const normalizeSupplyCardPriceText = (price: unknown) =>
  String(price ?? '')
    .trim()
    .replace(/^[￥¥]\s*/, '')

/**
 * Shortens prices from 10,000 on to 万, with at most two decimals. Text that isn't a plain number, such as 面议, stays
 * unchanged.
 */
export function formatSupplyCardPriceText(price: unknown) {
  const text = normalizeSupplyCardPriceText(price)
  const digits = text.replaceAll(',', '').trim()
  const amount = /^(\d+\.?\d*|\.\d+)$/.test(digits) ? Number(digits) : 0
  // `formatPrice` writes two decimals before 万: 1.20万 becomes 1.2万.
  return amount < 10_000 ? text : formatPrice(amount).replace(/\.?0+万/, '万')
}

export function formatSupplyCardPriceWithCurrency(price: unknown, sign = '￥') {
  const text = formatSupplyCardPriceText(price)
  return text && sign + text
}

const splitLevels = (path: unknown) =>
  String(path ?? '')
    .split(/[/>＞]/)
    .map(part => part.trim())
    .filter(Boolean)

/**
 * Removes the category from the beginning of a model's name, even if it is there twice: in the category GPU, GPU / A100
 * / 80G becomes A100 / 80G.
 */
export function normalizeSupplyCardModelText(model: unknown, category: unknown) {
  let levels = splitLevels(model)
  const categoryLevels = splitLevels(category)
  if (levels.length < 2 || !categoryLevels.length) return String(model ?? '').trim()
  const startsWithCategory = () =>
    levels.length > categoryLevels.length && categoryLevels.every((level, index) => level === levels[index])
  while (startsWithCategory()) levels = levels.slice(categoryLevels.length)
  return levels.join(' / ')
}

/** The first level of a path: GPU for GPU / A100. */
export const getTopLevel = (path: unknown) => splitLevels(path)[0] ?? ''
