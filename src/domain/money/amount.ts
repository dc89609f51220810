/** Converts yuan to cents. Integers keep sums exact. Invalid amounts become 0. */
export function toCents(value: unknown) {
  const text = String(value ?? '').replaceAll(',', '').trim()
  const [, minus, yuan = '', decimals = ''] = /^(-?)(\d*)\.?(\d*)$/.exec(text) ?? []
  const isRoundedUp = Number(decimals[2] ?? 0) >= 5
  const cents = Number(yuan) * 100 + Number(decimals.slice(0, 2).padEnd(2, '0')) + (isRoundedUp ? 1 : 0)
  return minus ? -cents : cents
}

/** 19800.00 */
export function formatYuanWithCents(cents: number) {
  const digits = String(Math.abs(cents)).padStart(3, '0')
  return `${cents < 0 ? '-' : ''}${digits.slice(0, -2)}.${digits.slice(-2)}`
}

/** Without decimals for whole amounts: 1680, 99.90 */
export const formatYuan = (cents: number) => formatYuanWithCents(cents).replace(/\.00$/, '')
