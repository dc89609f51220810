import type {
  DocumentCategory,
  DocumentOrder,
  DocumentRecord,
  DocumentRow,
  HotCategory,
  KeptDocument,
  ViewedDocument,
} from '@/api/library'
import type { PaymentStart } from '@/api/orders'
import { startPayment } from './payments'
import { createRoutes, paged, refuse, reply } from './routes'
import type { Person, World } from './world'
import { yuan } from './world/goods'
import { fileAddress, library, pageAddress } from './world/library'
import type { Entry, LibraryDocument } from './world/library'
import { readWay } from './world/orders'
import { documentCategories } from './world/seed/library'
import { dayText, timeText } from './world/time'

export const routes = createRoutes()

/** Number of pages that everybody may read. */
const TRIAL = 2

const categoryOf = ({ category }: LibraryDocument) => documentCategories.filter(({ id }) => id === category).map(({ id, cate_name }) => ({ id, cate_name }))

const rowOf = (document: LibraryDocument): DocumentRow => {
  const { id, title, type, overview, viewnum, kept, pages } = document
  return { id, title, type, overview, viewnum, is_collect: kept, pages_count: pages, cates: categoryOf(document) }
}

const find = (world: World, id: unknown) => library.of(world).documents.find(document => document.id === Number(id)) ?? refuse('文档不存在')
const findAll = (world: World, ids = '') => ids.split(',').map(id => find(world, id))

const hasBought = (world: World, uid: number | undefined, { id }: LibraryDocument) =>
  library.of(world).purchases.some(purchase => purchase.uid === uid && purchase.document === id && purchase.paid)

function mayRead(world: World, user: Person | undefined, document: LibraryDocument) {
  if (!user) return false
  if (document.cost_type === 1) return true
  return document.cost_type === 2 ? user.is_svip === 1 : hasBought(world, user.uid, document)
}

routes.open.get<DocumentCategory[]>('knowledge/home/category/bytype', () => documentCategories.map(({ id, cate_name }) => ({ id, cate_name })))
routes.open.get<{ hot: HotCategory[] }>('knowledge/home/category/all', () => ({ hot: documentCategories.filter(({ pic }) => pic) }))

const lengths: Record<string, [number, number]> = { 1: [1, 5], 2: [6, 10], 3: [11, Infinity] }
const orders: Record<string, (one: LibraryDocument, other: LibraryDocument) => number> = {
  2: (one, other) => other.viewnum - one.viewnum,
  3: (one, other) => other.downloads - one.downloads,
  4: (one, other) => one.cost_type - other.cost_type,
}

routes.open.get<{ list: DocumentRow[], count: number }>('knowledge/home/docs/lst', ({ world, query }) => {
  const { title = '', cate_id, is_official, is_product, type, pages_count = '', order = '' } = query
  const [least, most] = lengths[pages_count] ?? [0, Infinity]
  const found = library.of(world).documents.filter(document =>
    document.title.toLowerCase().includes(title.trim().toLowerCase())
    && (!cate_id || document.category === Number(cate_id))
    && (!is_official || document.is_official)
    && (!is_product || document.is_product)
    && (!type || document.type === Number(type))
    && document.pages >= least && document.pages <= most)
  return paged(orders[order] ? found.toSorted(orders[order]) : found, query, rowOf)
})

routes.open.get<DocumentRecord>('knowledge/home/docs/detail/:id', ({ world, user, params }) => {
  const document = find(world, params.id)
  const { favorites, viewed, nextId } = library.of(world)
  const former = viewed.find(entry => entry.uid === user?.uid && entry.document === document.id)
  if (former) former.at = world.now()
  else {
    document.viewnum += 1
    if (user) viewed.push({ id: nextId(), uid: user.uid, document: document.id, at: world.now() })
  }
  const readable = mayRead(world, user, document) ? document.pages : Math.min(TRIAL, document.pages)
  return {
    ...rowOf(document),
    is_collect: favorites.some(entry => entry.uid === user?.uid && entry.document === document.id) ? 1 : 0,
    cost_type: document.cost_type,
    is_buy: hasBought(world, user?.uid, document) ? 1 : 0,
    price: yuan(document.cents),
    discount_price: yuan(document.memberCents),
    create_time: dayText(document.created_at),
    prev_imgs: Array.from({ length: readable }, (_, index) => ({ page: index + 1, src: pageAddress(world, document, index + 1) })),
  }
})

routes.get('knowledge/favorite/save/:id', ({ world, user, params }) => {
  const document = find(world, params.id)
  const { favorites, nextId } = library.of(world)
  const index = favorites.findIndex(entry => entry.uid === user.uid && entry.document === document.id)
  document.kept += index < 0 ? 1 : -1
  if (index < 0) favorites.push({ id: nextId(), uid: user.uid, document: document.id, at: world.now() })
  else favorites.splice(index, 1)
  return reply(index < 0 ? '收藏成功' : '取消收藏')
})

routes.get('knowledge/download/:ids', ({ world, user, params, origin }) => {
  const documents = findAll(world, params.ids)
  if (!documents.every(document => mayRead(world, user, document))) refuse('购买或开通会员后可下载')
  const { downloads, nextId } = library.of(world)
  for (const document of documents) {
    if (downloads.some(entry => entry.uid === user.uid && entry.document === document.id)) continue
    document.downloads += 1
    downloads.push({ id: nextId(), uid: user.uid, document: document.id, at: world.now() })
  }
  return reply(origin + fileAddress(world, documents))
})

/** Idempotent: a repeated request returns the same unpaid order. */
routes.get<PaymentStart>('knowledge/order/create/:id', ({ world, user, params, query }) => {
  const document = find(world, params.id)
  const way = readWay(query.pay_type === 'routine' ? 'wechat' : query.pay_type)
  if (document.cost_type < 3) refuse('该文档无需购买')
  const { purchases, nextId } = library.of(world)
  const cents = user.is_svip ? document.memberCents : document.cents
  let purchase = purchases.find(known => known.uid === user.uid && known.document === document.id)
  if (!purchase) {
    purchase = { id: nextId(), uid: user.uid, document: document.id, at: world.now(), cents, paid: false }
    purchases.push(purchase)
  }
  const order = purchase
  if (!order.paid) order.cents = cents
  return startPayment(world, order.id, way, { uid: user.uid, cents, title: '购买文档', isPaid: order.paid, onPaid: () => { order.paid = true } })
})

/** One page of the user's own entries, newest first. */
function ownPage<One extends Entry, Row>(entries: One[], uid: number, query: Record<string, string>, toRow: (entry: One) => Row) {
  return paged(entries.filter(entry => entry.uid === uid).sort((one, other) => other.at - one.at || other.id - one.id), query, toRow)
}

/** Idempotent: removing an entry again succeeds. */
const remove = (entries: Entry[], uid: number, isGone: (entry: Entry) => boolean) =>
  entries.splice(0, entries.length, ...entries.filter(entry => entry.uid !== uid || !isGone(entry)))

const numbersIn = (ids = '') => ids.split(',').map(Number)

routes.get<{ list: DocumentOrder[], count: number }>('knowledge/order/lst', ({ world, user, query }) =>
  ownPage(library.of(world).purchases, user.uid, query, ({ id, at, document, cents, paid }) => {
    const { type, title } = find(world, document)
    return { id, order_sn: `wd${at}${String(id).padStart(4, '0')}`, create_time: timeText(at), type, title, order_price: yuan(cents), status: paid ? 1 : 0 }
  }))

routes.get<{ list: KeptDocument[], count: number }>('knowledge/favorite/lst', ({ world, user, query }) =>
  ownPage(library.of(world).favorites, user.uid, query, ({ id, document, at }) => {
    const { title, type } = find(world, document)
    return { id, doc_id: document, title, type, create_time: timeText(at) }
  }))

routes.get<{ list: KeptDocument[], count: number }>('knowledge/my/download/lst', ({ world, user, query }) =>
  ownPage(library.of(world).downloads, user.uid, query, ({ document, at }) => {
    const { id, title, type } = find(world, document)
    return { id, doc_id: id, title, type, create_time: timeText(at) }
  }))

routes.get<{ list: ViewedDocument[], count: number }>('user/doc/history', ({ world, user, query }) => {
  const { title = '' } = query
  const found = library.of(world).viewed.filter(({ document }) => find(world, document).title.toLowerCase().includes(title.trim().toLowerCase()))
  return ownPage(found, user.uid, query, ({ id, document, at }) => {
    const doc = find(world, document)
    return { user_history_id: id, create_time: timeText(at), doc: { id: doc.id, title: doc.title, type: doc.type } }
  })
})

routes.get('knowledge/favorite/del/:ids', ({ world, user, params }) => {
  const { favorites } = library.of(world)
  const ids = numbersIn(params.ids)
  for (const { document } of favorites.filter(({ id, uid }) => uid === user.uid && ids.includes(id))) find(world, document).kept -= 1
  remove(favorites, user.uid, ({ id }) => ids.includes(id))
})

routes.get('knowledge/my/download/del/:ids', ({ world, user, params }) => {
  const ids = numbersIn(params.ids)
  remove(library.of(world).downloads, user.uid, ({ document }) => ids.includes(document))
})

routes.post('user/history/batch/delete', ({ world, user, body }) => {
  const ids = Array.isArray(body.history_id) ? body.history_id.map(Number) : []
  remove(library.of(world).viewed, user.uid, ({ id }) => ids.includes(id))
  return reply('删除成功')
})
