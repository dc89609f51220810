import { readTime } from './world/time'

/**
 * Writes a response as other servers do: flags and counts as texts, times in seconds or as 2026-06-17T01:38:00.000Z, null for
 * empty lists and texts. `LOOSE_REPLIES=1 npm test` runs all journeys this way, and writes each response in one of its known
 * variants (`variants/`), too. `LOOSE_REPLIES=1 npm start` shows the app this way.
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
