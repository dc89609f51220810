import { closePage, topPage, usePage } from '@/platform/pages'

/**
 * Answers how to close this page when its work is done. `goOn` leads elsewhere instead, for who is still here. Who has
 * opened something else meanwhile keeps that in sight, and doesn't find this page below it.
 */
export function useClosePage() {
  const page = usePage()
  return (goOn?: () => unknown) => {
    if (goOn && topPage() === page) goOn()
    else closePage(page)
  }
}
