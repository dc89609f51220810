/** 2026.06.18-2026.07.18; without a start 至 2026.07.18. */
export function formatCouponDates(start?: string, end?: string) {
  const days = [start, end].flatMap(day => (day ? day.replaceAll('-', '.') : [])).join('-')
  // Only an end without a start gets 至; a lone start stays bare.
  return start || !end ? days : `至 ${days}`
}
