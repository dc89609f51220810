import { closePage, topPage, usePage } from '@/platform/pages'

/**
 * Returns a function that closes this page after a request. If the user is still here, `goOn` runs instead. If they have opened
 * another page meanwhile, that one stays in front.
 */
export function useClosePage() {
  const page = usePage()
  return (goOn?: () => unknown) => {
    if (goOn && topPage() === page) goOn()
    else closePage(page)
  }
}
