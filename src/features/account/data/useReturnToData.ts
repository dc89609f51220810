import { goBack, pages, replacePage } from '@/platform/pages'
import { useClosePage } from '@/screen/useClosePage'

const DATA = '/pages/users/user_info/index'

/** From the pages that change one thing back to the one that shows them all. */
export function useReturnToData() {
  const closePage = useClosePage()
  return () => closePage(() => pages.value.at(-2)?.path === DATA ? goBack() : replacePage(DATA))
}
