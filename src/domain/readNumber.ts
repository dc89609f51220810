/** Parses numbers and texts such as "1,280" or "62.5%". Returns `fallback` for anything else. */
export function readNumber(value: unknown, fallback = 0) {
  const plain = typeof value === 'string' ? value.replaceAll(',', '').replace('%', '').trim() : value
  const number = plain === '' || plain == null ? Number.NaN : Number(plain)
  return Number.isFinite(number) ? number : fallback
}
