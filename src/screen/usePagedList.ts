import { computed, reactive, ref, shallowRef } from 'vue'
import { toast } from '@/platform/feedback'
import { onPageShow, usePage } from '@/platform/pages'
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
  /** Starts again from the first page; the old rows stay until the new ones are there. Answers whether they came. */
  refresh: () => Promise<boolean>
  /** Starts again with another question, at the top of the page. When that fails, the old rows go: they are no answer to it. */
  restart: () => Promise<boolean>
  loadMore: () => Promise<void>
  /** After a time without a network: what has failed comes, and what is being read keeps its place. */
  resume: () => Promise<void>
  /** How many pages have come. There may be rows without any: those of an earlier run. */
  readonly pages: number
}

interface Options<Item> {
  /** What makes a row the same row: it is never listed twice. */
  key: (item: Item) => unknown
  limit?: number
  /** Wait for the first `refresh`. */
  lazy?: boolean
  /** Begins anew whenever the page comes into sight: what it shows changes elsewhere. */
  fresh?: boolean
  /** What stood there the last time; it stays until the first answer comes. */
  former?: readonly Item[]
  /** How the rows take what is announced elsewhere. */
  follows?: Follows<Item>
}

/** In milliseconds. */
const SOON = 2000

/**
 * A list that arrives page by page. `fetchPage` answers the rows of one page; a page without new rows ends the list,
 * so does a page with fewer rows than asked for. Where it also tells how many there are in all, only that ends the list.
 */
export function usePagedList<Item>(
  fetchPage: (page: number, limit: number) => Promise<Item[] | { list: Item[], count: number }>,
  { key, limit = 20, lazy = false, fresh = false, former = [], follows }: Options<Item>,
): PagedList<Item> {
  const items = shallowRef(former)
  const loading = ref(!lazy)
  const finished = ref(false)
  const problem = shallowRef<Problem>()
  const current = useCurrent()
  const { scroller } = usePage()
  const changes = useChanges(follows, (change) => { items.value = change(items.value) })
  const pages = ref(0)
  let begunAt = 0
  let asksAnew = false

  async function load(next: number, { quietly = false } = {}) {
    begunAt = Date.now()
    const wanted = current.begin()
    const upToDate = changes.begin()
    loading.value = true
    try {
      const answer = await fetchPage(next, limit)
      if (wanted.isOutdatedByLogin()) return await load(1, { quietly })
      if (!wanted()) return false
      const { list, count = 0 } = Array.isArray(answer) ? { list: answer } : answer
      const rows = upToDate(list)
      const known = next === 1 ? [] : items.value
      const seen = new Set(known.map(key))
      const fresh = rows.filter(row => !seen.has(key(row)) && seen.add(key(row)))
      items.value = [...known, ...fresh]
      finished.value = Array.isArray(answer) ? list.length < limit || !fresh.length : next * limit >= count
      problem.value = undefined
      pages.value = next
      asksAnew = false
      loading.value = false
      return true
    } catch (error) {
      if (wanted.isOutdatedByLogin()) return await load(1, { quietly }) // visitors may see it, too
      const reason = await toProblem(error)
      if (reason.kind === 'guest') items.value = []
      else if (!wanted()) return false
      if (asksAnew) {
        items.value = []
        pages.value = 0
      }
      const hasRows = next === 1 && items.value.length > 0
      if (hasRows && !quietly) toast(reason.text || OFFLINE)
      // The foot of rows from an earlier run says that no newer ones came.
      if (!hasRows || !pages.value) problem.value = reason
    }
    loading.value = false
    return false
  }

  const refresh = () => load(1)

  function restart() {
    asksAnew = true
    scroller.value?.scrollTo({ top: 0 })
    return refresh()
  }

  async function resume() {
    // A first page that was on its way when the network went may never come.
    if (loading.value && (pages.value || Date.now() - begunAt < SOON)) return
    if (problem.value) await load(pages.value + 1)
    else if (pages.value <= 1) await load(1)
  }

  const list = reactive({
    items: computed(() => items.value),
    loading,
    finished,
    problem,
    refresh,
    restart,
    loadMore: async () => { if (!loading.value && !finished.value) await load(pages.value + 1) },
    resume,
    pages,
  }) as PagedList<Item>
  useReloadOnReturn(refresh, () => problem.value, resume)
  if (fresh) onPageShow(refresh)
  else if (!lazy) void load(1, { quietly: true })
  return list
}
