import { computed, reactive, ref, shallowRef } from 'vue'
import { toast } from '@/platform/feedback'
import { useChanges } from './changes'
import type { Follows } from './changes'
import { OFFLINE, toProblem } from './problem'
import type { Problem } from './problem'
import { useCurrent } from './useCurrent'
import { useReloadOnReturn } from './useReloadOnReturn'

export interface PagedList<Item> {
  readonly items: readonly Item[]
  readonly loading: boolean
  /** Nothing more will come. */
  readonly finished: boolean
  /** Why nothing is there, or why the next page isn't. */
  readonly problem: Problem | undefined
  /** Starts again from the first page; the old rows stay until the new ones are there. */
  refresh: () => Promise<void>
  loadMore: () => Promise<void>
}

interface Options<Item> {
  /** What makes a row the same row: it is never listed twice. */
  key: (item: Item) => unknown
  limit?: number
  /** Wait for the first `refresh`. */
  lazy?: boolean
  /** How the rows take what is announced elsewhere. */
  follows?: Follows<Item>
}

/**
 * A list that arrives page by page. `fetchPage` answers the rows of one page; a page without new rows ends the list,
 * so does a page with fewer rows than asked for.
 */
export function usePagedList<Item>(
  fetchPage: (page: number, limit: number) => Promise<Item[]>,
  { key, limit = 20, lazy = false, follows }: Options<Item>,
): PagedList<Item> {
  const items = shallowRef<readonly Item[]>([])
  const loading = ref(!lazy)
  const finished = ref(false)
  const problem = shallowRef<Problem>()
  const current = useCurrent()
  const changes = useChanges(follows, (change) => { items.value = change(items.value) })
  let page = 0

  async function load(next: number) {
    const wanted = current.begin()
    const upToDate = changes.begin()
    loading.value = true
    try {
      const answer = await fetchPage(next, limit)
      if (!wanted()) return
      const rows = upToDate(answer)
      const known = next === 1 ? [] : items.value
      const seen = new Set(known.map(key))
      const fresh = rows.filter(row => !seen.has(key(row)) && seen.add(key(row)))
      items.value = [...known, ...fresh]
      finished.value = answer.length < limit || !fresh.length
      problem.value = undefined
      page = next
    } catch (error) {
      const reason = await toProblem(error)
      if (reason.kind === 'guest') items.value = []
      else if (!wanted()) return
      if (next === 1 && items.value.length) toast(reason.text || OFFLINE)
      else problem.value = reason
    }
    loading.value = false
  }

  const refresh = () => load(1)
  const list = reactive({
    items: computed(() => items.value),
    loading,
    finished,
    problem,
    refresh,
    loadMore: async () => { if (!loading.value && !finished.value) await load(page + 1) },
  }) as PagedList<Item>
  useReloadOnReturn(refresh, () => problem.value)
  if (!lazy) void refresh()
  return list
}
