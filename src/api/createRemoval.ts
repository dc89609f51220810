import { withReadBack } from '@/session/lostReply'
import type { ApiEnvelope } from '@/session/request'
import type { Id, List, Paging } from './parameters'

type Fetch<Row> = (query: Paging) => Promise<ApiEnvelope<List<Row>>>

/** Whether all rows are gone that should be. Fails if the list is too long to check. */
export async function areRemoved<Row>(fetch: Fetch<Row>, shouldBeGone: (row: Row) => boolean) {
  const { list, count } = (await fetch({ page: 1, limit: 1000 })).data
  if (list.length < count) throw new Error('the list is too long to check')
  return !list.some(shouldBeGone)
}

/**
 * Creates a function that removes entries from one of the user's own lists. After a lost reply, it reads the list with
 * `fetch`.
 */
export function createRemoval<Row>(
  remove: (ids: readonly Id[]) => Promise<ApiEnvelope>,
  fetch: Fetch<Row>,
  getId: (row: Row) => unknown,
) {
  return (ids: readonly Id[]) => {
    const shouldBeGone = (row: Row) => ids.map(String).includes(String(getId(row)))
    return withReadBack(remove(ids), () => areRemoved(fetch, shouldBeGone))
  }
}
