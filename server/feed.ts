/*
 * Fills the home tab and the mall tab with recommendations. The home feed turns products, posts
 * and second-hand listings into one common item shape and interleaves them; the mall routes return
 * pages of goods. Both start from `getRecommendedGoods`, which puts selected products first. Feeds
 * are computed anew for each request and then cut into pages, and visitors can read them without a
 * login.
 */
import type { MallCategory, MixedFeedItem } from '@/api/feed'
import type { GoodsPage } from '@/api/goods'
import { findGoods, goodsPage, goodsComparators } from './goods'
import { createRoutes, paged, refuse } from './routes'
import type { ViewerContext } from './routes'
import type { World } from './world'
import { isPublished, postsOf } from './world/community'
import type { Post } from './world/community'
import { getCategoryPath } from './world/coupons'
import { goodsOf, formatYuan } from './world/goods'
import type { Product } from './world/goods'
import { shortPersonRecord } from './world/records'
import { formatTime } from './world/time'
import { isListed, listingsOf } from './world/trade'
import type { Listing } from './world/trade'

export const routes = createRoutes()

/** Length of the recommendations on the home tab and the mall tab. */
const MAX_RECOMMENDATIONS = 45

/** Puts the rows with these ids first, which the operators have selected. */
function moveToFront<Row extends object>(rows: Row[], getId: (row: Row) => number, ...firstIds: number[]) {
  // Selected rows come in the order of `firstIds`, and ids without a row are skipped: rows 1, 2,
  // 3, 4 with ids 3, 9, 1 give 3, 1, 2, 4. The second step compares objects, not ids, to leave out
  // those already placed.
  const firstRows = firstIds.flatMap(id => rows.find(row => getId(row) === id) ?? [])
  return [...firstRows, ...rows.filter(row => !firstRows.includes(row))]
}

const getRecommendedGoods = (world: World) =>
  moveToFront(findGoods(world), ({ product_id }) => product_id, 1, 16, 38, 46, 61, 53, 5, 18, 26, 9)

// The home tab

function authorFields({ world, user }: ViewerContext, uid: number) {
  // The author must exist in the world, since a missing record would throw here.
  const { nickname, avatar } = shortPersonRecord(world, user?.uid, uid)!
  return { uid, publisher_nickname: nickname, publisher_avatar: avatar }
}

/**
 * Shows the price of the first SKU, so a product needs at least one.
 */
const productItem = ({ product_id, store_name, image, skus, is_tax_included, browse }: Product): MixedFeedItem => ({
  type: 'product',
  id: product_id,
  title: store_name,
  image,
  price: formatYuan(skus[0]!.price),
  is_tax_included,
  views: browse,
})

/**
 * Likes are the sum of a plain number and the users known by id: 120 and 3 give 123. Only the
 * latter can tell whether the viewer is among them, and for a visitor `is_liked` is false.
 */
const postItem = (
  context: ViewerContext,
  { community_id, is_type, title, content, image, video_link, uid, otherLikeCount, likedBy }: Post,
): MixedFeedItem => ({
  type: 'community',
  id: community_id,
  community_id,
  is_type,
  title: title || content,
  image: image.join(), // URLs, separated by commas
  video_link,
  likes: otherLikeCount + likedBy.size,
  is_liked: context.user !== undefined && likedBy.has(context.user.uid),
  ...authorFields(context, uid),
})

const listingItem = (
  context: ViewerContext,
  { kind, id, title, all_imgs, price, views, released_at, uid }: Listing,
): MixedFeedItem => ({
  type: kind === 'product' ? 'second_hand' : 'wantto_buy',
  id,
  title,
  image: all_imgs.join(),
  price: Number(price),
  views,
  create_time_text: formatTime(released_at),
  is_owner: context.user?.uid === uid ? 1 : 0,
  ...authorFields(context, uid),
})

/**
 * Four kinds with 12 items each make 48, so the limit of 45 cuts the twelfth post, offer and wish
 * when every kind is full.
 */
const MAX_ITEMS_PER_KIND = 12

/** Alternates between products, posts, second-hand offers and wishes. */
function createMixedFeed(context: ViewerContext) {
  const { world } = context
  const listings = listingsOf(world).filter(listing => isListed(listing, world.now()))
  const goods = getRecommendedGoods(world)
  const posts = moveToFront(postsOf(world).filter(isPublished), ({ community_id }) => community_id, 2)
  const offers = moveToFront(
    listings.filter(({ kind }) => kind === 'product'),
    ({ id }) => id,
    101,
  )
  const wishes = listings.filter(({ kind }) => kind === 'wanttobuy')
  const itemsByKind = [
    goods.map(productItem),
    posts.map(post => postItem(context, post)),
    offers.map(offer => listingItem(context, offer)),
    wishes.map(wish => listingItem(context, wish)),
  ]
  // Takes the first item of each kind, then the second of each, and so on. A kind that has run out
  // adds nothing, and the others close the gap.
  const positions = Array.from({ length: MAX_ITEMS_PER_KIND }, (_, index) => index)
  return positions.flatMap(index => itemsByKind.flatMap(items => items[index] ?? [])).slice(0, MAX_RECOMMENDATIONS)
}

routes.public.get<{ list: MixedFeedItem[]; count: number }>('mixed/list', call =>
  paged(createMixedFeed(call), call.query),
)

// The mall tab

routes.public.get<MallCategory[]>('store/product/index/cate/recommend', ({ world }) =>
  goodsOf(world)
    .categories.slice(0, 10)
    .map(({ store_category_id, cate_name }) => ({ id: store_category_id, cate_name })),
)

// Cut before paging, so the pages together never go beyond the limit.
routes.public.get<GoodsPage>('product/spu/hot/recommend', ({ world, query }) =>
  goodsPage(world, getRecommendedGoods(world).slice(0, MAX_RECOMMENDATIONS), query),
)

routes.public.get<GoodsPage>('product/spu/hot/hot', ({ world, query }) =>
  goodsPage(world, findGoods(world).sort(goodsComparators.sales), query),
)

routes.public.get<GoodsPage>('store/product/index/lst/:id', ({ world, params, query }) => {
  // An unknown category is refused, rather than answered with an empty page.
  const { store_category_id } =
    goodsOf(world).categories.find(category => category.store_category_id === Number(params.id)) ?? refuse('分类不存在')
  // Only the first entry of a product's category path is compared, so products in its
  // subcategories are included.
  return goodsPage(
    world,
    getRecommendedGoods(world).filter(product => getCategoryPath(world, product)[0] === store_category_id),
    query,
  )
})
