import type { DocumentRow } from '@/api/library'
import { navigation, onLeaveAttempt, openPage, pages } from '@/platform/pages'

/** The list from which a document was opened. Back leads there if the document is the only page. */
export type From = 'home' | 'filter' | 'detail' | 'see' | 'owner'

/** Related documents come from the category, or from all without one. */
export const queryOf = ({ id, title, type }: Pick<DocumentRow, 'id' | 'title' | 'type'>, from: From, category?: number) =>
  ({ id, title, type, cate_id: category, path: from })

export const openDocument = (...document: Parameters<typeof queryOf>) => openPage('/pages/book/detail/index', queryOf(...document))

/** If a page of the library is the only one, Back leads to the library's home first. */
export function useWayBack(address = '/pages/book/home/index') {
  onLeaveAttempt(() => {
    if (pages.value.length > 1) return true
    void navigation.redirect(address)
    return false
  })
}
