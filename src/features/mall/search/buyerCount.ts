/** 862人买过, 1.2345万人买过; empty for 0. */
export function formatBuyerCount(sales: number) {
  if (!(sales > 0)) return ''
  return `${sales > 10_000 ? `${sales / 10_000}万` : sales}人买过`
}
