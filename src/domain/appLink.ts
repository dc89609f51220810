import { buildUrl, pathOf, queryOf } from '@/platform/pages/address'

/**
 * Parses links with the app's own scheme. Anyone can write such a link. There are two forms:
 *
 *   orvapp://open/pages/goods_details/index?id=12
 *   orvapp://share?path=pages%2Fgoods_details%2Findex&options=%7B%22id%22%3A12%7D
 *
 * Returns the page's address, or undefined for another scheme. Throws when the link has neither form or is malformed.
 */
export function readAppLink(link: string) {
  if (!/^orvapp:\/\//i.test(link)) return undefined
  const body = link.split('://')[1]!
  const [page, query] = body.startsWith('open/') ? readOpenLink(body.slice('open/'.length)) : readShareLink(body)
  // Earlier app versions wrote quotation marks around the values.
  const withoutQuotes = (value: unknown) => String(value).replaceAll('"', '')
  const values = Object.entries({ ...queryOf(page), ...query }).map(([name, value]) => [name, withoutQuotes(value)])
  return buildUrl(pathOf(page), Object.fromEntries(values))
}

/** orvapp://open/… Returns the page and its query. */
function readOpenLink(body: string): [string, object] {
  const [page, query = ''] = body.split('?')
  // Parameters without a name or without "=" are skipped.
  const pairs = [...query.matchAll(/(?:^|&)([^&=]+)=([^&]*)/g)].map(([, ...pair]) => pair.map(decodeURIComponent))
  return [decodeURIComponent(page!), Object.fromEntries(pairs)]
}

/** orvapp://share?… Returns the page and its query. */
function readShareLink(body: string): [string, object] {
  const page = body.split('path=')[1]
  if (page === undefined) throw new Error('path 不存在')
  // Older links end with a stray quotation mark.
  const options = body.split('options=')[1]?.split('&')[0]!.replace(/%22$/, '')
  return [decodeURIComponent(page.split('&')[0]!), readOptions(options)]
}

function readOptions(text?: string): object {
  if (!text) return {}
  try {
    return Object(JSON.parse(decodeURIComponent(text)))
  } catch (error) {
    console.warn('解析 options 失败:', error)
    return {}
  }
}
