import { onPageShow, usePage } from '@/platform/pages'

/** Whoever comes back to a page sees what has changed meanwhile. */
export function useRefreshOnReturn(refresh: () => unknown) {
  let isFirst = usePage().visible.value // after a reload the pages below load while they are covered
  onPageShow(() => {
    if (!isFirst) void refresh()
    isFirst = false
  })
}
