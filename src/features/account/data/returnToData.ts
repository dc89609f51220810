import { goBack, pages, replacePage } from '@/platform/pages'

const DATA = '/pages/users/user_info/index'

/** From the pages that change one thing back to the one that shows them all. */
export const returnToData = () => pages.value.at(-2)?.path === DATA ? goBack() : replacePage(DATA)
