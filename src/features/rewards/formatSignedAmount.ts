/**
 * +120 or -12.35. Empty without an amount. `isGain` can be a boolean, or the server's `pm`: 1 for income, 0 for an
 * expense.
 */
export const formatSignedAmount = (isGain: unknown, amount: number | string = '') =>
  amount === '' ? '' : `${isGain ? '+' : '-'}${amount}`
