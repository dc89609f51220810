/** 1,204 below ten thousand, 1.2万 from there. */
export const formatCount = (count: number) =>
  count < 10_000 ? count.toLocaleString('en-US') : `${Math.round(count / 1000) / 10}万`

export const formatBadge = (count: number) => count > 99 ? '99+' : String(count)
