/** The server takes ids as numbers and as decimal texts. */
export type Id = number | string

/** A record that the calling screen puts together. */
export type Fields = Record<string, unknown>

export interface Paging {
  page?: number
  limit?: number
}

/** A page of what there is, and how much that is in all. */
export interface List<Row> {
  list: Row[]
  count: number
}

/** The same on the market. */
export interface MarketPage<Row> {
  list: Row[]
  page: number
  limit: number
  total: number
}

/** For calls that visitors may make, too. */
export const forAll = { noAuth: true }

/** For those that lead visitors to the login. */
export const forMembers = { redirectToLogin: true }

/**
 * Ids also come from links that anyone may have written. Encoded, they can't lead to another call,
 * and where one is missing there is nothing to ask for.
 */
export function path(parts: TemplateStringsArray, ...ids: Id[]) {
  if (ids.includes('')) throw Object.assign(new Error('内容不存在'), { status: 404 })
  return String.raw({ raw: parts }, ...ids.map(id => encodeURIComponent(id)))
}

/** An id that isn't known is left out of the request. */
export const ifKnown = (id?: Id | null) => id === '' ? undefined : id ?? undefined
