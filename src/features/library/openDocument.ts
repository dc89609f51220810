import type { DocumentRow } from '@/api/library'
import { openPage } from '@/platform/pages'

/**
 * The list from which a document was opened: the library's home, its search, the related documents (`detail`), the
 * viewed documents (`see`) or the user's own lists. Back leads there if the document is the only page.
 */
export type DocumentSource = 'home' | 'filter' | 'detail' | 'see' | 'owner'

/** `category` is for the related documents on the page. Without it, they come from all categories. */
export const buildDocumentQuery = (
  { id, title, type }: Pick<DocumentRow, 'id' | 'title' | 'type'>,
  { source, category }: { source: DocumentSource; category?: number },
) => ({ id, title, type, cate_id: category, path: source })

export const openDocument = (...document: Parameters<typeof buildDocumentQuery>) =>
  openPage('/pages/book/detail/index', buildDocumentQuery(...document))
