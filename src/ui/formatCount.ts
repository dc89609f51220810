/** 1,204 below ten thousand, 1.2万 from there. (`toLocaleString` takes 80 ms on a phone the first time.) */
export const formatCount = (count: number) =>
  count < 10_000 ? String(count).replace(/\B(?=\d{3}$)/, ',') : `${Math.round(count / 1000) / 10}万`

/** The accessible name of a button with a number: 点赞 12. */
export const formatCountLabel = (name: string, count?: number) => (count ? `${name} ${formatCount(count)}` : name)

export const formatBadge = (count: number) => (count > 99 ? '99+' : String(count))
