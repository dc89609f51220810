/** Requests one page of a list. `count`: how many rows match the query. `extra`: what the reply says beside its rows. */
export type FetchPage<Item, Extra> = (
  page: number,
  limit: number,
) => Promise<Item[] | { list: Item[]; count?: number; extra?: Extra }>

/** The rows that are loaded so far, with what the latest reply says beside them. */
export interface LoadedRows<Item, Extra> {
  list: readonly Item[]
  count?: number
  extra?: Extra
  /** All rows are loaded. */
  finished: boolean
  loadedPageCount: number
}

interface Options<Item> {
  /** Identifies a row. Rows without a key are all different. */
  key: (item: Item) => unknown
  /** Rows of a page. */
  limit: number
}

/**
 * Requests the rows of a list, page by page. Rows that are added or removed on the server meanwhile leave no gap. Each
 * function resolves with all rows that are loaded by then.
 */
export function createPageRequests<Item, Extra>(fetchPage: FetchPage<Item, Extra>, { key, limit }: Options<Item>) {
  const getKey = (row: Item) => key(row) ?? row

  async function requestPage(page: number, size = limit) {
    const reply = await fetchPage(page, size)
    const { list, count, extra } = Array.isArray(reply) ? { list: reply } : reply
    const fullLength = Math.min(size, limit) // the server may send only a part of a large page
    // Unreadable rows are left out, so a full page may lack a few.
    const loadedCount = (page - 1) * size + Math.max(list.length, fullLength)
    return {
      list,
      count,
      extra,
      loadedPageCount: page,
      finished: count ? loadedCount >= count : list.length < 0.9 * fullLength,
    }
  }

  /** Requests several pages as one. If the server sends fewer rows at once, requests more until there are enough. */
  async function requestFirstPages(pageCount = 1): Promise<LoadedRows<Item, Extra>> {
    const list: Item[] = []
    for (let page = 1, size = pageCount * limit; ; page++) {
      const reply = await requestPage(page, size)
      list.push(...reply.list)
      const reachesLastPage = list.length > (pageCount - 1) * limit
      const isEnough = reply.finished || !reply.list.length || reachesLastPage
      if (isEnough) return { ...reply, list, loadedPageCount: Math.max(1, Math.floor(list.length / limit)) }
      size = reply.list.length // the server's own limit
    }
  }

  /** Requests the loaded rows again, and so many more. */
  async function requestLoadedPages(loaded: LoadedRows<Item, Extra>, moreRows = 0): Promise<LoadedRows<Item, Extra>> {
    const pageCount = Math.max(1, Math.ceil((loaded.list.length + moreRows) / limit))
    const reply = await requestFirstPages(pageCount)
    const lastRow = reply.list.at(-1)
    if (reply.finished || !lastRow) return reply
    const lastIndex = loaded.list.findIndex(row => getKey(row) === getKey(lastRow))
    if (lastIndex < 0) return reply
    // New rows on top may have pushed the last ones out of the reply: these stay.
    const remainingRows = loaded.list.slice(lastIndex + 1)
    // A last page that is nearly full doesn't look like the end. If an empty next page has shown that before, the list
    // stays finished.
    const endsAsBefore = loaded.finished && !remainingRows.length && reply.list.length < pageCount * limit
    return { ...reply, list: [...reply.list, ...remainingRows], finished: endsAsBefore }
  }

  /** Requests the next page. If its rows don't follow the loaded ones, requests all of them again. */
  async function requestNextPage(loaded: LoadedRows<Item, Extra>): Promise<LoadedRows<Item, Extra>> {
    const lastRow = loaded.list.at(-1)
    // Without a total, only the place of the last row tells whether rows were removed.
    const needsLastRow = !loaded.count && lastRow !== undefined
    const [reply, lastRowReply] = await Promise.all([
      requestPage(loaded.loadedPageCount + 1),
      // With pages of one row, the last row's page number is its position.
      needsLastRow ? requestPage(loaded.list.length, 1) : undefined,
    ])
    // Some servers send the whole list, whichever page is requested.
    const isWholeList =
      lastRowReply && lastRowReply.list.length > 1 && JSON.stringify(lastRowReply.list) === JSON.stringify(reply.list)
    if (isWholeList) return { ...reply, list: loaded.list, finished: true }

    const loadedKeys = new Set(loaded.list.map(getKey))
    const firstNewIndex = reply.list.findLastIndex(row => loadedKeys.has(getKey(row))) + 1
    const newRows = reply.list.slice(firstNewIndex)
    const addedCount = (reply.count ?? 0) - (loaded.count ?? 0)
    // Not `getKey`: rows without a key are other objects in each reply, and count as in place.
    const isLastRowInPlace = lastRowReply ? lastRowReply.list.some(row => key(row) === key(lastRow!)) : !addedCount
    // A few rows that were added on top push loaded ones onto this page, before the new ones.
    const beginsWithLoadedRows = firstNewIndex > 0
    const continuesList = beginsWithLoadedRows ? newRows.length > 0 || reply.finished : isLastRowInPlace
    return continuesList
      ? { ...reply, list: [...loaded.list, ...newRows] }
      : requestLoadedPages(loaded, limit + Math.max(0, addedCount))
  }

  return { requestFirstPages, requestLoadedPages, requestNextPage }
}
