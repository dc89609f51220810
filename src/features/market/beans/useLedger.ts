import { onPullDown } from '@/platform/pages'
import { usePagedList } from '@/screen/usePagedList'
import { useRefreshOnReturn } from '@/screen/useRefreshOnReturn'

const PAGE = 20

/** An account that may have grown while somebody looked elsewhere. */
export function useLedger<Row>(fetchPage: (page: number, limit: number) => Promise<Row[]>, key: (row: Row) => unknown) {
  const list = usePagedList(fetchPage, { key, limit: PAGE })
  onPullDown(list.refresh)
  // Who has read further down keeps their place.
  useRefreshOnReturn(() => list.items.length > PAGE || list.refresh())
  return list
}
