import { onPullDown } from '@/platform/pages'
import { usePagedList } from '@/screen/usePagedList'

/** A list of changes to the balance of beans. Reloads on every return. */
export function useLedger<Row>(fetchPage: (page: number, limit: number) => Promise<Row[]>, key: (row: Row) => unknown) {
  const list = usePagedList(fetchPage, { key, onReturn: 'always' })
  onPullDown(() => list.reset({ keepRows: true }))
  return list
}
