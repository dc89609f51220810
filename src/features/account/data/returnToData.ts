import { goBack, pages, replacePage } from '@/platform/pages'

const DATA = '/pages/users/user_info/index'

/** Returns from the page of one field to the page with the user's data. */
export const returnToData = () => pages.value.at(-2)?.path === DATA ? goBack() : replacePage(DATA)
