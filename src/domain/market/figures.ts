import { groupDigits } from '@/ui/formatMoney'

/** A number, also from a text such as "9,550"; nothing for what is none. */
export function readFigure(value: unknown) {
  const plain = typeof value === 'string' ? value.replaceAll(',', '').trim() : value
  const figure = plain === '' || plain == null || typeof plain === 'object' ? Number.NaN : Number(plain)
  return Number.isFinite(figure) ? figure : undefined
}

/** 218,600, and 412.5 for what is cheap. What is no number stays as it is. */
export function formatPrice(value: unknown, decimals?: number) {
  const price = readFigure(value)
  if (price === undefined) return String(value ?? '')
  const [whole, part] = (decimals === undefined ? String(Math.round(Math.abs(price) * 1000) / 1000) : Math.abs(price).toFixed(decimals)).split('.')
  return (price < 0 ? '-' : '') + groupDigits(whole!) + (part ? `.${part}` : '')
}

/** +1,305, -0.61%, +0. */
export const formatSigned = (value: number, decimals = 0, unit = '') =>
  (value < 0 ? '-' : '+') + formatPrice(Math.abs(value), decimals) + unit

/** 2.5 and 万, 9800.00 and no unit; nothing for what is no price. */
export function splitQuotePrice(value: unknown) {
  const price = readFigure(value)
  if (price === undefined) return { figure: '', unit: '' }
  return price < 10_000 ? { figure: price.toFixed(2), unit: '' } : { figure: String(Math.round(price / 100) / 100), unit: '万' }
}
