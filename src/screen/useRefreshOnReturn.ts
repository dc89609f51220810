import { onPageShow } from '@/platform/pages'

/** Whoever comes back to a page sees what has changed meanwhile. */
export function useRefreshOnReturn(refresh: () => unknown) {
  let isFirst = true
  onPageShow(() => {
    if (!isFirst) void refresh()
    isFirst = false
  })
}
