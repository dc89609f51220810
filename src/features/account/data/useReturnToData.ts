import { goBack, pages, replacePage, usePage } from '@/platform/pages'

const DATA = '/pages/users/user_info/index'

/** From the pages that change one thing back to the one that shows them all; nothing happens when the person has gone elsewhere. */
export function useReturnToData() {
  const page = usePage()
  return () => {
    if (pages.value.at(-1) !== page) return
    if (pages.value.at(-2)?.path === DATA) goBack()
    else void replacePage(DATA)
  }
}
