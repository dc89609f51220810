import { closePage, topPage, usePage } from '@/platform/pages'

/**
 * Returns a function that closes this page after a request. If the user is still here, `openNext` runs instead, which
 * can replace this page by another one. If they have opened another page meanwhile, that one stays in front.
 */
export function useClosePage() {
  const page = usePage()
  return (openNext?: () => unknown) => {
    if (openNext && topPage() === page) openNext()
    else closePage(page)
  }
}
