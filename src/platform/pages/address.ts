/** Addresses look like "/pages/chat/search?word=GPU". They are encoded once when built, and decoded once when read. */

type QueryValues = Record<string, string | number | boolean | undefined>

export function buildUrl(path: string, query: QueryValues = {}) {
  const pairs = Object.entries(query)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
  return pairs.length ? `${path}?${pairs.join('&')}` : path
}

/** The address without its query, with a leading slash. */
export function pathOf(url: string) {
  const path = url.split(/[?#]/, 1)[0]!
  return path.startsWith('/') ? path : `/${path}`
}

/** Anyone can write an address, so the values can be any text. */
export function queryOf(url: string): Record<string, string> {
  const search = url.split('#', 1)[0]!.split('?').slice(1).join('?')
  return Object.fromEntries(
    search
      .split('&')
      .filter(Boolean)
      .map(pair => {
        const [name, ...value] = pair.split('=')
        return [decode(name!), decode(value.join('='))]
      }),
  )
}

/** Removes these names from the query. */
export function removeFromQuery(url: string, names: readonly string[] = []) {
  const query = queryOf(url)
  if (!names.some(name => name in query)) return url
  return buildUrl(pathOf(url), Object.fromEntries(Object.entries(query).filter(([name]) => !names.includes(name))))
}

function decode(text: string) {
  try {
    return decodeURIComponent(text)
  } catch {
    return text // not encoded correctly: stays as it is
  }
}
