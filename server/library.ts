/*
 * Serves a library of documents: searching, reading, saving, downloading and buying them, and each
 * user's lists of these actions. Handlers share the state of `library.of(world)`, where purchases,
 * favourites, views and downloads are entries that link a `uid` to a `documentId`. `canRead`
 * decides how many pages a reader sees and whether a download is allowed, and for paid documents
 * it depends on the `paid` flag that the order route sets. The counters on a document are stored
 * apart from the entries, so a handler that adds an entry has to update both.
 */
import type {
  DocumentCategory,
  DocumentOrder,
  DocumentRecord,
  DocumentRow,
  HotCategory,
  SavedDocument,
  ViewedDocument,
} from '@/api/library'
import type { PaymentStart } from '@/api/orders'
import { startPayment } from './payments'
import { createRoutes, paged, refuse, reply } from './routes'
import type { Person, World } from './world'
import { formatYuanWithCents } from './world/goods'
import { createDownload, library, getPageUrl } from './world/library'
import type { DocumentEntry, LibraryDocument } from './world/library'
import { readPaymentMethod } from './world/orders'
import { documentCategories } from './world/seed/library'
import { formatDay, formatTime } from './world/time'

export const routes = createRoutes()

/** Number of pages for users who may not read the whole document. */
const TRIAL_PAGES = 2

/**
 * The result is a list because the app expects `cates` as one. It is empty if no category has the
 * document's id.
 */
const categoryRecords = ({ category }: LibraryDocument) =>
  documentCategories.filter(({ id }) => id === category).map(({ id, cate_name }) => ({ id, cate_name }))

/**
 * In rows, `is_collect` is the number of users who saved the document. In its detail, it tells whether this user did.
 */
const documentRow = (document: LibraryDocument): DocumentRow => {
  const { id, title, type, overview, viewnum, favoriteCount, pages } = document
  return {
    id,
    title,
    type,
    overview,
    viewnum,
    is_collect: favoriteCount,
    pages_count: pages,
    cates: categoryRecords(document),
  }
}

const findDocument = (world: World, id: unknown) =>
  library.of(world).documents.find(document => document.id === Number(id)) ?? refuse('文档不存在')
/**
 * A single unknown id refuses the whole list.
 */
const findDocuments = (world: World, ids = '') => ids.split(',').map(id => findDocument(world, id))

/**
 * An order that is not paid yet does not count. Without a user, `uid` is undefined and matches no
 * purchase.
 */
const hasBought = (world: World, uid: number | undefined, { id }: LibraryDocument) =>
  library.of(world).purchases.some(purchase => purchase.uid === uid && purchase.documentId === id && purchase.paid)

/** `cost_type` 1: free for all users, 2: for paying members, 3 and 4: for buyers. */
function canRead(world: World, user: Person | undefined, document: LibraryDocument) {
  // Guests get the trial pages even of documents with `cost_type` 1.
  if (!user) return false
  if (document.cost_type === 1) return true
  return document.cost_type === 2 ? user.is_svip === 1 : hasBought(world, user.uid, document)
}

routes.public.get<DocumentCategory[]>('knowledge/home/category/bytype', () =>
  documentCategories.map(({ id, cate_name }) => ({ id, cate_name })),
)
/** Only hot categories have a picture. */
routes.public.get<{ hot: HotCategory[] }>('knowledge/home/category/all', () => ({
  hot: documentCategories.filter(({ pic }) => pic),
}))

/** Minimum and maximum number of pages, by the filter `pages_count`. */
const pageRanges: Record<string, [number, number]> = { 1: [1, 5], 2: [6, 10], 3: [11, Infinity] }
/** By `order`. Other values keep the order of the seed data. */
const documentComparators: Record<string, (one: LibraryDocument, other: LibraryDocument) => number> = {
  2: (one, other) => other.viewnum - one.viewnum,
  3: (one, other) => other.downloads - one.downloads,
  4: (one, other) => one.cost_type - other.cost_type,
}

// Filters that are missing or empty let every document through. For example, `pages_count` 2 keeps
// documents of 6 to 10 pages, and an unknown value sets no limit.
routes.public.get<{ list: DocumentRow[]; count: number }>('knowledge/home/docs/lst', ({ world, query }) => {
  const { title = '', cate_id, is_official, is_product, type, pages_count = '', order = '' } = query
  const [minPages, maxPages] = pageRanges[pages_count] ?? [0, Infinity]
  const documents = library
    .of(world)
    .documents.filter(
      document =>
        document.title.toLowerCase().includes(title.trim().toLowerCase()) &&
        (!cate_id || document.category === Number(cate_id)) &&
        (!is_official || document.is_official) &&
        (!is_product || document.is_product) &&
        (!type || document.type === Number(type)) &&
        document.pages >= minPages &&
        document.pages <= maxPages,
    )
  const comparator = documentComparators[order]
  return paged(comparator ? documents.toSorted(comparator) : documents, query, documentRow)
})

routes.public.get<DocumentRecord>('knowledge/home/docs/detail/:id', ({ world, user, params }) => {
  const document = findDocument(world, params.id)
  const { favorites, viewed, nextId } = library.of(world)
  // A user's repeated visit only renews the time of the entry, which moves it to the top of the
  // history, and `viewnum` stays. Guests have no entry, so each of their visits counts.
  const existingEntry = viewed.find(entry => entry.uid === user?.uid && entry.documentId === document.id)
  if (existingEntry) existingEntry.added_at = world.now()
  else {
    document.viewnum += 1
    if (user) viewed.push({ id: nextId(), uid: user.uid, documentId: document.id, added_at: world.now() })
  }
  // A guest sees 2 pages of a document of 10, and the only page of a document of 1.
  const readablePages = canRead(world, user, document) ? document.pages : Math.min(TRIAL_PAGES, document.pages)
  return {
    ...documentRow(document),
    is_collect: favorites.some(entry => entry.uid === user?.uid && entry.documentId === document.id) ? 1 : 0,
    cost_type: document.cost_type,
    is_buy: hasBought(world, user?.uid, document) ? 1 : 0,
    price: formatYuanWithCents(document.cents),
    discount_price: formatYuanWithCents(document.memberCents),
    create_time: formatDay(document.created_at),
    prev_imgs: Array.from({ length: readablePages }, (_, index) => ({
      page: index + 1,
      src: getPageUrl(world, document, index + 1),
    })),
  }
})

// Works as a switch: the first call saves the document, the next one removes it again. `index` is
// found before the list changes, and the counter, the list and the reply all depend on it.
routes.get('knowledge/favorite/save/:id', ({ world, user, params }) => {
  const document = findDocument(world, params.id)
  const { favorites, nextId } = library.of(world)
  const index = favorites.findIndex(entry => entry.uid === user.uid && entry.documentId === document.id)
  document.favoriteCount += index < 0 ? 1 : -1
  if (index < 0) favorites.push({ id: nextId(), uid: user.uid, documentId: document.id, added_at: world.now() })
  else favorites.splice(index, 1)
  return reply(index < 0 ? '收藏成功' : '取消收藏')
})

routes.get('knowledge/download/:ids', ({ world, user, params, origin }) => {
  const documents = findDocuments(world, params.ids)
  // All documents are checked before the first one is recorded, so a refused request changes no
  // counter.
  if (!documents.every(document => canRead(world, user, document))) refuse('购买或开通会员后可下载')
  const { downloads, nextId } = library.of(world)
  for (const document of documents) {
    // `downloads` counts users rather than requests: a document that is already in the user's list
    // is neither counted nor listed again.
    if (downloads.some(entry => entry.uid === user.uid && entry.documentId === document.id)) continue
    document.downloads += 1
    downloads.push({ id: nextId(), uid: user.uid, documentId: document.id, added_at: world.now() })
  }
  return reply(origin + createDownload(world, documents)) // the app reads the file's URL from `message`
})

/** Idempotent: a repeated request returns the same order. If that is paid, nothing is charged. */
routes.get<PaymentStart>('knowledge/order/create/:id', ({ world, user, params, query }) => {
  const document = findDocument(world, params.id)
  // The app calls WeChat `routine` here.
  const paymentMethod = readPaymentMethod(query.pay_type === 'routine' ? 'wechat' : query.pay_type)
  // Types 1 and 2 are read for free or through membership, so only 3 and 4 can be ordered.
  if (document.cost_type < 3) refuse('该文档无需购买')
  const { purchases, nextId } = library.of(world)
  const cents = user.is_svip ? document.memberCents : document.cents
  // Paid and unpaid orders are both found here, so a user has at most one order per document.
  const existing = purchases.find(other => other.uid === user.uid && other.documentId === document.id)
  const purchase = existing ?? {
    id: nextId(),
    uid: user.uid,
    documentId: document.id,
    added_at: world.now(),
    cents,
    paid: false,
  }
  if (!existing) purchases.push(purchase)
  // An unpaid order follows the current price, so that the order list shows the amount being
  // charged. A paid one keeps the price it was bought for.
  if (!purchase.paid) purchase.cents = cents // the user may have become a member
  return startPayment(world, purchase.id, paymentMethod, {
    uid: user.uid,
    cents,
    title: '购买文档',
    isPaid: purchase.paid,
    // Changes the stored purchase itself, which is where `hasBought` looks. From then on the user
    // can read and download the whole document.
    onPaid: () => {
      purchase.paid = true
    },
  })
})

/** One page of the user's own entries, newest first. */
function pageOfOwnEntries<One extends DocumentEntry, Row>(
  entries: One[],
  uid: number,
  query: Record<string, string>,
  toRow: (entry: One) => Row,
) {
  // `filter` creates a new array, so sorting leaves the stored entries in place. Entries of the
  // same second are ordered by id, the higher one first.
  return paged(
    entries.filter(entry => entry.uid === uid).sort((one, other) => other.added_at - one.added_at || other.id - one.id),
    query,
    toRow,
  )
}

/** Idempotent: removing an entry again succeeds. */
const removeEntries = (entries: DocumentEntry[], uid: number, shouldRemove: (entry: DocumentEntry) => boolean) =>
  entries.splice(0, entries.length, ...entries.filter(entry => entry.uid !== uid || !shouldRemove(entry)))

/**
 * '3,8' becomes [3, 8]. Text that is not a number becomes NaN, which matches no entry.
 */
const parseIds = (ids = '') => ids.split(',').map(Number)

routes.get<{ list: DocumentOrder[]; count: number }>('knowledge/order/lst', ({ world, user, query }) =>
  pageOfOwnEntries(library.of(world).purchases, user.uid, query, ({ id, added_at, documentId, cents, paid }) => {
    const { type, title } = findDocument(world, documentId)
    // The order number joins the time and the id, padded to four digits: id 7 at time 1700000000
    // gives wd17000000000007. Longer ids are not cut.
    return {
      id,
      order_sn: `wd${added_at}${String(id).padStart(4, '0')}`,
      create_time: formatTime(added_at),
      type,
      title,
      order_price: formatYuanWithCents(cents),
      status: paid ? 1 : 0,
    }
  }),
)

routes.get<{ list: SavedDocument[]; count: number }>('knowledge/favorite/lst', ({ world, user, query }) =>
  pageOfOwnEntries(library.of(world).favorites, user.uid, query, ({ id, documentId, added_at }) => {
    // `id` is that of the entry, which the route for deleting favourites expects, while `doc_id`
    // leads to the document.
    const { title, type } = findDocument(world, documentId)
    return { id, doc_id: documentId, title, type, create_time: formatTime(added_at) }
  }),
)

/** Unlike favourites, downloads are listed and removed by the id of their document. */
routes.get<{ list: SavedDocument[]; count: number }>('knowledge/my/download/lst', ({ world, user, query }) =>
  pageOfOwnEntries(library.of(world).downloads, user.uid, query, ({ documentId, added_at }) => {
    const { id, title, type } = findDocument(world, documentId)
    return { id, doc_id: id, title, type, create_time: formatTime(added_at) }
  }),
)

routes.get<{ list: ViewedDocument[]; count: number }>('user/doc/history', ({ world, user, query }) => {
  const { title = '' } = query
  // The title filter runs over the entries of all users. `pageOfOwnEntries` then narrows them to
  // this user's, so the count covers only matching entries of their own.
  const entries = library
    .of(world)
    .viewed.filter(({ documentId }) =>
      findDocument(world, documentId).title.toLowerCase().includes(title.trim().toLowerCase()),
    )
  return pageOfOwnEntries(entries, user.uid, query, ({ id, documentId, added_at }) => {
    const viewedDocument = findDocument(world, documentId)
    return {
      user_history_id: id,
      create_time: formatTime(added_at),
      doc: { id: viewedDocument.id, title: viewedDocument.title, type: viewedDocument.type },
    }
  })
})

routes.get('knowledge/favorite/del/:ids', ({ world, user, params }) => {
  const { favorites } = library.of(world)
  const ids = parseIds(params.ids)
  // Has to run before `removeEntries`, as the entries are needed to find their documents. It goes
  // through the user's own entries rather than the ids, so a repeated id or another user's id
  // lowers no counter.
  for (const { documentId } of favorites.filter(({ id, uid }) => uid === user.uid && ids.includes(id)))
    findDocument(world, documentId).favoriteCount -= 1
  removeEntries(favorites, user.uid, ({ id }) => ids.includes(id))
})

routes.get('knowledge/my/download/del/:ids', ({ world, user, params }) => {
  // These are document ids. Only the user's entry goes, and the document's `downloads` stays as it
  // is.
  const ids = parseIds(params.ids)
  removeEntries(library.of(world).downloads, user.uid, ({ documentId }) => ids.includes(documentId))
})

routes.post('user/history/batch/delete', ({ world, user, body }) => {
  // Anything but an array counts as an empty list, so nothing is removed and the request still
  // succeeds.
  const ids = Array.isArray(body.history_id) ? body.history_id.map(Number) : []
  removeEntries(library.of(world).viewed, user.uid, ({ id }) => ids.includes(id))
  return reply('删除成功')
})
