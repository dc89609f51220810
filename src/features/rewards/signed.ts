/** +120, -12.35; nothing where the server leaves the amount out. */
export const signed = (isGain: unknown, amount: number | string = '') => amount === '' ? '' : `${isGain ? '+' : '-'}${amount}`
