import { parseTypedNumber, normalizeDigits } from '@/platform/typedNumber'
import { formatExactPrice, groupDigits } from '@/ui/formatMoney'

/** Parses a number, also from text such as "9,550". Undefined for anything else. */
export function toNumber(value: unknown) {
  const plain = typeof value === 'string' ? normalizeDigits(value).replaceAll(',', '').trim() : value
  // Number() would return 0 for some of these.
  if (plain === '' || plain == null || typeof plain === 'object') return undefined
  const number = Number(plain)
  return Number.isFinite(number) ? number : undefined
}

/** Parses a typed price. Undefined unless it is above 0 and has at most two decimals. */
export function parseTypedPrice(typed: string) {
  const price = parseTypedNumber(typed)
  return price && price > 0 && Math.round(price * 100) / 100 === price ? price : undefined
}

/**
 * 218,600 or 412.5: with at most three decimals, or with exactly `decimals`. Text that isn't a number stays unchanged.
 */
export function formatNumber(value: unknown, decimals?: number) {
  const number = toNumber(value)
  if (number === undefined) return String(value ?? '')
  const absolute = Math.abs(number)
  const text = decimals === undefined ? String(Math.round(absolute * 1000) / 1000) : absolute.toFixed(decimals)
  const [integer, fraction] = text.split('.')
  return (number < 0 ? '-' : '') + groupDigits(integer!) + (fraction ? `.${fraction}` : '')
}

/** Placeholder for missing numbers. */
export const UNKNOWN = '--'

/** +1,305, -1.5, +0: with at most two decimals, or with exactly `decimals`, such as -0.61%. */
export function formatChange(change: unknown, decimals?: number, unit = '') {
  const number = toNumber(change) // the server may send a text such as 面议, although the types in `api/` say number
  if (number === undefined) return UNKNOWN
  const rounded = Number(number.toFixed(decimals ?? 2))
  return (rounded < 0 ? '-' : '+') + formatNumber(Math.abs(rounded), decimals) + unit
}

/** Direction of a formatted change. +0.00% and missing numbers are flat. */
export function getDirection(change: string) {
  if (!/[1-9]/.test(change)) return 'flat'
  return change.trim().startsWith('-') ? 'down' : 'up'
}

/**
 * Splits a price into number and unit: 2.5 and 万, or 9800.00 without a unit. 12,345 stays exact, because the user may
 * accept the price. Both are empty for invalid prices.
 */
export function splitQuotePrice(value: unknown) {
  const price = toNumber(value)
  if (price === undefined) return { number: '', unit: '' }
  if (price < 10_000) return { number: price.toFixed(2), unit: '' }
  // Only multiples of 100 are short in 万: 12,300 is 1.23万.
  return price % 100 ? { number: formatExactPrice(price), unit: '' } : { number: String(price / 10_000), unit: '万' }
}
