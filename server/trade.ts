import type {
  CollectedListingEntry,
  ListingKind,
  TradeCategory,
  TradeComment,
  TradeListing,
  TradeListingPage,
} from '@/api/trade'
import { addNotice } from './notices'
import { createRoutes, paged, refuse, reply, toTrimmedText } from './routes'
import type { Call, JsonObject, ViewerContext } from './routes'
import type { Person, World } from './world'
import { formatRelativeTime } from './world/community'
import { noticeTypes } from './world/notices'
import { isPhone } from './world/people'
import { shortPersonRecord } from './world/records'
import { formatDay } from './world/time'
import {
  getCategories,
  createTally,
  findListing,
  isListed,
  isOnProfile,
  listingCommentsOf,
  listingsOf,
  countUsers,
  getListingStatus,
  getTopCategoryId,
} from './world/trade'
import type { UserTally, Listing, ListingComment, TradeKind } from './world/trade'

export const routes = createRoutes()

/** `pk_type` of offers and wishes, in requests and notices. */
const pkTypes = { product: 1, wanttobuy: 2 } as const
const kindOf = (pkType: unknown): TradeKind => (Number(pkType) === 2 ? 'wanttobuy' : 'product')
const includesUser = ({ uids }: UserTally, user?: Person) => (user && uids.has(user.uid) ? 1 : 0)
/** Deleted users have a name, too. */
const getAuthor = ({ world, user }: ViewerContext, uid: number) =>
  shortPersonRecord(world, user?.uid, uid) ?? { uid, nickname: '已注销用户', avatar: '' }
const toNoticeProduct = ({ id, uid, all_imgs }: Listing) => ({
  id,
  uid,
  community_id: 0,
  is_type: 0 as const,
  main_img: all_imgs[0] ?? '',
})

/** Adds or removes a user. Returns whether the user was added. */
function setIncluded({ uids }: UserTally, uid: number, isIncluded: boolean) {
  const isNew = isIncluded && !uids.has(uid)
  if (isIncluded) uids.add(uid)
  else uids.delete(uid)
  return isNew
}

/** Only paying members see the contact data of featured listings, if the operators enabled this. */
const canSeeContact = ({ world, user }: ViewerContext, { is_high_quality, uid }: Listing) =>
  !is_high_quality ||
  Number(world.config.index_recommend_product) === 0 ||
  Boolean(user && (user.is_svip || user.uid === uid))

/**
 * Lists contain the phone number only for the listing's owner, so that nobody can collect numbers. The details contain
 * it for signed-in users.
 */
function toListing(context: ViewerContext, listing: Listing, includePhone = false): TradeListing {
  const { world, user } = context
  const {
    kind: _kind,
    on_shelf: _shelf,
    reviewStartedAt: _since,
    released_at,
    views,
    forwarded,
    liked,
    collected,
    phone,
    ...fields
  } = listing
  return {
    ...fields,
    ...(canSeeContact(context, listing) ? getAuthor(context, listing.uid) : { uid: 0, nickname: '', avatar: '' }),
    phone: includePhone && user && canSeeContact(context, listing) ? phone : '',
    main_img: listing.all_imgs[0] ?? '',
    no_img: listing.all_imgs.length ? 0 : 1,
    category_pid: getTopCategoryId(listing.category_id),
    views_num: views,
    release_time: formatDay(released_at),
    status: getListingStatus(listing, world.now()),
    collections_num: countUsers(collected),
    forwarding_num: forwarded,
    is_collect: includesUser(collected, user),
    is_like: includesUser(liked, user),
    is_owner: user?.uid === listing.uid ? 1 : 0,
  }
}

const pageOf = (context: ViewerContext, listings: Listing[], query: JsonObject): TradeListingPage =>
  paged(listings, query, listing => toListing(context, listing, listing.uid === context.user?.uid))

const listingComparators: Record<string, (one: Listing, other: Listing) => number> = {
  time_desc: (one, other) => other.released_at - one.released_at,
  time_asc: (one, other) => one.released_at - other.released_at,
  see_desc: (one, other) => other.views - one.views,
  see_asc: (one, other) => one.views - other.views,
}

const sortNewestFirst = (listings: Listing[]) => listings.sort(listingComparators.time_desc)
const findOwnListing = (call: Call, kind: TradeKind, id: unknown) => {
  const listing = findListing(call.world, kind, id)
  return listing?.uid === call.user.uid ? listing : refuse('信息不存在或已删除')
}

/** Recommended by the operators. */
const recommendedIds = [103, 104, 106, 107, 118, 102]

routes.public.get<TradeCategory[]>('second/hand/home/category/bypid', ({ query }) => getCategories(query.pid))

routes.public.get<TradeListingPage>('second/hand/home/product/index/recommend', call =>
  pageOf(
    call,
    recommendedIds
      .flatMap(id => findListing(call.world, 'product', id) ?? [])
      .filter(listing => isListed(listing, call.world.now())),
    call.query,
  ),
)

for (const kind of ['product', 'wanttobuy'] as const) {
  const name = kind === 'product' ? '商品' : '求购'

  routes.public.get<TradeListingPage>(`second/hand/home/${kind}/lst`, call => {
    const { title = '', order = '', category_id, is_high_quality, uid } = call.query
    const searchText = title.trim().toLowerCase()
    const isVisible = uid ? isOnProfile : isListed
    const listings = listingsOf(call.world).filter(
      listing =>
        listing.kind === kind &&
        isVisible(listing, call.world.now(), call.user?.uid) &&
        listing.title.toLowerCase().includes(searchText) &&
        (!Number(category_id) ||
          [listing.category_id, getTopCategoryId(listing.category_id)].includes(Number(category_id))) &&
        (is_high_quality !== '1' || listing.is_high_quality) &&
        (!uid || listing.uid === Number(uid)),
    )
    return pageOf(call, listings.sort(listingComparators[order] ?? listingComparators.time_desc), call.query)
  })

  routes.public.get<TradeListing>(`second/hand/home/${kind}/detail`, call => {
    const listing = findListing(call.world, kind, call.query.id)
    if (!listing || listing.review_status !== 1 /* approved */) refuse(`该${name}已下架或不存在`)
    listing.views += 1
    return toListing(call, listing, true)
  })

  /** Similar listings. `id` may be of the other kind. */
  routes.public.get<TradeListingPage>(`second/hand/home/${kind}/recommend`, call => {
    const { world, query } = call
    const currentListing = listingsOf(world).find(({ id }) => id === Number(query.id))
    const getSimilarity = ({ category_id }: Listing) =>
      Number(getTopCategoryId(category_id) === getTopCategoryId(currentListing?.category_id ?? 0))
    const listings = listingsOf(world).filter(
      listing =>
        listing.kind === kind &&
        isListed(listing, world.now()) &&
        listing !== currentListing &&
        listing.uid !== currentListing?.uid,
    )
    return pageOf(
      call,
      sortNewestFirst(listings).sort((one, other) => getSimilarity(other) - getSimilarity(one)),
      { limit: 6 },
    )
  })

  routes.get<TradeListing>(`second/hand/my/${kind}/detail`, call =>
    toListing(call, findOwnListing(call, kind, call.query.id), true),
  )

  routes.post<TradeListingPage>(`second/hand/my/${kind}/lst`, call => {
    const { world, user, body } = call
    // `status` is a number or a list. 1: listed, 2: unlisted, 3: expired.
    const statuses = [body.status ?? 1].flat().map(Number)
    return pageOf(
      call,
      sortNewestFirst(
        listingsOf(world).filter(
          listing =>
            listing.kind === kind &&
            listing.uid === user.uid &&
            statuses.includes(getListingStatus(listing, world.now())),
        ),
      ),
      body,
    )
  })

  routes.post<{ id: number }>(`second/hand/my/${kind}/save`, call => {
    const { world, user, body } = call
    const now = world.now()
    const fields = { ...readListingForm(call, kind), review_status: 0 as const, reviewStartedAt: now, released_at: now }
    // Editing doesn't list an unlisted listing again. Its owner has to do that.
    if (body.id)
      return reply('发布成功，请等待审核', { id: Object.assign(findOwnListing(call, kind, body.id), fields).id })
    const id = world.createId()
    listingsOf(world).push({
      ...fields,
      kind,
      id,
      uid: user.uid,
      on_shelf: true,
      is_high_quality: 0,
      views: 0,
      forwarded: 0,
      liked: createTally(),
      collected: createTally(),
    })
    return reply('发布成功，请等待审核', { id })
  })

  routes.post(`second/hand/my/${kind}/status`, call => {
    const listing = findOwnListing(call, kind, call.body.id)
    const on_shelf = Number(call.body.status) === 1
    // An expired listing (3) can't be listed.
    if (on_shelf && getListingStatus({ ...listing, on_shelf }, call.world.now()) === 3)
      refuse('截止日期已过，请编辑后重新发布')
    listing.on_shelf = on_shelf
    return reply(on_shelf ? '上架成功' : '下架成功')
  })

  routes.get(`second/hand/my/${kind}/del`, call => {
    const listings = listingsOf(call.world)
    listings.splice(listings.indexOf(findOwnListing(call, kind, call.query.id)), 1)
    return reply('删除成功')
  })
}

const RENTALS_CATEGORY_ID = 44

const isDay = (text: string) => /^\d{4}-\d\d-\d\d$/.test(text)

/** Reads the form. Refuses it with the first mistake, in the order of these fields. */
function readListingForm({ body }: Call, kind: TradeKind) {
  const readText = (name: string) => toTrimmedText(body[name])
  const readRequired = (name: string, message: string, isValid = (text: string) => text !== '') =>
    isValid(readText(name)) ? readText(name) : refuse(message)
  const isOffer = kind === 'product'
  const category_id = Number(body.category_id)
  return {
    title: readRequired('title', isOffer ? '请填写商品标题' : '请填写求购商品标题'),
    desc: readRequired('desc', isOffer ? '请填写商品描述' : '请填写求购商品描述').slice(0, isOffer ? 3000 : 2000),
    category_id: getTopCategoryId(category_id) ? category_id : refuse('请选择商品分类'),
    province: readRequired('province', '请选择城市'),
    city: readRequired('city', '请选择城市'),
    ...readCondition(body, kind),
    price: isOffer ? readRequired('price', '请填写商品价格') : readText('price'),
    phone: readRequired('phone', '请输入正确的手机号码', isPhone),
    validity_time: readRequired('validity_time', '请选择截止日期', isDay),
    all_imgs: [body.all_imgs ?? []].flat().map(String).filter(Boolean).slice(0, 6),
    is_urgent: Number(body.is_urgent) === 1 ? (1 as const) : (0 as const),
  }
}

/** Wishes and rentals (算力租赁) have no condition. */
function readCondition(body: JsonObject, kind: TradeKind): Pick<Listing, 'quality' | 'situation'> {
  const hasCondition = kind === 'product' && getTopCategoryId(Number(body.category_id)) !== RENTALS_CATEGORY_ID
  if (!hasCondition) return { quality: '', situation: '' }
  if (![1, 2, 3].includes(Number(body.quality))) refuse('请选择商品成色')
  return { quality: Number(body.quality), situation: Number(body.situation) }
}

/** Simulates the review: approves listings after 20 seconds. */
routes.everySecond(({ world }) => {
  for (const listing of listingsOf(world)) {
    if (listing.review_status === 0 && listing.reviewStartedAt && world.now() - listing.reviewStartedAt > 20)
      listing.review_status = 1
  }
})

// Favourites

routes.get('second/hand/my/collect/save', ({ world, user, query }) => {
  // The listing's id is sent twice: as `id`, and as `product_id` or `wantto_buy_id`, which tells the kind.
  const kind = query.wantto_buy_id ? 'wanttobuy' : 'product'
  const listing = findListing(world, kind, query.id) ?? refuse('信息不存在或已删除')
  const isAdded = setIncluded(listing.collected, user.uid, !includesUser(listing.collected, user))
  if (!isAdded) return reply('取消收藏')
  if (listing.uid !== user.uid)
    addNotice(world, {
      uid: listing.uid,
      notice_type: noticeTypes.favorite,
      pk_type: pkTypes[kind],
      comment_id: 0,
      is_creator: 0,
      notice: '',
      reply_uid: user.uid,
      product: toNoticeProduct(listing),
    })
  return reply('收藏成功')
})

/** Requests for favourites spell one kind differently. */
const collectedKinds: Record<ListingKind, TradeKind> = { product: 'product', wanttoBuy: 'wanttobuy' }

routes.get<{ list: CollectedListingEntry[]; count: number }>('second/hand/my/collect/lst', call => {
  const type = call.query.type as ListingKind
  const { list, count } = pageOf(
    call,
    sortNewestFirst(
      listingsOf(call.world).filter(
        ({ kind, collected }) => kind === collectedKinds[type] && includesUser(collected, call.user),
      ),
    ),
    call.query,
  )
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

const getReplies = (world: World, parent: number) =>
  listingCommentsOf(world).filter(comment => comment.parentId === parent)
const findComment = (world: World, id: unknown) =>
  listingCommentsOf(world).find(comment => comment.id === Number(id)) ?? refuse('留言不存在或已删除')

function toComment(
  context: ViewerContext,
  { id, uid, content, liked, created_at, parentId, replyToUid }: ListingComment,
): TradeComment {
  const { world, user } = context
  return {
    id,
    uid,
    content,
    user: getAuthor(context, uid),
    time_ago: formatRelativeTime(created_at, world.now()),
    has_liked: includesUser(liked, user),
    like_count: countUsers(liked),
    ...(parentId ? { reply: getAuthor(context, replyToUid) } : { child_count: getReplies(world, id).length }),
  }
}

routes.public.get<{ list: TradeComment[]; count: number }>('second/hand/comment/toplevel/lst/:id', call => {
  const { world, params, query } = call
  const listingComments = listingCommentsOf(world).filter(
    ({ kind, listingId }) => kind === kindOf(query.pk_type) && listingId === Number(params.id),
  )
  const topComments = listingComments
    .filter(({ parentId }) => !parentId)
    .sort((one, other) => other.created_at - one.created_at)
  return { list: topComments.map(comment => toComment(call, comment)), count: listingComments.length }
})

/** Replies to the comment `pid`. `:id` is the listing. */
routes.public.get<{ list: TradeComment[] }>('second/hand/comment/child/lst/:id', call => ({
  list: paged(getReplies(call.world, Number(call.query.pid)), call.query).list.map(comment => toComment(call, comment)),
}))

/** As many as the app loads at a time. */
const REPLIES_PER_PAGE = 10

/** Where to find a comment that a notice is about: its top-level comment, and the page of replies. */
routes.get<{ parent_id: number; childCommentPage: number }>(
  'second/hand/comment/current/page/:id',
  ({ world, params }) => {
    const comment = findComment(world, params.id)
    const index = comment.parentId ? getReplies(world, comment.parentId).indexOf(comment) : 0
    return { parent_id: comment.parentId || comment.id, childCommentPage: Math.floor(index / REPLIES_PER_PAGE) + 1 }
  },
)

routes.post('second/hand/comment/add/:id', call => {
  const { world, user, params, body } = call
  // Here, wishes have the number 1.
  const kind = Number(body.typ) === 1 ? 'wanttobuy' : 'product'
  const listing = findListing(world, kind, params.id)
  if (!listing || !isListed(listing, world.now())) refuse('该信息已下架，不能留言了')
  const content = toTrimmedText(body.content).slice(0, 500) || refuse('请输入评论内容')
  const parentId = Number(body.comment_id) && findComment(world, body.comment_id).id
  // Any user may reply. Only paying members may start a thread about a featured listing.
  if (!parentId && !canSeeContact(call, listing)) refuse('评论功能需开通会员')
  const comments = listingCommentsOf(world)
  const replyToUid = parentId ? Number(body.reply_uid) || findComment(world, parentId).uid : 0
  const id = world.createId()
  comments.push({
    id,
    kind,
    listingId: listing.id,
    uid: user.uid,
    parentId,
    replyToUid,
    content,
    liked: createTally(),
    created_at: world.now(),
  })

  const recipientId = replyToUid || listing.uid
  const details = { pk_type: pkTypes[kind], comment_id: id, notice: content, product: toNoticeProduct(listing) }
  addNotice(world, {
    ...details,
    uid: user.uid,
    notice_type: noticeTypes.ownComment,
    reply_uid: recipientId,
    is_creator: 0,
  })
  if (recipientId !== user.uid)
    addNotice(world, {
      ...details,
      uid: recipientId,
      notice_type: noticeTypes.receivedComment,
      reply_uid: user.uid,
      is_creator: recipientId === listing.uid ? 1 : 0,
    })
  return reply('留言成功')
})

/** Deletes a comment. A top-level comment takes its replies with it. */
routes.post('second/hand/comment/del/:id', ({ world, user, params }) => {
  const comments = listingCommentsOf(world)
  const comment = findComment(world, params.id)
  if (comment.uid !== user.uid) refuse('只能删除自己的留言')
  for (const deleted of [comment, ...getReplies(world, comment.id)]) comments.splice(comments.indexOf(deleted), 1)
  return reply('删除成功')
})

/** The comment (`pk_type` 0) or listing that a like is for. A comment comes with its listing. */
function findLiked(world: World, pkType: number, id: unknown) {
  const comment = pkType ? undefined : findComment(world, id)
  const listing = comment ? findListing(world, comment.kind, comment.listingId) : findListing(world, kindOf(pkType), id)
  return { comment, listing: listing ?? refuse('信息不存在或已删除') }
}

/** Likes a comment or a listing, or takes the like back (`typ` 0). */
routes.post('like/add/:id', ({ world, user, params, body }) => {
  const isLiked = Number(body.typ) ? 1 : 0
  const { comment, listing } = findLiked(world, Number(body.pk_type), params.id)
  const { liked, uid } = comment ?? listing
  const isNew = setIncluded(liked, user.uid, isLiked === 1)
  if (isNew && uid !== user.uid) {
    addNotice(world, {
      uid,
      notice_type: noticeTypes.like,
      pk_type: pkTypes[listing.kind],
      comment_id: comment?.id ?? 0,
      is_creator: 0,
      notice: '',
      reply_uid: user.uid,
      product: toNoticeProduct(listing),
    })
  }
  if (comment) {
    // Notices about the comment also tell whether their reader likes it.
    for (const notice of world.notices) {
      if (notice.uid === user.uid && notice.comment_id === comment.id) notice.is_like = isLiked
    }
  }
  return reply(isLiked ? '点赞成功' : '已取消点赞')
})
