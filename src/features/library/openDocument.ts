import type { DocumentRow } from '@/api/library'
import { navigation, onLeaveAttempt, openPage, pages } from '@/platform/pages'

/** From which list somebody comes: it is where the way back leads when the document stands alone. */
export type From = 'home' | 'filter' | 'detail' | 'see' | 'owner'

/** Related documents are those of the category; without one, all. */
export const queryOf = ({ id, title, type }: Pick<DocumentRow, 'id' | 'title' | 'type'>, from: From, category?: number) =>
  ({ id, title, type, cate_id: category, path: from })

export const openDocument = (...document: Parameters<typeof queryOf>) => openPage('/pages/book/detail/index', queryOf(...document))

/** Whoever leaves a page of the library that stands alone comes to the library first, and not out of it. */
export function useWayBack(address = '/pages/book/home/index') {
  onLeaveAttempt(() => {
    if (pages.value.length > 1) return true
    void navigation.redirect(address)
    return false
  })
}
