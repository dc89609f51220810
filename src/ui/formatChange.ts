/*
 * Formats the amount without its sign, then puts the sign in front.
 */
import { groupDigits } from './formatMoney'

/** +0.60%, -9.36%, 0.00%; with no unit and no decimals +1,305. */
export function formatChange(value: number, unit = '%', decimals = 2) {
  const [whole, part] = Math.abs(value).toFixed(decimals).split('.') as [string, string?]
  const figure = groupDigits(whole) + (part ? `.${part}` : '')
  // Tests the rounded figure, so -0.001 becomes 0.00% without a minus.
  const sign = /[1-9]/.test(figure) ? value > 0 ? '+' : '-' : ''
  return sign + figure + unit
}
