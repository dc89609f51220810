import {
  getDownloadedDocuments,
  getFavoriteDocuments,
  getViewedDocuments,
  removeDownloads,
  removeFavorites,
  removeViewed,
} from '@/api/library'
import type { DocumentFormat } from '@/api/library'
import type { Id, Paging } from '@/api/parameters'

/** An entry in one of the user's lists of documents. */
export interface ListedDocument {
  /** Id of the entry, to remove it from the list. */
  entryId: number
  id: number
  title: string
  type: DocumentFormat
  time: string
}

export interface OwnList {
  fetch: (query: Paging & { title?: string }) => Promise<{ list: ListedDocument[]; count: number }>
  remove: (entryIds: readonly Id[]) => Promise<{ message?: string }>
  /** Only one entry can be selected at a time. */
  hasSingleSelection?: true
  /** The reply to `remove` has a text for the user. */
  hasRemovalText?: true
}

/** An entry in the favourites or the downloads. */
type SavedDocument = Awaited<ReturnType<typeof getFavoriteDocuments>>['data']['list'][number]

const readEntry = ({ id, doc_id, title, type, create_time }: SavedDocument): ListedDocument => ({
  entryId: id,
  id: doc_id,
  title,
  type,
  time: create_time,
})

export const favoriteDocuments: OwnList = {
  async fetch(query) {
    const { list, count } = (await getFavoriteDocuments(query)).data
    return { list: list.map(readEntry), count }
  },
  remove: removeFavorites,
}

export const downloadedDocuments: OwnList = {
  async fetch(query) {
    const { list, count } = (await getDownloadedDocuments(query)).data
    return { list: list.map(readEntry), count }
  },
  remove: removeDownloads,
}

export const viewedDocuments: OwnList = {
  async fetch(query) {
    const { list, count } = (await getViewedDocuments(query)).data
    return {
      count,
      list: list.flatMap(({ user_history_id, create_time, doc }) =>
        doc ? { entryId: user_history_id, ...doc, time: create_time } : [],
      ),
    }
  },
  remove: removeViewed,
  hasSingleSelection: true,
  hasRemovalText: true,
}
