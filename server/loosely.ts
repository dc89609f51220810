import { readTime } from './world/time'

/**
 * As many other servers would write the same: flags and counts as texts, times in seconds or as 2026-06-17T01:38:00.000Z,
 * and nothing for an empty list or text. `LOOSE_REPLIES=1 npm test` runs all journeys against a server that writes so, and also
 * each reply in another one of its known forms (`variants/`). `LOOSE_REPLIES=1 npm start` shows it.
 */
export function writeLoosely(value: unknown, name = ''): unknown {
  if (Array.isArray(value)) return value.length ? value.map(item => typeof item === 'object' ? writeLoosely(item) : item) : null
  if (typeof value === 'object' && value !== null) {
    return Object.fromEntries(Object.entries(value).map(([key, inner]) => [key, writeLoosely(inner, key)]))
  }
  if (typeof value === 'boolean') return value ? '1' : '0'
  if (typeof value === 'number') return /id$/i.test(name) ? value : String(value)
  if (!/(time|_at)$/.test(name) || !/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/.test(String(value))) return value === '' ? null : value
  const seconds = readTime(value as string)
  return name.startsWith('create') ? new Date(seconds * 1000).toISOString() : seconds
}
