import { goBack, pages, replacePage } from '@/platform/pages'

const USER_DATA_PAGE = '/pages/users/user_info/index'

/** Returns from the page of one field to the page with the user's data. */
export const returnToUserData = () =>
  pages.value.at(-2)?.path === USER_DATA_PAGE ? goBack() : replacePage(USER_DATA_PAGE)
