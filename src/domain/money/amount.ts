import { UNKNOWN } from '../market/numbers'

/**
 * Converts yuan to cents, also from texts such as ¥1,280.50. Integers keep sums exact. A missing or unreadable amount
 * is `NaN`, so that no sum and no comparison takes it for 0. Where it means "none", write `toCents(price || 0)`.
 */
export function toCents(value: unknown) {
  const text = String(value ?? '')
    .replaceAll(',', '')
    .replace(/^\s*[¥￥]/, '')
    .trim()
  const [, minus, yuan = '', decimals = ''] = /^(-?)(\d*)\.?(\d*)$/.exec(text) ?? []
  const isTiny = /^-?\d(\.\d+)?e-\d+$/.test(text) // what is left of a sum of floating-point numbers, such as 5.6e-17
  if (!yuan && !decimals) return isTiny ? 0 : Number.NaN
  const isRoundedUp = Number(decimals[2] ?? 0) >= 5
  const cents = Number(yuan) * 100 + Number(decimals.slice(0, 2).padEnd(2, '0')) + (isRoundedUp ? 1 : 0)
  return minus ? -cents : cents
}

/** 19800.00, or -- for an unknown amount. */
export function formatYuanWithCents(cents: number) {
  if (Number.isNaN(cents)) return UNKNOWN
  const digits = String(Math.abs(cents)).padStart(3, '0')
  return `${cents < 0 ? '-' : ''}${digits.slice(0, -2)}.${digits.slice(-2)}`
}

/** An amount as the server writes it, without its sign, or -- if it is missing. */
export const formatAmount = (value: unknown) =>
  Number.isNaN(toCents(value)) ? UNKNOWN : String(value).replace(/^\s*[¥￥]\s*/, '')

/** Without decimals for whole amounts: 1680, 99.90 */
export const formatYuan = (cents: number) => formatYuanWithCents(cents).replace(/\.00$/, '')
