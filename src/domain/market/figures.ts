import { parseFigure, normalizeDigits } from '@/platform/typedFigure'
import { formatExactPrice, groupDigits } from '@/ui/formatMoney'

/** Parses a number, also from text such as "9,550". Undefined for anything else. */
export function readFigure(value: unknown) {
  const plain = typeof value === 'string' ? normalizeDigits(value).replaceAll(',', '').trim() : value
  const figure = plain === '' || plain == null || typeof plain === 'object' ? Number.NaN : Number(plain)
  return Number.isFinite(figure) ? figure : undefined
}

/** Parses a typed price. Undefined unless it is above 0 and has at most two decimals. */
export function readTypedPrice(typed: string) {
  const price = parseFigure(typed)
  return price && price > 0 && Math.round(price * 100) / 100 === price ? price : undefined
}

/** 218,600, or 412.5 for low prices. Text that isn't a number stays unchanged. */
export function formatFigure(value: unknown, decimals?: number) {
  const price = readFigure(value)
  if (price === undefined) return String(value ?? '')
  const [whole, part] = (decimals === undefined ? String(Math.round(Math.abs(price) * 1000) / 1000) : Math.abs(price).toFixed(decimals)).split('.')
  return (price < 0 ? '-' : '') + groupDigits(whole!) + (part ? `.${part}` : '')
}

/** +1,305, -1.5, +0. `decimals` is the exact number of decimals: -0.61%. */
export function formatSigned(value: number, decimals?: number, unit = '') {
  const rounded = Number(value.toFixed(decimals ?? 2))
  return (rounded < 0 ? '-' : '+') + formatFigure(Math.abs(rounded), decimals) + unit
}

/** Placeholder for missing figures. */
export const UNKNOWN = '--'

export function formatChange(change: number | undefined, decimals?: number, unit = '') {
  const figure = readFigure(change)
  return figure === undefined ? UNKNOWN : formatSigned(figure, decimals, unit)
}

/** Direction of a formatted change. +0.00% and missing figures are flat. */
export function getDirection(change: string) {
  if (!/[1-9]/.test(change)) return 'flat'
  return change.trim().startsWith('-') ? 'down' : 'up'
}

/**
 * 2.5 and 万, or 9800.00 without a unit. 12,345 stays exact, because the user may accept the price. Empty for invalid
 * prices.
 */
export function splitQuotePrice(value: unknown) {
  const price = readFigure(value)
  if (price === undefined) return { figure: '', unit: '' }
  if (price < 10_000) return { figure: price.toFixed(2), unit: '' }
  return price % 100 ? { figure: formatExactPrice(price), unit: '' } : { figure: String(price / 10_000), unit: '万' }
}
