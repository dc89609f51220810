import { parseTime } from './world/time'

/**
 * Converts the values of a reply to formats that the company's other servers use: strings for flags and counts, seconds
 * or 2026-06-17T01:38:00.000Z for times, null for empty lists and strings. Ids stay numbers, and plain values in lists
 * stay as they are. With `LOOSE_REPLIES=1`, `npm test` and `npm start` use it for all replies, and also apply the other
 * forms that `variants/` lists for each reply.
 */
export function varyValueFormats(value: unknown, name = ''): unknown {
  if (Array.isArray(value))
    return value.length ? value.map(item => (typeof item === 'object' ? varyValueFormats(item) : item)) : null
  if (typeof value === 'object' && value !== null) {
    return Object.fromEntries(Object.entries(value).map(([key, inner]) => [key, varyValueFormats(inner, key)]))
  }
  if (typeof value === 'boolean') return value ? '1' : '0'
  if (typeof value === 'number') return /id$/i.test(name) ? value : String(value)
  const isTime = /(time|_at)$/.test(name) && /^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/.test(String(value))
  if (!isTime) return value === '' ? null : value
  const seconds = parseTime(value as string)
  // Times of creation get one of the two formats, all others the other one, so that both occur.
  return name.startsWith('create') ? new Date(seconds * 1000).toISOString() : seconds
}
