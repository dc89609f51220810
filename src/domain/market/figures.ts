import { parseFigure, plainFigure } from '@/platform/typedFigure'
import { formatExactPrice, groupDigits } from '@/ui/formatMoney'

/** A number, also from a text such as "9,550"; nothing for what is none. */
export function readFigure(value: unknown) {
  const plain = typeof value === 'string' ? plainFigure(value).replaceAll(',', '').trim() : value
  const figure = plain === '' || plain == null || typeof plain === 'object' ? Number.NaN : Number(plain)
  return Number.isFinite(figure) ? figure : undefined
}

/** What somebody typed as a price: more than nothing, in whole cents. */
export function readTypedPrice(typed: string) {
  const price = parseFigure(typed)
  return price && price > 0 && Math.round(price * 100) / 100 === price ? price : undefined
}

/** 218,600, and 412.5 for what is cheap. What is no number stays as it is. */
export function formatFigure(value: unknown, decimals?: number) {
  const price = readFigure(value)
  if (price === undefined) return String(value ?? '')
  const [whole, part] = (decimals === undefined ? String(Math.round(Math.abs(price) * 1000) / 1000) : Math.abs(price).toFixed(decimals)).split('.')
  return (price < 0 ? '-' : '') + groupDigits(whole!) + (part ? `.${part}` : '')
}

/** +1,305, -1.5, +0; with `decimals` always as many: -0.61%. */
export function formatSigned(value: number, decimals?: number, unit = '') {
  const seen = Number(value.toFixed(decimals ?? 2))
  return (seen < 0 ? '-' : '+') + formatFigure(Math.abs(seen), decimals) + unit
}

/** Stands where the server hasn't told a figure. */
export const UNKNOWN = '--'

export function changeText(change: number | undefined, decimals?: number, unit = '') {
  const figure = readFigure(change)
  return figure === undefined ? UNKNOWN : formatSigned(figure, decimals, unit)
}

/** Which way a written change goes: +0.00% and what nobody knows go nowhere. */
export function directionOf(change: string) {
  if (!/[1-9]/.test(change)) return 'flat'
  return change.trim().startsWith('-') ? 'down' : 'up'
}

/** 2.5 and 万, 9800.00 and no unit, and 12,345 in full, since somebody accepts it; nothing for what is no price. */
export function splitQuotePrice(value: unknown) {
  const price = readFigure(value)
  if (price === undefined) return { figure: '', unit: '' }
  if (price < 10_000) return { figure: price.toFixed(2), unit: '' }
  return price % 100 ? { figure: formatExactPrice(price), unit: '' } : { figure: String(price / 10_000), unit: '万' }
}
