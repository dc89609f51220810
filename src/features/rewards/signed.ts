/** +120 or -12.35. Empty without an amount. */
export const signed = (isGain: unknown, amount: number | string = '') => amount === '' ? '' : `${isGain ? '+' : '-'}${amount}`
