import type { CollectedListingEntry, ListingKind, TradeCategory, TradeComment, TradeListing, TradeListingPage } from '@/api/trade'
import { addNotice } from './notices'
import { createRoutes, paged, refuse, reply, textOf } from './routes'
import type { Call, Fields, Viewer } from './routes'
import type { Person, World } from './world'
import { wordsFor } from './world/community'
import { isPhone } from './world/people'
import { knownAs } from './world/records'
import { dayText } from './world/time'
import { categoriesIn, crowd, findListing, isListed, isOnPage, listingCommentsOf, listingsOf, sizeOf, statusOf, topCategoryOf } from './world/trade'
import type { Crowd, Listing, ListingComment, TradeKind } from './world/trade'

export const routes = createRoutes()

const pkTypes = { product: 1, wanttobuy: 2 } as const
const kindOf = (pkType: unknown): TradeKind => Number(pkType) === 2 ? 'wanttobuy' : 'product'
const has = ({ people }: Crowd, user?: Person) => user && people.has(user.uid) ? 1 : 0
const nameOf = ({ world, user }: Viewer, uid: number) => knownAs(world, user?.uid, uid) ?? { uid, nickname: '已注销用户', avatar: '' }
const toNoticeProduct = ({ id, uid, all_imgs }: Listing) => ({ id, uid, community_id: 0, is_type: 0 as const, main_img: all_imgs[0] ?? '' })

/** Adds or removes a user. Returns whether the user was added. */
function setIncluded({ people }: Crowd, uid: number, wanted: boolean) {
  const isNew = wanted && !people.has(uid)
  if (wanted) people.add(uid)
  else people.delete(uid)
  return isNew
}

/** Only paying members see the contact data of featured listings, if the operators enabled this. */
const isOpenTo = ({ world, user }: Viewer, { is_high_quality, uid }: Listing) =>
  !is_high_quality || Number(world.config.index_recommend_product) === 0 || Boolean(user && (user.is_svip || user.uid === uid))

/** Only the details contain the phone number, and only for signed-in users, so that nobody can collect numbers from lists. */
function toListing(viewer: Viewer, listing: Listing, withPhone = false): TradeListing {
  const { world, user } = viewer
  const { kind: _kind, on_shelf: _shelf, waits_since: _since, released_at, views, forwarded, liked, collected, phone, ...written } = listing
  return {
    ...written,
    ...isOpenTo(viewer, listing) ? nameOf(viewer, listing.uid) : { uid: 0, nickname: '', avatar: '' },
    phone: withPhone && user && isOpenTo(viewer, listing) ? phone : '',
    main_img: listing.all_imgs[0] ?? '',
    no_img: listing.all_imgs.length ? 0 : 1,
    category_pid: topCategoryOf(listing.category_id),
    views_num: views,
    release_time: dayText(released_at),
    status: statusOf(listing, world.now()),
    collections_num: sizeOf(collected),
    forwarding_num: forwarded,
    is_collect: has(collected, user),
    is_like: has(liked, user),
    is_owner: user?.uid === listing.uid ? 1 : 0,
  }
}

const pageOf = (viewer: Viewer, listings: Listing[], query: Fields): TradeListingPage =>
  paged(listings, query, listing => toListing(viewer, listing, listing.uid === viewer.user?.uid))

const orders: Record<string, (one: Listing, other: Listing) => number> = {
  time_desc: (one, other) => other.released_at - one.released_at,
  time_asc: (one, other) => one.released_at - other.released_at,
  see_desc: (one, other) => other.views - one.views,
  see_asc: (one, other) => one.views - other.views,
}

const newest = (listings: Listing[]) => listings.sort(orders.time_desc)
const findOwn = (call: Call, kind: TradeKind, id: unknown) => {
  const listing = findListing(call.world, kind, id)
  return listing?.uid === call.user.uid ? listing : refuse('信息不存在或已删除')
}

/** Recommended by the operators. */
const recommendedIds = [103, 104, 106, 107, 118, 102]

routes.open.get<TradeCategory[]>('second/hand/home/category/bypid', ({ query }) => categoriesIn(query.pid))

routes.open.get<TradeListingPage>('second/hand/home/product/index/recommend', call => pageOf(call, recommendedIds
  .flatMap(id => findListing(call.world, 'product', id) ?? []).filter(listing => isListed(listing, call.world.now())), call.query))

for (const kind of ['product', 'wanttobuy'] as const) {
  const name = kind === 'product' ? '商品' : '求购'

  routes.open.get<TradeListingPage>(`second/hand/home/${kind}/lst`, (call) => {
    const { title = '', order = '', category_id, is_high_quality, uid } = call.query
    const words = title.trim().toLowerCase()
    const isFound = uid ? isOnPage : isListed
    const found = listingsOf(call.world).filter(listing => listing.kind === kind && isFound(listing, call.world.now(), call.user?.uid)
      && listing.title.toLowerCase().includes(words)
      && (!Number(category_id) || [listing.category_id, topCategoryOf(listing.category_id)].includes(Number(category_id)))
      && (is_high_quality !== '1' || listing.is_high_quality)
      && (!uid || listing.uid === Number(uid)))
    return pageOf(call, found.sort(orders[order] ?? orders.time_desc), call.query)
  })

  routes.open.get<TradeListing>(`second/hand/home/${kind}/detail`, (call) => {
    const listing = findListing(call.world, kind, call.query.id)
    if (!listing || listing.review_status !== 1) refuse(`该${name}已下架或不存在`)
    listing.views += 1
    return toListing(call, listing, true)
  })

  /** Similar listings. `id` may be of the other kind. */
  routes.open.get<TradeListingPage>(`second/hand/home/${kind}/recommend`, (call) => {
    const { world, query } = call
    const about = listingsOf(world).find(({ id }) => id === Number(query.id))
    const isNear = ({ category_id }: Listing) => Number(topCategoryOf(category_id) === topCategoryOf(about?.category_id ?? 0))
    const found = listingsOf(world).filter(listing => listing.kind === kind && isListed(listing, world.now()) && listing !== about && listing.uid !== about?.uid)
    return pageOf(call, newest(found).sort((one, other) => isNear(other) - isNear(one)), { limit: 6 })
  })

  routes.get<TradeListing>(`second/hand/my/${kind}/detail`, call => toListing(call, findOwn(call, kind, call.query.id), true))

  routes.post<TradeListingPage>(`second/hand/my/${kind}/lst`, (call) => {
    const { world, user, body } = call
    const statuses = [body.status ?? 1].flat().map(Number)
    return pageOf(call, newest(listingsOf(world).filter(listing =>
      listing.kind === kind && listing.uid === user.uid && statuses.includes(statusOf(listing, world.now())))), body)
  })

  routes.post<{ id: number }>(`second/hand/my/${kind}/save`, (call) => {
    const { world, user, body } = call
    const now = world.now()
    const saved = { ...readForm(call, kind), review_status: 0 as const, waits_since: now, released_at: now }
    // An edited listing stays unlisted until its owner lists it again.
    if (body.id) return reply('发布成功，请等待审核', { id: Object.assign(findOwn(call, kind, body.id), saved).id })
    const id = world.newNumber()
    listingsOf(world).push({ ...saved, kind, id, uid: user.uid, on_shelf: true, is_high_quality: 0, views: 0, forwarded: 0, liked: crowd(), collected: crowd() })
    return reply('发布成功，请等待审核', { id })
  })

  routes.post(`second/hand/my/${kind}/status`, (call) => {
    const listing = findOwn(call, kind, call.body.id)
    const on_shelf = Number(call.body.status) === 1
    if (on_shelf && statusOf({ ...listing, on_shelf }, call.world.now()) === 3) refuse('截止日期已过，请编辑后重新发布')
    listing.on_shelf = on_shelf
    return reply(on_shelf ? '上架成功' : '下架成功')
  })

  routes.get(`second/hand/my/${kind}/del`, (call) => {
    const listings = listingsOf(call.world)
    listings.splice(listings.indexOf(findOwn(call, kind, call.query.id)), 1)
    return reply('删除成功')
  })
}

function readForm({ body }: Call, kind: TradeKind) {
  const text = (name: string) => textOf(body[name])
  const isGoods = kind === 'product'
  const category_id = Number(body.category_id)
  const hasCondition = isGoods && topCategoryOf(category_id) !== 44
  const code = (name: string): number | '' => hasCondition ? Number(body[name]) : ''
  if (!text('title')) refuse(isGoods ? '请填写商品标题' : '请填写求购商品标题')
  if (!text('desc')) refuse(isGoods ? '请填写商品描述' : '请填写求购商品描述')
  if (!topCategoryOf(category_id)) refuse('请选择商品分类')
  if (!text('province') || !text('city')) refuse('请选择城市')
  if (hasCondition && ![1, 2, 3].includes(Number(body.quality))) refuse('请选择商品成色')
  if (isGoods && !text('price')) refuse('请填写商品价格')
  if (!isPhone(text('phone'))) refuse('请输入正确的手机号码')
  if (!/^\d{4}-\d\d-\d\d$/.test(text('validity_time'))) refuse('请选择截止日期')
  return {
    title: text('title'),
    desc: text('desc').slice(0, isGoods ? 3000 : 2000),
    phone: text('phone'),
    price: text('price'),
    all_imgs: [body.all_imgs ?? []].flat().map(String).filter(Boolean).slice(0, 6),
    province: text('province'),
    city: text('city'),
    category_id,
    quality: code('quality'),
    situation: code('situation'),
    validity_time: text('validity_time'),
    is_urgent: Number(body.is_urgent) === 1 ? 1 as const : 0 as const,
  }
}

/** Simulates the review: approves listings after 20 seconds. */
routes.everySecond(({ world }) => {
  for (const listing of listingsOf(world)) {
    if (listing.review_status === 0 && listing.waits_since && world.now() - listing.waits_since > 20) listing.review_status = 1
  }
})

// Favourites

routes.get('second/hand/my/collect/save', ({ world, user, query }) => {
  const kind = query.wantto_buy_id ? 'wanttobuy' : 'product'
  const listing = findListing(world, kind, query.id) ?? refuse('信息不存在或已删除')
  if (!setIncluded(listing.collected, user.uid, !has(listing.collected, user))) return reply('取消收藏')
  if (listing.uid !== user.uid) addNotice(world, { uid: listing.uid, notice_type: 4, pk_type: pkTypes[kind], comment_id: 0, is_creator: 0, notice: '', reply_uid: user.uid, product: toNoticeProduct(listing) })
  return reply('收藏成功')
})

const collectedKinds: Record<ListingKind, TradeKind> = { product: 'product', wanttoBuy: 'wanttobuy' }

routes.get<{ list: CollectedListingEntry[], count: number }>('second/hand/my/collect/lst', (call) => {
  const type = call.query.type as ListingKind
  const { list, count } = pageOf(call, newest(listingsOf(call.world).filter(({ kind, collected }) => kind === collectedKinds[type] && has(collected, call.user))), call.query)
  return { list: list.map(({ id, main_img, title, price }) => ({ [type]: { id, main_img, title, price } })), count }
})

routes.post('second/hand/my/collect/batch_del', ({ world, user, body }) => {
  for (const id of [body.ids ?? []].flat()) {
    const listing = findListing(world, collectedKinds[body.type as ListingKind], id)
    if (listing) setIncluded(listing.collected, user.uid, false)
  }
  return reply('取消收藏')
})

// Comments

const answersTo = (world: World, parent: number) => listingCommentsOf(world).filter(comment => comment.parent === parent)
const findComment = (world: World, id: unknown) => listingCommentsOf(world).find(comment => comment.id === Number(id)) ?? refuse('留言不存在或已删除')

function toComment(viewer: Viewer, { id, uid, content, liked, created_at, parent, to }: ListingComment): TradeComment {
  const { world, user } = viewer
  return {
    id,
    uid,
    content,
    user: nameOf(viewer, uid),
    time_ago: wordsFor(created_at, world.now()),
    has_liked: has(liked, user),
    like_count: sizeOf(liked),
    ...parent ? { reply: nameOf(viewer, to) } : { child_count: answersTo(world, id).length },
  }
}

routes.open.get<{ list: TradeComment[], count: number }>('second/hand/comment/toplevel/lst/:id', (call) => {
  const { world, params, query } = call
  const all = listingCommentsOf(world).filter(({ kind, listing }) => kind === kindOf(query.pk_type) && listing === Number(params.id))
  const top = all.filter(({ parent }) => !parent).sort((one, other) => other.created_at - one.created_at)
  return { list: top.map(comment => toComment(call, comment)), count: all.length }
})

routes.open.get<{ list: TradeComment[] }>('second/hand/comment/child/lst/:id', call =>
  ({ list: paged(answersTo(call.world, Number(call.query.pid)), call.query).list.map(comment => toComment(call, comment)) }))

routes.get<{ parent_id: number, childCommentPage: number }>('second/hand/comment/current/page/:id', ({ world, params }) => {
  const comment = findComment(world, params.id)
  return { parent_id: comment.parent || comment.id, childCommentPage: Math.floor(Math.max(0, answersTo(world, comment.parent).indexOf(comment)) / 10) + 1 }
})

routes.post('second/hand/comment/add/:id', (call) => {
  const { world, user, params, body } = call
  const kind = Number(body.typ) === 1 ? 'wanttobuy' : 'product'
  const listing = findListing(world, kind, params.id)
  if (!listing || !isListed(listing, world.now())) refuse('该信息已下架，不能留言了')
  const content = textOf(body.content).slice(0, 500) || refuse('请输入评论内容')
  const head = Number(body.comment_id) && findComment(world, body.comment_id).id
  // Everybody may reply. Only paying members may start a thread about a featured listing.
  if (!head && !isOpenTo(call, listing)) refuse('评论功能需开通会员')
  const comments = listingCommentsOf(world)
  const to = head ? Number(body.reply_uid) || findComment(world, head).uid : 0
  const id = world.newNumber()
  comments.push({ id, kind, listing: listing.id, uid: user.uid, parent: head, to, content, liked: crowd(), created_at: world.now() })

  const answered = to || listing.uid
  const details = { pk_type: pkTypes[kind], comment_id: id, notice: content, product: toNoticeProduct(listing) }
  addNotice(world, { ...details, uid: user.uid, notice_type: 1, reply_uid: answered, is_creator: 0 })
  if (answered !== user.uid) addNotice(world, { ...details, uid: answered, notice_type: 2, reply_uid: user.uid, is_creator: answered === listing.uid ? 1 : 0 })
  return reply('留言成功')
})

/** Deletes a comment. A top-level comment takes its replies with it. */
routes.post('second/hand/comment/del/:id', ({ world, user, params }) => {
  const comments = listingCommentsOf(world)
  const removed = findComment(world, params.id)
  if (removed.uid !== user.uid) refuse('只能删除自己的留言')
  for (const comment of [removed, ...answersTo(world, removed.id)]) comments.splice(comments.indexOf(comment), 1)
  return reply('删除成功')
})

/** Likes a comment (`pk_type` 0) or a listing. */
routes.post('like/add/:id', ({ world, user, params, body }) => {
  const likes = Number(body.typ) ? 1 : 0
  const pkType = Number(body.pk_type)
  const comment = pkType ? undefined : findComment(world, params.id)
  const kind = comment?.kind ?? kindOf(pkType)
  const listing = findListing(world, kind, comment?.listing ?? params.id) ?? refuse('信息不存在或已删除')
  const { liked, uid } = comment ?? listing
  if (setIncluded(liked, user.uid, likes === 1) && uid !== user.uid) {
    addNotice(world, { uid, notice_type: 3, pk_type: pkTypes[kind], comment_id: comment?.id ?? 0, is_creator: 0, notice: '', reply_uid: user.uid, product: toNoticeProduct(listing) })
  }
  for (const notice of world.notices) if (comment && notice.uid === user.uid && notice.comment_id === comment.id) notice.is_like = likes
  return reply(likes ? '点赞成功' : '已取消点赞')
})
