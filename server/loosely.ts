const toSeconds = (text: string) => Date.parse(`${text.replace(' ', 'T')}+08:00`) / 1000

/**
 * As many other servers would write the same: flags and counts as texts, times in seconds, and nothing for an empty list.
 * `LOOSE_REPLIES=1 npm test` runs all journeys against such a server, and `LOOSE_REPLIES=1 npm start` shows it.
 */
export function writeLoosely(value: unknown, name = ''): unknown {
  if (Array.isArray(value)) return value.length ? value.map(item => typeof item === 'object' ? writeLoosely(item) : item) : null
  if (typeof value === 'object' && value !== null) {
    return Object.fromEntries(Object.entries(value).map(([key, inner]) => [key, writeLoosely(inner, key)]))
  }
  if (typeof value === 'boolean') return value ? '1' : '0'
  if (typeof value === 'number') return /id$/i.test(name) ? value : String(value)
  return /_(time|at)$/.test(name) && /^\d{4}-\d\d-\d\d \d\d:\d\d/.test(String(value)) ? toSeconds(value as string) : value
}
